#pragma once

class QAction;
class QMenu;
class QMenuBar;
class QToolBar;
class QWidget;
class TitleBarWidget;

/// Makes the two bars at the top of the main window, which takes them over, and puts menus, actions
/// and widgets into them.
class MenuBuilder
{
public:
    /// The parts of the title bar.
    enum ActionAlignment { Left, Center, Right, RightColumnSwitches, RightColumnBar };

    MenuBuilder();

    QMenuBar* topMenuBar() const { return m_menuBar; }
    QToolBar* topToolBar() const { return m_toolBar; }
    TitleBarWidget* topMenuWidget() const { return m_titleBar; }

    void addMenu(QMenu* menu);
    void addAction(QAction* action, ActionAlignment alignment);
    /// Left, central and right tool bar only.
    void addSeparator(ActionAlignment alignment);
    void addWidget(QWidget* widget);

    QAction* closeAction() const;
    QAction* restoreAction() const;
    QAction* minimizeAction() const;
    QToolBar* rightColumnSwitches() const;

private:
    QToolBar* toolBar(ActionAlignment alignment) const;

    QMenuBar* m_menuBar;
    QToolBar* m_toolBar;
    TitleBarWidget* m_titleBar;
};
