#pragma once

#include "app/TitleToolBar.h"

class PressedButtonsToolBar;
class PressedToolBar;
class QHBoxLayout;

/// The bar under the menu bar: tool bars at the left, in the middle and at the right, those of the
/// right column beside them, and room for further widgets. Its context menu has the window's own
/// actions.
class TitleBarWidget : public QWidget
{
    Q_OBJECT

public:
    explicit TitleBarWidget(QWidget* parent = nullptr);

    QToolBar* leftToolBar() const { return m_leftToolBar; }
    QToolBar* centralToolBar() const;
    QToolBar* rightToolBar() const;
    QToolBar* rightColumnSwitches() const { return m_rightColumnSwitches; }
    QToolBar* rightColumnBar() const { return m_rightColumnBar; }
    void addWidget(QWidget* widget);

    QAction* closeAction() const { return m_closeAction; }
    QAction* restoreAction() const { return m_restoreAction; }
    QAction* minimazeAction() const { return m_minimazeAction; }

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    TitleToolBar* createSeparatorBar();

    QPoint m_pressPoint; // null while the bar is not pressed
    QAction* m_closeAction;
    QAction* m_restoreAction;
    QAction* m_minimazeAction;
    QHBoxLayout* m_widgetLayout;
    PressedToolBar* m_rightToolBar;
    PressedButtonsToolBar* m_centralToolBar;
    TitleToolBar* m_rightColumnSwitches;
    TitleToolBar* m_leftToolBar;
    TitleToolBar* m_rightColumnBar;
};
