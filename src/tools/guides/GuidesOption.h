#pragma once

#include "options/ColorOption.h"
#include "options/IntOption.h"
#include "tools/guides/GuideItem.h"

/// The guides' colour and how far they attract.
class GuidesOption : public Option
{
    Q_OBJECT

public:
    static constexpr QColor COLOR = GuideItem::COLOR;

    explicit GuidesOption(const QString& name, QObject* parent = nullptr);

    QColor color() const { return m_color->color(); }
    int offsetSnapping() const { return m_offsetSnapping->value(); }
    void setOffsetSnapping(int offset) { m_offsetSnapping->setValue(offset); }

signals:
    void colorChanged(QColor color);
    void offsetSnappingChanged(int offset);

private:
    ColorOption* m_color;
    IntOption* m_offsetSnapping;
};
