#pragma once

#include "tools/guides/GuideItem.h"
#include "tools/guides/SnapFilter.h"

class VectorPaintTargetPrivate;

/// All guides of the current document, and the filter that pulls the pointer onto them. Each lies
/// on the overlay as long as the guides are visible.
class Guides : public SnapFilter
{
    Q_OBJECT

public:
    static constexpr QColor COLOR = GuideItem::COLOR;

    explicit Guides(VectorPaintTargetPrivate* target = nullptr);
    ~Guides() override;

    void setSceneTarget(VectorPaintTargetPrivate* target);
    QList<GuideItem*> items() const { return m_guides; }
    void addGuide(const QPoint& point, Qt::Orientation orientation);
    /// The one in the hand, out of a ruler or on the canvas; null when there is none.
    GuideItem* dragged() const;
    void remove(GuideItem* guide);
    /// Guides that were dragged out of the document are gone.
    void removeGuidesOffScene();
    /// Where the guides lie.
    using Places = QList<std::pair<QPoint, Qt::Orientation>>;
    Places places() const;
    void setPlaces(const Places& places);
    /// The places of the same things in a canvas that was cropped, scaled, turned or mirrored.
    static Places moved(const Places& places, const QTransform& way);
    bool isVisible() const { return m_visible; }
    void show();
    void hide();

    void setViewScale(double scale) override;
    PaintMouseEvent filteredEvent(const PaintMouseEvent& event) override;

public slots:
    void setVisible(bool visible);
    void clear();
    void setColor(QColor color);
    /// The guides' whole state as bytes, which serialized() announces too.
    QByteArray serialize();
    void deserialize(QByteArray state);
    /// A guide is dragged out of a ruler: the first call makes it, the others move it.
    void processCreating(QPoint pos, Qt::Orientation orientation);
    void endCreating(QPoint pos);

signals:
    void serialized(QByteArray state);

private:
    void add(GuideItem* guide);
    int lengthOf(Qt::Orientation orientation) const;

    /// Owned, in the order of their creation.
    QList<GuideItem*> m_guides;
    VectorPaintTargetPrivate* m_target = nullptr;
    bool m_visible = true;
    QColor m_color = COLOR;
    /// The guide that is being dragged out of a ruler.
    GuideItem* m_current = nullptr;
};
