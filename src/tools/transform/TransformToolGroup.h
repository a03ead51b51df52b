#pragma once

#include "options/ComboBoxOption.h"
#include "options/SizeOption.h"
#include "tools/transform/TransformRoles.h"
#include "vector/TransformCursorBuilder.h"

#include <QMap>
#include <QTransform>

class TransformTool;

/// The "Transform Tool": several tools that go on with the same transform, one of them at a time.
/// Whatever they do before Return becomes one undo step and costs the picture's sharpness once.
class TransformToolGroup : public TransformRoles
{
    Q_OBJECT

public:
    static inline const QString UUID = "{0fbbabae-5802-4294-b339-0368a781fb7f}";

    explicit TransformToolGroup(QObject* parent);
    ~TransformToolGroup() override;

    QString toolName() const override { return tr("Transform Tool"); }
    QPixmap toolIcon() const override;
    QWidget* toolSettings() override { return m_panel.widget(); }
    WidgetList toolWidgets() override { return m_widgets; }
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;
    ActionList toolActions() override { return m_actions; }
    void onActivate() override;
    void onDeactivate() override;
    void finishEdit() override;
    void setTransformReceiver(TransformReceiver* receiver) override;

    void mousePressEvent(PaintMouseEvent& event) override;
    void mouseReleaseEvent(PaintMouseEvent& event) override;
    void mouseMovedEvent(PaintMouseEvent& event) override;
    void mouseMoveEvent(PaintMouseEvent& event) override;
    void mouseDoubleClickEvent(PaintMouseEvent& event) override;
    void keyPressEvent(QKeyEvent& event) override;
    void generatedEvent(QEvent& event) override;

private slots:
    void onCurrentToolChanged(int index);
    void onToolActivate(const QString& toolUuid);
    void onToolDeactivate(const QString& toolUuid);
    void onScaleChanged(const SizeOptionConfig& config);

private:
    void addTool(TransformTool* tool);
    void createPanel();
    void setSizeEnabled(bool enabled);
    void resetSize();
    void showSize(const QTransform& transform);
    /// Null while the group is not active.
    TransformTool* currentTool() const { return m_tools.value(m_currentUuid); }
    void enter(const QString& uuid);
    void leave();

    QMap<QString, TransformTool*> m_tools;
    TransformCursorBuilder m_cursor{nullptr};
    ActionList m_actions;
    WidgetList m_widgets;
    Option m_panel;
    Option m_row;
    /// On the panel and in the settings bar.
    QList<SizeOption*> m_sizeOptions;
    ComboBoxOption* m_modeOption;
    Model<SizeOptionConfig> m_size;
    Model<int> m_mode;
    /// In percent, as the fields showed it before the latest change.
    QSize m_lastSize;
    bool m_isResettingSize = false;

    QString m_currentUuid;
    /// The tool to go back to.
    QString m_previousUuid;
    /// What the tools have done together, while none of them has it.
    QTransform m_transform;
};
