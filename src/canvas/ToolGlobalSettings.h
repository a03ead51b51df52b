#pragma once

#include "canvas/GlobalSettings.h"
#include "canvas/Tool.h"

#include <QPointer>

class QToolButton;
class ToolGlobalSettingsUi;

/// The foreground and background colour of all tools, with the widget that shows them, a reset
/// button and a key that swaps them. The host creates it before the other tools, which ask it for
/// the colours whenever they need them. Every run starts with black on white.
class ToolGlobalSettings : public Tool, public GlobalSettings
{
    Q_OBJECT

public:
    static const QString UUID;
    static const QKeySequence SHORTCUT_SWITCH_COLORS;

    explicit ToolGlobalSettings(QObject* parent);
    ~ToolGlobalSettings() override;

    QString toolName() const override;
    QPixmap toolIcon() const override;
    QWidget* toolSettings() override;
    QList<QPair<unsigned int, QWidget*>> toolWidgets() override;
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;
    QString category() const override;
    ActionList toolActions() override;

    QColor foregroundColor() const override;
    QColor backgroundColor() const override;
    void setColorPen(const QColor& color);
    void setColorBrush(const QColor& color);

private:
    QPointer<ToolGlobalSettingsUi> m_ui;
    QPointer<QToolButton> m_resetButton;
    QPointer<QAction> m_switchAction;
};
