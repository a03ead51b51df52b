#include "app/MenuBuilder.h"

#include "app/TitleBarWidget.h"
#include "app/ToolWidgetAction.h"

#include <QMenuBar>

MenuBuilder::MenuBuilder()
    : m_menuBar(new QMenuBar)
    , m_toolBar(new QToolBar)
    , m_titleBar(new TitleBarWidget)
{
    m_toolBar->setMovable(false);
    m_toolBar->addAction(new ToolWidgetAction(m_titleBar, m_toolBar));
}

void MenuBuilder::addMenu(QMenu* menu)
{
    m_menuBar->addMenu(menu);
}

QToolBar* MenuBuilder::toolBar(ActionAlignment alignment) const
{
    switch (alignment) {
    case Left:
        return m_titleBar->leftToolBar();
    case Center:
        return m_titleBar->centralToolBar();
    case Right:
        return m_titleBar->rightToolBar();
    case RightColumnSwitches:
        return m_titleBar->rightColumnSwitches();
    case RightColumnBar:
        return m_titleBar->rightColumnBar();
    }
    return nullptr;
}

void MenuBuilder::addAction(QAction* action, ActionAlignment alignment)
{
    QToolBar* bar = toolBar(alignment);
    if (!bar) return;
    bar->addAction(action);
    // An empty bar would be a speck of its frame.
    bar->show();
}

void MenuBuilder::addSeparator(ActionAlignment alignment)
{
    if (alignment <= Right) toolBar(alignment)->addSeparator();
}

void MenuBuilder::addWidget(QWidget* widget)
{
    m_titleBar->addWidget(widget);
}

QAction* MenuBuilder::closeAction() const
{
    return m_titleBar->closeAction();
}

QAction* MenuBuilder::restoreAction() const
{
    return m_titleBar->restoreAction();
}

QAction* MenuBuilder::minimizeAction() const
{
    return m_titleBar->minimazeAction();
}

QToolBar* MenuBuilder::rightColumnSwitches() const
{
    return m_titleBar->rightColumnSwitches();
}
