#pragma once

#include "tools/select/Selector.h"

/// Selects ellipses and circles.
class EllipticSelector : public Selector
{
    Q_OBJECT

public:
    static inline const QString UUID = "{c1931f9d-93c4-422c-aacd-839708551e0b}";

    EllipticSelector(QObject* parent, SelectionToolSettings* settings)
        : Selector(parent, settings)
    {
    }

    QString toolName() const override { return tr("Elliptic Selection"); }
    QString description() const override { return tr("Elliptical Selection"); }
    QPixmap toolIcon() const override;
    QString uuid() const override { return UUID; }

protected:
    void updateShape(QPainterPath* shape, const QPointF& start,
                     const QPointF& point) const override;
    QKeySequence activationShortcut() const override { return Qt::Key_Y; }
};
