#pragma once

#include <QMap>
#include <QWidget>

class PressedToolBar;
class QAction;
class QScrollArea;
class QSplitter;

/// The right-hand column: a tool bar of switches above the pages that they show and hide. Pages
/// that have no room together scroll.
class RightPanel : public QWidget
{
    Q_OBJECT

public:
    explicit RightPanel(QWidget* parent = nullptr);

    void addTool(QAction* action, QWidget* widget);
    QSplitter* splitter() const { return m_splitter; }
    /// Wide enough for every page, so that the column keeps its width when one closes.
    QSize minimumSizeHint() const override;

signals:
    void shown();
    void hidden();

protected:
    /// A list that has been scrolled to its end keeps the wheel: the pages must not move away under
    /// the pointer.
    bool eventFilter(QObject* watched, QEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private slots:
    /// Shows or hides the page of the sending action when it is a dock widget.
    void minimazed(bool show);

private:
    /// The largest page makes room for it, as far as it can.
    void giveRoom(QWidget* page);

    QMap<QAction*, QWidget*> m_pages;
    PressedToolBar* m_toolBar;
    QSplitter* m_splitter;
    QScrollArea* m_scrollArea;
};
