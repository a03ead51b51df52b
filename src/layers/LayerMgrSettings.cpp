#include "layers/LayerMgrSettings.h"

#include "layers/DocumentView.h"
#include "tools/Command.h"
#include "tools/TippedAction.h"
#include "tools/ToolActionFlags.h"

#include <QBoxLayout>
#include <QMenu>
#include <QMouseEvent>

LayerMgrSettings::LayerMgrSettings(MaterialHandler* materials, QWidget* parent)
    : QWidget(parent)
    , m_materialHandler(materials)
    , m_contextMenu(new QMenu(this))
{
    setObjectName("LayerMgrSettings");
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);

    addOperation(tr("Add New Layer"), &DocumentView::addLayer);
    addOperation(tr("Remove Selected Layers"), &DocumentView::removeSelectedLayers);
    addOperation(tr("Group/Ungroup Selected Layers"), &DocumentView::groupOrUngroupSelected);
    addOperation(tr("Lock/Unlock Selected Layers"), &DocumentView::lockSelected);
    addOperation(tr("Merge Selected Layers"), &DocumentView::mergeSelected);
    addOperation(tr("Clone Selected Layers"), &DocumentView::cloneSelected);
    addOperation(tr("Rasterize Selected Layers"), &DocumentView::rasterizeLayer);
    addOperation(tr("Hide/Show Selected Layers"), &DocumentView::changeVisibilitySelected);
    addOperation(tr("Hide/Show Vector"), &DocumentView::changeVectorVisibilitySelected);
}

void LayerMgrSettings::addOperation(const QString& text, void (DocumentView::*slot)())
{
    QAction* action = createTippedAction(text, text, this);
    connectCommand(action, this, [this, slot] {
        if (m_shownView) (m_shownView->*slot)();
    });
    m_actions.append({ToolActionFlags::LayersMenu, action});
    m_contextMenu->addAction(action);
}

void LayerMgrSettings::addDocument(TEDocument* document)
{
    auto* view = new DocumentView(document, m_materialHandler, this);
    view->hide();
    layout()->addWidget(view);
    m_views.insert(document, view);
}

void LayerMgrSettings::showDocument(TEDocument* document)
{
    DocumentView* view = m_views.value(document);
    if (view == m_shownView) return;
    if (m_shownView) {
        // Hiding a field would hand the next letters to a field of another document.
        QWidget* field = window()->focusWidget();
        if (field && m_shownView->isAncestorOf(field)) field->clearFocus();
        m_shownView->hide();
    }
    m_shownView = view;
    if (view) view->show();
}

void LayerMgrSettings::removeDocument(TEDocument* document)
{
    DocumentView* view = m_views.take(document);
    if (!view) return;
    if (view == m_shownView) m_shownView = nullptr;
    view->hide();
    // One of its buttons may have asked for this.
    view->deleteLater();
}

DocumentView* LayerMgrSettings::visibleDocument() const
{
    return m_shownView;
}

void LayerMgrSettings::mouseReleaseEvent(QMouseEvent* event)
{
    if (event->button() == Qt::RightButton) m_contextMenu->popup(event->globalPosition().toPoint());
}
