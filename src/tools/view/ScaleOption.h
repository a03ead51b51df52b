#pragma once

#include "tools/view/ScaleIntOption.h"

class NavigatorLayoutWidget;
class NavigatorWidget;

/// The panel of the navigation tool: a thumbnail of the document with a movable frame around the
/// visible part, and the zoom percentage below it.
class ScaleOption : public Option, public ModelItem<int>
{
    Q_OBJECT

public:
    static constexpr int DEFAULT_MIN = 12;
    static constexpr int DEFAULT_MIDDLE = 100;
    static constexpr int DEFAULT_MAX = 1600;
    static constexpr int DEFAULT_SINGLE_STEP = 1;

    explicit ScaleOption(const QString& name, QObject* parent = nullptr);

    int valueScale() const { return m_zoom.value(); }
    /// Thumbnail pixels per document pixel.
    double ratioForPreview() const { return m_ratioForPreview; }
    void setRatioForPreview(double ratio) { m_ratioForPreview = ratio; }
    QRectF currentRect() const;
    /// The frame that the last deserialize() has read.
    QRectF navigationRectDeserialized() const { return m_deserializedRect; }

    void serialize(QDataStream* stream) const override;
    void deserialize(QDataStream* stream) override;
    void updateItem(const int& scale) override { setValueScale(scale); }

public slots:
    void setValueScale(int scale);
    void setNavigationRect(QRectF rect);
    void setImage(QImage image);
    void setVisibleNavigationRect(bool visible);
    void resize(QSize size);

signals:
    void changedScale(int scale);
    void visibleRectChanged(QRectF rect);

private:
    QPointer<NavigatorWidget> m_navigator;
    QPointer<NavigatorLayoutWidget> m_navigatorRow;
    ScaleIntOption m_zoom;
    double m_ratioForPreview = 1.0;
    QRectF m_deserializedRect;
};
