#pragma once

#include "tools/select/TESelection.h"
#include "vector/GenericVectorItem.h"

#include <memory>
#include <optional>

/// The selection's outline in an overlay: black dashes that run along a white line.
class SelectionItem : public GenericVectorItem
{
public:
    explicit SelectionItem(QGraphicsItem* parent = nullptr);
    ~SelectionItem() override;

    const TESelection& selection() const;
    void setSelection(const TESelection& selection);
    /// What an item with this selection covers.
    static QRectF coveredRect(const TESelection& selection) { return selection.boundingRect(true); }

    QRectF boundingRect() const override { return coveredRect(selection()); }
    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;
    QString classId() const override { return QStringLiteral("SelectionItem"); }
    void serialize(QDataStream& stream) override;
    void deserialize(QDataStream& stream) override;
    /// Has the dashes repainted at their next place. False when nobody sees them.
    bool onTimerTick();

private:
    struct Outline;

    /// Shared with the other items that show the same selection: an overlay passes through several
    /// scenes, each with an item of its own, and an outline can have 100,000 corners.
    std::shared_ptr<Outline> m_outline;
    /// The outline made or read last: what comes back through the chain is mostly the same.
    static std::weak_ptr<Outline> m_lastOutline;
    void setOutline(const std::shared_ptr<Outline>& outline);

    /// How the item was painted since the last tick, if it was.
    std::optional<QTransform> m_toScreen;
};
