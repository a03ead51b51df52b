#pragma once

#include "tools/paint/BaseBrushOption.h"

/// Adds what only the brush has: a shape for the tip, and its angle.
class BrushOption : public BaseBrushOption
{
    Q_OBJECT

public:
    BrushOption(const QString& name, QObject* parent);

    using BaseBrushOption::setModel;
    void setModel(Model<int>* model, ModelRole role) override;
    QImage brushTemplate() override;
    bool isPlain() const override;

protected:
    QImage prepareCanvas(const QBrush& brush) override;

private:
    BrushOption(const QString& name, QObject* parent, IntOption* angle, ImagesOption* shapes);

    IntOption* m_angle;
    ImagesOption* m_shapes;
};
