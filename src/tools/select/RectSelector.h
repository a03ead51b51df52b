#pragma once

#include "tools/select/Selector.h"

/// Selects rectangles and squares.
class RectSelector : public Selector
{
    Q_OBJECT

public:
    static inline const QString UUID = "{d713cf6c-e423-4065-b843-0521a7d52aff}";

    RectSelector(QObject* parent, SelectionToolSettings* settings)
        : Selector(parent, settings)
    {
    }

    QString toolName() const override { return tr("Rectangular Selection"); }
    QPixmap toolIcon() const override;
    QString uuid() const override { return UUID; }

protected:
    void updateShape(QPainterPath* shape, const QPointF& start,
                     const QPointF& point) const override;
    QKeySequence activationShortcut() const override { return Qt::Key_M; }
};
