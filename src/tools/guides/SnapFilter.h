#pragma once

#include "tools/AbstractMouseEventFilter.h"

/// Pulls the pointer onto something that lies near it, for every tool. What is near is a matter of
/// the screen: the distance is the same number of its pixels at every zoom.
class SnapFilter : public AbstractMouseEventFilter
{
    Q_OBJECT

public:
    using AbstractMouseEventFilter::AbstractMouseEventFilter;

    double offsetSnapping() const { return m_offsetSnapping; }
    /// 1.0 is 100 %.
    virtual void setViewScale(double scale) { m_viewScale = scale; }

public slots:
    void setOffsetSnapping(int offset) { m_offsetSnapping = offset; }

protected:
    double viewScale() const { return m_viewScale; }
    /// In document pixels.
    double snapDistance() const { return m_offsetSnapping / m_viewScale; }

    double m_offsetSnapping = 0;

private:
    double m_viewScale = 1.0;
};
