#include "app/ToolWidgetsContainer.h"

#include <QVBoxLayout>

ToolWidgetsContainer::ToolWidgetsContainer(QWidget* parent)
    : QScrollArea(parent)
    , m_pageWidget(new QWidget)
{
    auto* layout = new QVBoxLayout(m_pageWidget);
    layout->setContentsMargins(0, 0, 0, 0);
}

void ToolWidgetsContainer::addWidget(const QString& uuid, QWidget* widget)
{
    m_pages.insert(uuid, widget);
    m_pageWidget->layout()->addWidget(widget);
    widget->hide();
}

void ToolWidgetsContainer::addTitle(const QString& uuid, const QString& title)
{
    m_titles.insert(uuid, title);
}

void ToolWidgetsContainer::showWidget(QWidget* widget)
{
    emit widgetShown(widget);
    for (QWidget* page : std::as_const(m_pages)) page->setVisible(page == widget);
    m_pageWidget->layout()->activate();
    m_pageWidget->layout()->update();
}

void ToolWidgetsContainer::showWidget(const QString& uuid, bool show)
{
    if (!show && uuid != m_currentUuid) return;
    QWidget* page = show ? m_pages.value(uuid) : nullptr;
    if (page) m_currentUuid = uuid;
    showWidget(page);
    emit titleChanged(show ? m_titles.value(uuid) : QString());
}
