#pragma once

#include <QMainWindow>
#include <QMap>

class PaintTool;
class QMenu;
class QToolBar;
class QUndoGroup;
class Tool;

/// The program's window: the canvas in the middle, around it the actions and widgets of all tools,
/// each placed by its flags, and the documents' way from New and Open to Save and Close.
class MainWindow : public QMainWindow
{
    Q_OBJECT

public:
    explicit MainWindow(QWidget* parent = nullptr);

    PaintTool* paintTool() const { return m_paintTool; }
    void setupToolActions(Tool* tool);
    void setupToolWidgets(Tool* tool);

public slots:
    void onNew();
    void onOpenFile(const QString& fileName = QString());
    bool onSave();
    bool onSaveAs();
    /// Asks about unsaved changes; false when the document stays open.
    bool closeDocument(int id);

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    void createMenus();
    void documentActivated(int id);
    void updateTitle();
    bool save(const QString& fileName);
    /// Save writes the document that is shown.
    void showDocument(int id);

    PaintTool* m_paintTool;
    QUndoGroup* m_undoGroup;
    QMap<unsigned, QMenu*> m_menus;
    QToolBar* m_toolBox;
    QToolBar* m_settingsBar;
    QMap<int, QString> m_paths;
};
