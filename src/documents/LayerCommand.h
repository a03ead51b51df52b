#pragma once

#include "documents/LayerAdapter.h"
#include "documents/UndoSettings.h"
#include "documents/UndoStep.h"

class NormalLayer;

/// A step on one item of a document, which it finds anew by document id and place each time it
/// runs. Without a layer manager or document it does nothing.
class LayerCommand : public UndoStep, public UndoSettings
{
protected:
    LayerCommand(int documentId, int index, const QString& label);

    TEDocument* document() const { return UndoSettings::document(m_documentId); }
    int documentId() const { return m_documentId; }
    int index() const { return m_index; }
    LayerAdapter item() const { return {m_index, m_documentId}; }
    /// The layer that speaks for the item, or null.
    NormalLayer* topLayer() const;
    /// Tells the canvas to take the document's state anew.
    static void refresh();

private:
    int m_documentId;
    int m_index;
};

/// Sets one property of an item, and sets it back.
template <class T>
class ChangeValueCommand : public LayerCommand
{
public:
    void revert() override { set(m_before); }
    void perform() override { set(m_after); }

protected:
    using Setter = void (LayerAdapter::*)(T);

    ChangeValueCommand(int documentId, int index, Setter setter, T before, T after,
                       const QString& label)
        : LayerCommand(documentId, index, label)
        , m_setter(setter)
        , m_before(before)
        , m_after(after)
    {
    }

private:
    void set(T value)
    {
        (item().*m_setter)(value);
        refresh();
    }

    Setter m_setter;
    std::decay_t<T> m_before;
    std::decay_t<T> m_after;
};
