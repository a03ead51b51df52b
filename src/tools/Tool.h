#pragma once

#include "tools/ActionList.h"

#include <QKeySequence>
#include <QObject>
#include <QPixmap>
#include <QPointer>

class GlobalSettings;
class QAction;
class QWidget;
class ToolHandler;

/// A tool's widgets, each with its ToolWidgetFlags.
using WidgetList = QList<QPair<unsigned int, QWidget*>>;

/// Everything that works on a document is a tool: painting tools, filters, panels, the layer
/// manager. The tool host creates each once and calls setup(), where the tool registers its roles.
/// Activating it hands it what it registered for, then runs onActivate(); onDeactivate() runs while
/// it still has all that.
class Tool : public QObject
{
    Q_OBJECT

public:
    explicit Tool(QObject* parent);

    virtual QString toolName() const = 0;
    virtual QPixmap toolIcon() const = 0;
    /// The page of settings, the same widget at every call, or null.
    virtual QWidget* toolSettings();
    /// What the window shows of the tool in its bars and panels, the same widgets at every call. It
    /// deletes them by way of a QPointer: the window, which shows them, may have done it before.
    virtual WidgetList toolWidgets();
    /// Names the tool in registrations and signals: any text that no other tool has, such as what
    /// `uuidgen` prints.
    virtual QString uuid() const = 0;
    virtual void setup(ToolHandler* handler) = 0;
    /// Tools with the same text here stand together where the window lists tools by category, as
    /// the pages of the right panel.
    virtual QString category() const = 0;
    virtual ActionList toolActions();
    virtual void onActivate();
    /// Runs in place of onActivate() when nobody has chosen the tool anew (see resume()).
    virtual void onResume();
    virtual void onDeactivate();
    /// Lands what the tool still holds back, such as floating pixels or an open frame: the document
    /// is about to be saved, exported, closed or left. The tool stays active.
    virtual void finishEdit();
    /// Whether the history holds all that finishEdit() has yet to land, as it does floating pixels:
    /// undo and redo go on without landing it, which would be a new step.
    virtual bool isEditInHistory() const { return false; }

    void setGlobalSettings(GlobalSettings* settings) { m_globalSettings = settings; }
    GlobalSettings* globalSettings() const { return m_globalSettings; }

public slots:
    void activate();
    /// Activates the tool again after another tool or another document has had its turn.
    void resume();
    void deactivate();
    /// Activates the tool for a while; its deactivation brings back the tool it interrupted.
    void activateInStack();
    void deactivateInStack();

signals:
    void activated(QString uuid);
    void deactivated(QString uuid);
    void activatedInStack(QString uuid);
    /// The tool has done what it was chosen for: the one before it comes back, if there was one.
    void workDone(QString uuid);
    /// Whether undo would find something that finishEdit() has yet to land, even if no step exists.
    void editPending(bool isPending);

protected:
    /// Makes the button that toolActions() gives, for tools whose button has more than their name.
    /// It looks pressed as long as the tool is active. The tip names the shortcut.
    QAction* createToolboxAction(const QString& text, const QString& tip,
                                 const QKeySequence& shortcut = {},
                                 void (Tool::*slot)() = &Tool::activate);

private:
    GlobalSettings* m_globalSettings = nullptr;
    /// Re-parented to the main window, which may die before the tool.
    QPointer<QAction> m_toolboxAction;
};
