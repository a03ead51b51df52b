#pragma once

#include "options/ComboBoxOption.h"
#include "options/IntOption.h"
#include "tools/AbstractEventListener.h"
#include "tools/CanvasTool.h"
#include "tools/select/SelectionMode.h"
#include "vector/TransformCursorBuilder.h"

class SelectionTool;

/// Selects the connected area of the layer that resembles the clicked pixel.
class MagicWand : public CanvasTool, public AbstractEventListener
{
    Q_OBJECT

public:
    static inline const QString UUID = "{e8ee8fd5-6798-4978-b93f-c686dd0abb68}";
    static inline const QKeySequence ACTIVATE_SHORTCUT{Qt::Key_W};

    explicit MagicWand(QObject* parent);
    ~MagicWand() override;

    QString toolName() const override { return tr("Magic Wand"); }
    QPixmap toolIcon() const override;
    QWidget* toolSettings() override { return m_options.widget(); }
    WidgetList toolWidgets() override { return m_widgets; }
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;
    QString category() const override { return "Selection tools"; }
    void onDeactivate() override;

    void setCanvas(PaintChain* canvas) override { m_canvas = canvas; }
    /// Whose selection the wand changes.
    void setSelectionTool(SelectionTool* tool) { m_selectionTool = tool; }

    void mousePressEvent(PaintMouseEvent& event) override;
    void mouseMovedEvent(PaintMouseEvent& event) override;
    void mouseReleaseEvent(PaintMouseEvent& event) override;
    void keyPressEvent(QKeyEvent& event) override;
    void keyReleaseEvent(QKeyEvent& event) override;

private:
    void createOptions();
    void showMode();
    void selectAround(const QPoint& seed);

    SelectionTool* m_selectionTool = nullptr;
    PaintChain* m_canvas = nullptr;
    Option m_options;
    IntOption m_sensitivity{5, tr("Sensitivity")};
    ComboBoxOption m_compared{tr("Mode")};
    /// The sensitivity again, for the settings bar.
    Option m_bar{Option::Horizontal, QString(), nullptr};
    IntOption m_barSensitivity{5, tr("Sensitivity")};
    Model<int> m_sensitivityModel{5};
    WidgetList m_widgets;
    QList<QPointer<QWidget>> m_modeButtons;
    TransformCursorBuilder m_cursor{nullptr};

    SelectionMode m_mode;
};
