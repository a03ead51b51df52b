#pragma once

#include "documents/LayerAdapter.h"

#include <QPointer>
#include <QTimer>
#include <QWidget>

class LayerView;
class MaterialHandler;
class QBoxLayout;
class QPushButton;
class TableWidget;
class TEDocument;

/// The layer panel of one document: a bar of buttons above one row per item, top item first. Its
/// slots act on the checked items, each as undo steps of the document. The document says when
/// something changed; the rows then show it once per turn of the event loop, however much it was.
/// Of pictures with thousands of layers, only the rows that come into sight are made.
class DocumentView : public QWidget
{
    Q_OBJECT

public:
    DocumentView(TEDocument* document, MaterialHandler* materials, QWidget* parent);

public slots:
    void addLayer();
    void removeSelectedLayers();
    void mergeSelected();
    void groupSelected();
    void ungroupSelected();
    /// Ungroups when the item clicked last is a group.
    void groupOrUngroupSelected();
    void lockSelected();
    void changeVisibilitySelected();
    void cloneSelected();
    void rasterizeLayer();
    void changeVectorVisibilitySelected();
    /// Moves the item at `second` to the place of `first`.
    void swapLayers(int first, int second);

private:
    struct Button;
    static const Button BUTTONS[];

    QBoxLayout* createButtons();
    void createCompositionModes(QBoxLayout* layout);
    void addMaterialLayer();
    void showMaterialButton();
    void followItems();
    void matchRows();
    void fillRows();
    void fillRow(int place);
    /// Null for a row that was not needed yet.
    LayerView* rowWidget(int row) const;
    void updateRows();
    void showNewlyChecked();
    void layerChecked(int index, Qt::KeyboardModifiers modifiers);
    /// Asks when something would be lost.
    bool mayMerge(const QList<int>& indices);
    /// The places of the checked items, bottom first.
    QList<int> checkedIndices() const;

    QPointer<TEDocument> m_document;
    MaterialHandler* m_materialHandler;
    QPushButton* m_materialButton = nullptr;
    TableWidget* m_table;
    QTimer m_update;
    bool m_isFilling = false;
    /// The item that took the panel's focus last: where ranges start.
    int m_anchorIndex = 0;
    QList<int> m_shownChecked;
};
