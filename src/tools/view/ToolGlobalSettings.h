#pragma once

#include "tools/GlobalSettings.h"
#include "tools/Tool.h"

#include <QKeySequence>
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
    static inline const QString UUID = "{7d77cb38-d785-434c-9c84-d9d700b557ed}";
    static inline const QKeySequence SHORTCUT_SWITCH_COLORS{Qt::Key_X};

    explicit ToolGlobalSettings(QObject* parent);
    ~ToolGlobalSettings() override;

    QString toolName() const override;
    QPixmap toolIcon() const override;
    QWidget* toolSettings() override;
    WidgetList toolWidgets() override;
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
