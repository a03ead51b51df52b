#pragma once

#include "widgets/HVTitleBarButton.h"

class QDockWidget;

/// Where the title-bar button at a position from the right edge lies in a title bar.
QRect titleBarButtonRectFromPos(const QWidget* bar, int pos);

/// Where the button of a window hint (Qt::WindowCloseButtonHint and the like) lies in a title bar,
/// by the window flags of the bar's parent; a null rectangle when it has no place there.
QRect titleBarButtonRect(const QWidget* bar, int hint);

/// Whether a tool bar or the menu bar lies right above the widget.
bool isBelowBar(const QWidget* widget);

/// The painted title bar of dock widgets and of frameless tool windows, which it also drags.
class DockWidgetTitleBar : public QWidget
{
    Q_OBJECT

public:
    explicit DockWidgetTitleBar(QWidget* parent = nullptr);

    HVTitleBarButton* buttonClose() { return &m_buttonClose; }
    HVTitleBarButton* buttonRestore() { return &m_buttonRestore; }
    HVTitleBarButton* buttonMinimize() { return &m_buttonMinimize; }
    HVTitleBarButton* buttonHelp() { return &m_buttonHelp; }

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }

protected:
    /// True for the bar of a window, false for that of a docked dock widget or a tool bar.
    bool isWindowBar() const;

    /// Shows, hides and places the buttons. Called when the bar is shown or resized and when its
    /// parent changes, docks or floats.
    virtual void updateButtons();

    bool event(QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

private slots:
    void closeDockWidget();
    void toggleDockWidget();
    void whatsThis();
    void dockMoved();

private:
    QDockWidget* dock() const;
    void paintWindowBar(QPainter* painter) const;
    void paintDockedBar(QPainter* painter) const;

    QPoint m_dragOffset; // where the bar was grabbed; null while nothing is dragged
    HVTitleBarButton m_buttonClose;
    HVTitleBarButton m_buttonRestore;
    HVTitleBarButton m_buttonMinimize;
    HVTitleBarButton m_buttonHelp;
};
