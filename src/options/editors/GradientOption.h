#pragma once

#include "options/Model.h"
#include "options/Option.h"
#include "options/editors/GradientBuilderWidget.h"

/// The stops of a gradient, edited on a strip of their own that the owner places.
class GradientOption : public Option, public ModelItem<QList<ColorPoint>>
{
    Q_OBJECT

public:
    GradientOption(GradientPoint::TypeValue type, const QString& name, QObject* parent = nullptr);
    ~GradientOption() override;

    QList<ColorPoint> points() const;
    void setPoints(const QList<ColorPoint>& points);
    /// How opaque the curve through the stops is at x; 1 right of the last one.
    double alphaAt(double x) const;
    QPointF pointAt(double x) const { return {x, alphaAt(x)}; }

    QWidget* widget() const override;
    void serialize(QDataStream* stream) const override;
    void deserialize(QDataStream* stream) override;
    virtual bool isMulticolumn() const { return true; }
    void updateItem(const QList<ColorPoint>& points) override;

public slots:
    void setEnabled(bool enabled) override;
    void setDisabled(bool disabled) override { setEnabled(!disabled); }

signals:
    void changed();

private:
    void changePoints();

    QPointer<GradientBuilderWidget> m_editor;
    bool m_fromModel = false;
};
