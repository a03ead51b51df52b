#include "layers/DocumentView.h"

#include "documents/LayerGroup.h"
#include "documents/MaterialHandler.h"
#include "documents/NormalLayer.h"
#include "documents/TEDocument.h"
#include "documents/UndoMacro.h"
#include "documents/UndoStack.h"
#include "layers/CompositionModes.h"
#include "layers/DocumentViewPushButton.h"
#include "layers/LayerView.h"
#include "layers/TableWidget.h"
#include "style/HVStyleValues.h"
#include "tools/Command.h"

#include <QAbstractItemView>
#include <QBoxLayout>
#include <QComboBox>
#include <QLabel>
#include <QMessageBox>
#include <QScopedValueRollback>

#include <numeric>

struct DocumentView::Button
{
    const char* objectName;
    const char* text;
    /// A button without a picture shows its text.
    const char* picture;
    void (DocumentView::*slot)();
};

const DocumentView::Button DocumentView::BUTTONS[] = {
    {"btnAddNormalLayer", QT_TR_NOOP("Add New Layer"), "plus_hover", &DocumentView::addLayer},
    {"btnAddMaterialLayer", QT_TR_NOOP("Add New Material Layer"), nullptr,
     &DocumentView::addMaterialLayer},
    {"btnRemove", QT_TR_NOOP("Remove Selected Layers"), "minus_hover",
     &DocumentView::removeSelectedLayers},
    {"btnMerge", QT_TR_NOOP("Merge Selected Layers"), "merge_hover", &DocumentView::mergeSelected},
    {"btnGroup", QT_TR_NOOP("Group/Ungroup Selected Layers"), "group_layer",
     &DocumentView::groupOrUngroupSelected},
    {"btnLock", QT_TR_NOOP("Lock/Unlock Selected Layers"), "lock_hover",
     &DocumentView::lockSelected},
    {"btnVisible", QT_TR_NOOP("Hide/Show Selected Layers"), "visibility_lm",
     &DocumentView::changeVisibilitySelected},
    {"btnClone", QT_TR_NOOP("Clone Selected Layers"), "clone_layer", &DocumentView::cloneSelected},
    {"btnVectorVisibility", QT_TR_NOOP("Hide/Show Vector"), "vector_visible",
     &DocumentView::changeVectorVisibilitySelected},
};

DocumentView::DocumentView(TEDocument* document, MaterialHandler* materials, QWidget* parent)
    : QWidget(parent)
    , m_document(document)
    , m_materialHandler(materials)
    , m_table(new TableWidget(this))
{
    setObjectName("DocumentView");
    m_table->setObjectName("tableWidget");
    m_table->setAccessibleName(tr("Layers"));
    // Half a row shows that the list goes on.
    m_table->setMinimumHeight(LayerView::HEIGHT * 5 / 2);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addLayout(createButtons());
    layout->addWidget(m_table);
    createCompositionModes(layout);

    m_update.setSingleShot(true);
    connect(&m_update, &QTimer::timeout, this, &DocumentView::updateRows);
    connect(m_table, &TableWidget::swapLayers, this, &DocumentView::swapLayers);
    connect(m_table, &TableWidget::otherRowsInSight, this, &DocumentView::fillRows);
    connect(materials, &MaterialHandler::materialListChange, this,
            &DocumentView::showMaterialButton);
    for (const auto change : {&TEDocument::addedLayer, &TEDocument::removedLayer})
        connect(document, change, this, &DocumentView::followItems);
    for (const auto change : {&TEDocument::updateLayer, &TEDocument::vectorUpdate})
        connect(document, change, &m_update, qOverload<>(&QTimer::start));
    connect(document, &TEDocument::lockChanged, &m_update, qOverload<>(&QTimer::start));
    connect(document, &TEDocument::checkedChanged, &m_update, qOverload<>(&QTimer::start));
    showMaterialButton();
    followItems();
}

QBoxLayout* DocumentView::createButtons()
{
    auto* bar = new QHBoxLayout;
    bar->setContentsMargins(3, 4, 3, 3);
    bar->setSpacing(0);
    for (const Button& entry : BUTTONS) {
        auto* button = new DocumentViewPushButton(this);
        button->setObjectName(entry.objectName);
        button->setToolTip(tr(entry.text));
        button->setStatusTip(tr(entry.text));
        button->setAccessibleName(tr(entry.text));
        button->setFixedSize(32, 22);
        button->setFlat(true);
        button->setAttribute(Qt::WA_Hover);
        if (entry.picture) {
            const QPixmap picture = HVStyleValues::pixmap(entry.picture);
            button->setIcon(picture);
            button->setIconSize(HVStyleValues::sizeOf(picture));
        } else {
            button->setText(tr("Add material layer"));
            m_materialButton = button;
        }
        connect(button, &QPushButton::clicked, this, [this, slot = entry.slot] {
            if (mayStartCommand()) (this->*slot)();
        });
        bar->addWidget(button);
    }
    bar->addStretch();
    return bar;
}

/// The row stays hidden.
void DocumentView::createCompositionModes(QBoxLayout* layout)
{
    auto* label = new QLabel(tr("Composition Mode:"), this);
    auto* modes = new QComboBox(this);
    modes->setObjectName("cbCompositionMode");
    modes->setAccessibleName(tr("Composition Mode"));
    addCompositionModes(modes);
    connect(modes, &QComboBox::currentIndexChanged, m_document,
            &TEDocument::setCompositionModeToLayer);
    auto* row = new QHBoxLayout;
    row->addWidget(label);
    row->addWidget(modes);
    layout->addLayout(row);
    label->hide();
    modes->hide();
    // Otherwise assistive tools would take the entries for something on the screen.
    modes->view()->resize(0, 0);
}

void DocumentView::showMaterialButton()
{
    m_materialButton->setVisible(!m_materialHandler->materials().isEmpty());
}

// Rows: the top one shows the last item.

LayerView* DocumentView::rowWidget(int row) const
{
    return qobject_cast<LayerView*>(m_table->cellWidget(row, 0));
}

void DocumentView::followItems()
{
    // While a drawing brings its layers, each of thousands would move the rows of all.
    if (updatesEnabled()) matchRows();
    m_update.start();
}

void DocumentView::matchRows()
{
    // A refused layer is announced too, so the items count, not the signals.
    const int count = m_document ? m_document->layersCount() : 0;
    const int before = m_table->rowCount();
    if (before < count) m_anchorIndex = count - 1;
    m_table->setRowCount(count);
    for (int row = 0; row < count; ++row)
        if (LayerView* widget = rowWidget(row)) widget->setId(count - 1 - row);
    fillRows();
}

void DocumentView::fillRows()
{
    // A new row may move the others, which asks for this again.
    if (m_isFilling || !m_document) return;
    const QScopedValueRollback filling(m_isFilling, true);
    // Assistive tools read more than what is in sight.
    constexpr int ALWAYS_THERE = 100;
    const auto fill = [this](int row) {
        if (!rowWidget(row)) fillRow(row);
    };
    for (int row = 0; row < std::min(m_table->rowCount(), ALWAYS_THERE); ++row) fill(row);
    for (int row = m_table->firstRowInSight(); row <= m_table->lastRowInSight(); ++row) fill(row);
}

void DocumentView::fillRow(int place)
{
    const LayerAdapter layer = m_document->layer(m_table->rowCount() - 1 - place);
    auto* row = new LayerView(layer, m_materialHandler->materials(), this);
    connect(m_materialHandler, &MaterialHandler::materialListChange, row,
            &LayerView::materialListChanged);
    connect(row, &LayerView::checked, this,
            [this, row](Qt::MouseButtons, Qt::KeyboardModifiers modifiers) {
                layerChecked(row->layerId(), modifiers);
            });
    connect(row, &LayerView::startDraggin, m_table, &TableWidget::startDraggin);
    connect(row, &LayerView::stopDraggin, m_table, &TableWidget::stopDraggin);
    m_table->setCellWidget(place, 0, row);
}

void DocumentView::updateRows()
{
    matchRows();
    for (int row = 0; row < m_table->rowCount(); ++row)
        if (LayerView* widget = rowWidget(row)) widget->update();
    showNewlyChecked();
}

/// Brings a layer that has become selected into sight.
void DocumentView::showNewlyChecked()
{
    const QList<int> before = std::exchange(m_shownChecked, checkedIndices());
    for (int index : std::as_const(m_shownChecked)) {
        if (before.contains(index)) continue;
        m_table->scrollTo(m_table->model()->index(m_table->rowCount() - 1 - index, 0));
        return;
    }
}

// Choosing items

QList<int> DocumentView::checkedIndices() const
{
    return m_document ? m_document->checked() : QList<int>();
}

void DocumentView::layerChecked(int index, Qt::KeyboardModifiers modifiers)
{
    QList<int> checked = checkedIndices();
    if (modifiers & Qt::ControlModifier) {
        if (!checked.removeOne(index)) {
            checked.append(index);
            m_anchorIndex = index;
        }
    } else if (modifiers & Qt::ShiftModifier) {
        int first = std::min(checked.first(), index);
        int last = std::max(checked.last(), index);
        const int anchor = std::exchange(m_anchorIndex, index);
        const bool shrinks = first == checked.first() && last == checked.last();
        if (shrinks) (index < anchor ? last : first) = index;
        checked.resize(last - first + 1);
        std::iota(checked.begin(), checked.end(), first);
    } else {
        m_anchorIndex = index;
        checked = {index};
    }
    m_document->setChecked(checked);
}

// What the buttons and the menu do with the checked items

void DocumentView::addLayer()
{
    if (m_document) UndoStack::instance()->addLayer(m_document->id(), -1, QImage(), QString());
}

void DocumentView::addMaterialLayer()
{
    const QList<Material> materials = m_materialHandler->materials();
    if (m_document && !materials.isEmpty())
        UndoStack::instance()->addLayer(m_document->id(), -1, QImage(), materials.first().uuid);
}

void DocumentView::removeSelectedLayers()
{
    QList<int> checked = checkedIndices();
    if (checked.isEmpty()) return;
    if (checked.size() == m_document->layersCount()) {
        const auto answer = QMessageBox::warning(
            window(), tr("Remove last layer"),
            tr("You are trying to remove the last layer. Do you want to close the document?"),
            QMessageBox::Yes | QMessageBox::No, QMessageBox::NoButton);
        if (answer == QMessageBox::Yes) emit m_document->needDeleted(m_document->id());
        return;
    }
    std::reverse(checked.begin(), checked.end());
    for (int index : std::as_const(checked))
        UndoStack::instance()->removeLayer(m_document->layer(index));
    m_anchorIndex = m_document->layersCount() - 1;
}

void DocumentView::mergeSelected()
{
    const QList<int> checked = checkedIndices();
    if (checked.size() > 1 && mayMerge(checked)) m_document->mergeLayers(checked);
}

bool DocumentView::mayMerge(const QList<int>& indices)
{
    bool hasShapes = false;
    bool hasHidden = false;
    for (int index : indices) {
        const LayerGroup* item = m_document->item(index);
        // Locked ones are left out.
        if (item->isLocked()) continue;
        hasHidden = hasHidden || !item->isVisible();
        for (const NormalLayer* layer : item->layers()) {
            hasHidden = hasHidden || !layer->isVisible();
            hasShapes = hasShapes || layer->hasVector();
        }
    }
    QStringList text;
    if (hasShapes) text += tr("The merged layer keeps what is painted, but no shapes.");
    if (hasHidden) text += tr("Hidden layers are removed.");
    if (text.isEmpty()) return true;
    text += tr("Do you want to merge the selected layers?");
    return QMessageBox::question(window(), tr("Merge Selected Layers"), text.join(' ')) ==
           QMessageBox::Yes;
}

void DocumentView::groupOrUngroupSelected()
{
    const QList<int> checked = checkedIndices();
    // After an undo the last clicked item may be another one.
    if (!checked.contains(m_anchorIndex)) m_anchorIndex = checked.value(0);
    if (m_document && m_document->layer(m_anchorIndex).isGroup()) {
        ungroupSelected();
    } else {
        groupSelected();
    }
}

void DocumentView::groupSelected()
{
    QList<int> members = checkedIndices();
    if (members.size() < 2) return;
    const UndoMacro macro("Group");
    // Only neighbours form a group: the upper ones come down to the lowest.
    for (int i = 1; i < members.size(); ++i) {
        const int place = members[i - 1] + 1;
        if (members[i] != place)
            UndoStack::instance()->swapLayers(m_document->id(), place, members[i]);
        members[i] = place;
    }
    m_anchorIndex = members.first();
    UndoStack::instance()->groupLayers(m_document->id(), members);
}

void DocumentView::ungroupSelected()
{
    QList<int> groups = checkedIndices();
    groups.removeIf([this](int index) { return !m_document->layer(index).isGroup(); });
    if (groups.isEmpty()) return;
    const UndoMacro macro("Ungroup");
    // The items above a group shift when it falls apart.
    std::reverse(groups.begin(), groups.end());
    for (int index : std::as_const(groups))
        UndoStack::instance()->ungroupLayer(m_document->id(), index);
    m_anchorIndex = groups.last();
}

void DocumentView::lockSelected()
{
    for (int index : checkedIndices()) {
        if (m_document->layer(index).isLocked()) {
            UndoStack::instance()->unlockLayer(m_document->id(), index);
        } else {
            UndoStack::instance()->lockLayer(m_document->id(), index);
        }
    }
}

void DocumentView::changeVisibilitySelected()
{
    for (int index : checkedIndices()) {
        const LayerAdapter layer = m_document->layer(index);
        if (layer.isVisible()) {
            UndoStack::instance()->offLayer(layer);
        } else {
            UndoStack::instance()->onLayer(layer);
        }
    }
}

void DocumentView::cloneSelected()
{
    QList<int> checked = checkedIndices();
    std::reverse(checked.begin(), checked.end());
    for (int index : std::as_const(checked)) m_document->cloneLayer(index, -1);
}

void DocumentView::rasterizeLayer()
{
    UndoStack::instance()->landEdits();
    QList<int> texts = checkedIndices();
    texts.removeIf([this](int index) {
        const LayerAdapter layer = m_document->layer(index);
        return !layer.isTextLayer() || layer.isLocked();
    });
    if (texts.isEmpty()) return;
    const UndoMacro macro("Rasterize layers");
    for (int index : std::as_const(texts))
        UndoStack::instance()->rasterizeLayer(m_document->id(), index);
}

void DocumentView::changeVectorVisibilitySelected()
{
    for (int index : checkedIndices()) {
        LayerAdapter layer = m_document->layer(index);
        const bool isVisible = layer.isVisibleVector();
        // Where shapes were hidden and are gone, new ones have to be allowed again.
        if (layer.hasVector() || !isVisible) layer.setVisibleVector(!isVisible);
    }
    m_update.start();
}

void DocumentView::swapLayers(int first, int second)
{
    if (m_document && first != second)
        UndoStack::instance()->swapLayers(m_document->id(), first, second);
}
