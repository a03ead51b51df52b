#include "tools/view/ToolGlobalSettings.h"

#include "style/HVStyleValues.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"
#include "tools/ToolWidgetFlags.h"
#include "tools/view/ToolGlobalSettingsUi.h"

#include <QAction>
#include <QToolButton>

ToolGlobalSettings::ToolGlobalSettings(QObject* parent)
    : Tool(parent)
    , m_ui(new ToolGlobalSettingsUi)
    , m_resetButton(new QToolButton)
    , m_switchAction(new QAction("Foreground/Background Colors", this))
{
    constexpr QSize buttonSize(32, 32);
    m_resetButton->setIcon(HVStyleValues::pixmap("mono_icon"));
    m_resetButton->setIconSize(buttonSize);
    m_resetButton->setFixedSize(buttonSize);
    connect(m_resetButton, &QToolButton::clicked, m_ui, &ToolGlobalSettingsUi::resetColors);
    m_switchAction->setShortcut(SHORTCUT_SWITCH_COLORS);
    connect(m_switchAction, &QAction::triggered, m_ui, &ToolGlobalSettingsUi::switchColors);
}

ToolGlobalSettings::~ToolGlobalSettings()
{
    for (QWidget* widget : {static_cast<QWidget*>(m_ui), static_cast<QWidget*>(m_resetButton)})
        if (widget && !widget->parent()) delete widget;
}

QString ToolGlobalSettings::toolName() const
{
    return "Foreground/Background Colors";
}

QPixmap ToolGlobalSettings::toolIcon() const
{
    return {};
}

QWidget* ToolGlobalSettings::toolSettings()
{
    return m_ui;
}

WidgetList ToolGlobalSettings::toolWidgets()
{
    const QString tip = tr("Reset Background/Foreground Colors");
    m_resetButton->setToolTip(tip);
    m_resetButton->setStatusTip(tip);
    m_resetButton->setAccessibleName(tip);
    constexpr unsigned place = ToolWidgetFlags::SettingsBarFront | ToolWidgetFlags::AlwaysVisible;
    return {{place, m_ui}, {place, nullptr}, {place, m_resetButton}};
}

void ToolGlobalSettings::setup(ToolHandler* handler)
{
    handler->registerTool(UUID, this, true);
    handler->noActivation(UUID);
}

QString ToolGlobalSettings::category() const
{
    return "Core tools";
}

ActionList ToolGlobalSettings::toolActions()
{
    return {{ToolActionFlags::ShortcutOnly, m_switchAction}};
}

QColor ToolGlobalSettings::foregroundColor() const
{
    return m_ui ? m_ui->foregroundColor() : QColor(Qt::black);
}

QColor ToolGlobalSettings::backgroundColor() const
{
    return m_ui ? m_ui->backgroundColor() : QColor(Qt::white);
}

void ToolGlobalSettings::setColorPen(const QColor& color)
{
    if (m_ui) m_ui->setForegroundColor(color);
}

void ToolGlobalSettings::setColorBrush(const QColor& color)
{
    if (m_ui) m_ui->setBackgroundColor(color);
}
