#pragma once

#include "widgets/CursorBuilder.h"

#include <QImage>
#include <QPainterPath>

/// Shows the brush as it will paint: the outline of its shape and where it begins to fade, at the
/// canvas's zoom. While a stroke is painted a small mark takes its place, or nothing at all.
class BrushCursor : public CursorBuilder
{
    Q_OBJECT

public:
    /// `falloff` is the fading part of the radius, 0 to 1.
    BrushCursor(int size, double falloff, QObject* parent = nullptr);

    QCursor makeCursor(double scale) override;
    /// Null when there is nothing to show. The mark is drawn `ratio` times as large.
    QImage renderCursor(double scale, double ratio = 1) const;

    // What changes while a slider moves takes effect with the next update().
    void setSize(int size);
    void setFalloff(double falloff);
    void setFallofImage(const QImage& mask);
    /// Whether the mark is shown while painting.
    void setVisible(bool visible);
    void setShowOnlyCursor(bool on);
    /// The mark, a picture of the style. It also stands in the middle of the outline.
    void setCursorStyleName(const QString& name);

protected:
    QCursor makeFineCursor(double scale, double ratio) override;

private:
    QCursor outlineCursor(double scale, double ratio);

    QString m_styleName;
    int m_size;
    double m_falloff;
    QPixmap m_mark;
    QPainterPath m_outline;
    bool m_showOnlyCursor = false;
    bool m_visible = true;
    /// The outline as drawn last; a zoom of 0 stands for none.
    QCursor m_rendered;
    double m_renderedScale = 0;
    double m_renderedRatio = 1;
};
