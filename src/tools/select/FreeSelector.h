#pragma once

#include "tools/select/Selector.h"

/// The lasso: selects what the pointer runs around.
class FreeSelector : public Selector
{
    Q_OBJECT

public:
    static inline const QString UUID = "{28e174cf-81a1-49e6-9f3a-adf51ab1cda7}";

    FreeSelector(QObject* parent, SelectionToolSettings* settings)
        : Selector(parent, settings)
    {
    }

    QString toolName() const override { return tr("Lasso Selection Tool"); }
    QPixmap toolIcon() const override;
    QString uuid() const override { return UUID; }
    ActionList toolActions() override;

protected:
    void updateShape(QPainterPath* shape, const QPointF& start,
                     const QPointF& point) const override;
    QPainterPath finished(const QPainterPath& shape) const override;
    QKeySequence activationShortcut() const override { return Qt::Key_L; }
};
