#pragma once

#include "tools/AbstractEventListener.h"
#include "tools/Tool.h"
#include "tools/select/SelectionMode.h"

#include <QTimer>

#include <functional>

class SelectionToolSettings;

/// The base of the tools that draw a selection on the canvas. The selection tool owns them all, and
/// what is selected stands in the settings that they share: a selector changes it by signals, and
/// records each finished edit as an undo step.
class Selector : public Tool, public AbstractEventListener
{
    Q_OBJECT

public:
    /// What happened to a selection. Floating pixels land before another shape and move along.
    enum Change { Announced = 0, Reshaped = 1, Moved = 2 };

    ~Selector() override;

    QWidget* toolSettings() override;
    WidgetList toolWidgets() override { return m_widgets; }
    void setup(ToolHandler* handler) override;
    QString category() const override;
    ActionList toolActions() override;
    void onActivate() override;
    void onDeactivate() override;
    virtual QString description() const { return toolName(); }

    TESelection selection() const;
    /// Without an undo step.
    void setSelection(const TESelection& selection, int flags);
    /// As the step "Selection changed".
    void changeSelection(const TESelection& selection, int flags);

    void mousePressEvent(PaintMouseEvent& event) override;
    void mouseMovedEvent(PaintMouseEvent& event) override;
    void mousePassedEvent(PaintMouseEvent& event) override;
    void mouseReleaseEvent(PaintMouseEvent& event) override;
    void mouseDoubleClickEvent(PaintMouseEvent& event) override;
    void keyPressEvent(QKeyEvent& event) override;
    void keyReleaseEvent(QKeyEvent& event) override;
    void generatedEvent(QEvent& event) override;

    /// Appends a button for each mode of the bits `which`; `choose` runs when one is pressed.
    static void addSelectionModesSwicher(WidgetList* widgets, QObject* parent,
                                         TESelection::Mode current, int which,
                                         const std::function<void(TESelection::Mode)>& choose);

public slots:
    /// "Remove Selection".
    void cancelSelection();

signals:
    /// Before the user's next selection takes the place of this one.
    void aboutToChange();
    void ready(QString uuid);
    void selectionChanged(TESelection selection, int flags);
    /// Floating pixels shall land.
    void applyRequest();
    void cancelRequest();
    void copyRequest();
    void cutRequest();
    void selectAllRequest();
    void invertRequest();
    void reselectRequest();
    void clearRegionRequest();
    void modeChanged(TESelection::Mode mode);

protected:
    Selector(QObject* parent, SelectionToolSettings* settings);

    /// Leads the shape that began at `start` to `point`.
    virtual void updateShape(QPainterPath* shape, const QPointF& start,
                             const QPointF& point) const = 0;
    /// What becomes of the shape when the button comes up.
    virtual QPainterPath finished(const QPainterPath& shape) const { return shape; }
    virtual QKeySequence activationShortcut() const = 0;
    const SelectionToolSettings* settings() const { return m_settings; }
    /// The rectangle between two points, or the square on its longer side.
    static QRectF dragged(const QPointF& start, const QPointF& point, bool isSquare);

private:
    enum class Drag { None, Moving, Drawing };

    void createWidgets();
    void createActions();
    QAction* addMenuAction(unsigned flags, const QString& text, const QKeySequence& shortcut,
                           void (Selector::*slot)());
    void addKeyAction(const QList<QKeySequence>& shortcuts, void (Selector::*slot)());
    void record(const TESelection& after, const TESelection& before, int flags,
                const QString& label);
    void announceMode() { emit modeChanged(m_mode.value()); }
    TESelection withShape(const QPainterPath& shape) const;
    void showShape();
    void finishShape(const QPoint& point);
    void moveByKey(const QKeyEvent& event);

    SelectionToolSettings* m_settings;
    WidgetList m_widgets;
    QList<QPointer<QWidget>> m_ownWidgets;
    ActionList m_actions;
    /// Those that have plain keys: they work while the tool is active.
    QList<QAction*> m_keyActions;

    SelectionMode m_mode;
    Drag m_drag = Drag::None;
    QPointF m_start;
    QPainterPath m_shape;
    /// What the wand has selected can have so many corners that the line would lag behind the
    /// pointer: then it is drawn on, but shown only now and then.
    QTimer m_pause;
    bool m_isShapeShown = true;
    /// What was selected when the drag, or the move by a held key, began.
    TESelection m_before;
    bool m_isKeyHeld = false;
};
