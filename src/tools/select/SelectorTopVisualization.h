#pragma once

#include "tools/VectorPaintTarget.h"
#include "tools/select/SelectionItem.h"
#include "vector/VectorLayer.h"

/// The selection tool's station of the chain for overlays: lays the selection's outline over
/// whatever comes in.
class SelectorTopVisualization : public VectorPaintTarget
{
public:
    ~SelectorTopVisualization() override;

    void showSelection(const TESelection& selection);

    QByteArray vectorInput() override { return m_layer.serealize(0); }
    void vectorChain(const QByteArray& data, const QRect& rect) override;
    QList<QRect> vectorAffectedArea() override { return m_changed; }
    QByteArray vectorOutput() override;

private:
    VectorLayer m_layer;
    SelectionItem m_item;
    void layItemOnTop();
    void markChanged(const QRect& rect) { m_changed = {m_changed.value(0) | rect}; }

    /// What is to be repainted, as one rectangle: the next station reads the whole overlay for
    /// each.
    QList<QRect> m_changed;
};
