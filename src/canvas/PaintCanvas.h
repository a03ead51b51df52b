#pragma once

#include "canvas/DocumentTabBar.h"
#include "canvas/ScrollCanvas.h"

#include <QVBoxLayout>
#include <QWidget>

/// What the main window shows in its middle: a tab for each document above the scroll canvas.
/// Documents are named by their ids.
class PaintCanvas : public QWidget
{
    Q_OBJECT

public:
    explicit PaintCanvas(QWidget* parent = nullptr);

    ScrollCanvas* scrollArea() { return &m_scrollCanvas; }
    InnerPaintCanvas* canvas() { return m_scrollCanvas.canvas(); }

public slots:
    void addDocument(int id, QString title);
    void removeDocument(int id);
    void updateDocumectName(int index, QString name);
    /// Connected to LayerMgr::documentActivated: the tab follows the document that is shown, and
    /// chooses nothing.
    void selectDocument(int id);

signals:
    /// The user picked another tab; -1 when none is left.
    void chooseDocument(int id);
    void closeDocument(int id);
    void documentChanged();

private slots:
    void onChooseDocument(int index);
    void onCloseDocument(int index);

private:
    int indexOf(int id) const;

    ScrollCanvas m_scrollCanvas;
    DocumentTabBar m_tabBar;
    QVBoxLayout m_layout;
    bool m_addingTab = false;
};
