#include "app/ToolSettingsContainer.h"

#include "app/SettingsWindowPopup.h"
#include "app/ToolWidgetsContainer.h"
#include "style/HVStyleValues.h"

#include <QGuiApplication>
#include <QLayout>

ToolSettingsContainer::ToolSettingsContainer(QWidget* parent)
    : QToolButton(parent)
    , m_popup(new SettingsWindowPopup(this))
    , m_pages(new ToolWidgetsContainer(this))
{
    constexpr QSize SIZE(32, 32);
    m_pages->hide();
    m_popup->setPlaceHolder(m_pages->pageWidget());
    setObjectName("toolSettings");
    setText(tr("Settings"));
    setIcon(HVStyleValues::pixmap("settings_icon"));
    setIconSize(SIZE);
    setFixedSize(SIZE);
    setToolTip(tr("Tool Settings"));
    setStatusTip(tr("Tool Settings"));
    setEnabled(false);
    connect(m_pages, &ToolWidgetsContainer::titleChanged, m_popup,
            &SettingsWindowPopup::onTitleChange);
    connect(this, &QToolButton::clicked, this, &ToolSettingsContainer::onClick);
    connect(m_pages, &ToolWidgetsContainer::widgetShown, this, &QWidget::setEnabled);
    connect(m_pages, &ToolWidgetsContainer::widgetShown, this,
            &ToolSettingsContainer::onWidgetShow);
    connect(m_popup, &SettingsWindowPopup::nowPopup, this, &QAbstractButton::click);
}

void ToolSettingsContainer::onWidgetShow(bool show)
{
    // On Wayland a window that was hidden comes back elsewhere: it stays, and folds to its bar.
    const bool stays = !m_popup->isPopup() && QGuiApplication::platformName().startsWith("wayland");
    if (show && !m_popup->isPopup()) m_popup->show();
    if (!show && !stays) m_popup->hide();
    m_popup->layout()->activate();
}

void ToolSettingsContainer::onClick()
{
    if (m_popup->isPopup()) m_popup->openAt(mapToGlobal(QPoint(0, height())));
    m_popup->show();
}
