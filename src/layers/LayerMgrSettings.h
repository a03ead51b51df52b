#pragma once

#include "tools/ActionList.h"

#include <QMap>
#include <QPointer>
#include <QWidget>

class DocumentView;
class MaterialHandler;
class QMenu;
class TEDocument;

/// The layer panels of all documents, that of the current one on show, and the actions of the
/// Layers menu, which work on it. A right click opens them as a context menu.
class LayerMgrSettings : public QWidget
{
    Q_OBJECT

public:
    LayerMgrSettings(MaterialHandler* materials, QWidget* parent);

    void addDocument(TEDocument* document);
    void showDocument(TEDocument* document);
    void removeDocument(TEDocument* document);
    DocumentView* visibleDocument() const;
    ActionList actionList() const { return m_actions; }

protected:
    void mouseReleaseEvent(QMouseEvent* event) override;

private:
    void addOperation(const QString& text, void (DocumentView::*slot)());

    MaterialHandler* m_materialHandler;
    QMap<TEDocument*, DocumentView*> m_views;
    QPointer<DocumentView> m_shownView;
    ActionList m_actions;
    QMenu* m_contextMenu;
};
