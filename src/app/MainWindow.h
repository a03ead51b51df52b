#pragma once

#include "app/KnownFile.h"
#include "app/MenuBuilder.h"

#include <QHash>
#include <QMainWindow>
#include <QMultiMap>
#include <QPointer>

#include <memory>

class ActionContainer;
class CSplashScreen;
class PaintTool;
class PreferencesDialog;
class QKeyEvent;
class QSessionManager;
class QUndoGroup;
class RightPanel;
class RightPanelDockWidget;
class Tool;
class TopSettingsWidget;
class WellcomeScreen;

/// The program's window. It makes the tool host and places the actions and widgets of every tool by
/// their flags; it takes the user's documents from New and Open to Save and Close.
///
/// Four files: MainWindow.cpp (the window and its bars), MainWindowTools.cpp (where tools appear),
/// MainWindowDocuments.cpp (documents and files), MainWindowDialogs.cpp (welcome, help, about).
class MainWindow : public QMainWindow
{
    Q_OBJECT

public:
    /// Deletes the splash when it is first shown.
    explicit MainWindow(CSplashScreen* splash = nullptr, QWidget* parent = nullptr);
    ~MainWindow() override;

    PaintTool* paintTool() const { return m_paintTool; }
    /// Shown on the splash while there is one.
    void splashScreenMessage(const QString& text);
    /// The first show then brings no welcome dialog.
    void skipWelcomeScreen() { m_skipWelcome = true; }

    /// Opens a file on behalf of the system.
    void openAndSetupProject(const QString& fileName);
    void saveRecent(const QString& fileName);

    /// True when something would be lost if the program ended now.
    bool finishEditsAndFindWorkToLose();
    /// Asks about unsaved changes before the user is logged out; false when the user stays. All
    /// documents stay open, since another program may still keep the session.
    bool mayLogOut();
    /// The session ends now: what the user was asked about then is not asked again.
    void endSession();

    /// Both also take a tool that was made after the window.
    void setupToolActions(Tool* tool);
    void setupToolWidgets(Tool* tool);

public slots:
    void onNew(bool fromWelcome = false);
    void createFromClipboard();
    /// Without a name the user is asked for one.
    void onOpenFile(const QString& fileName = QString(), bool fromWelcome = false);
    void onOpenRecent(QAction* action);
    void onClearRecent();
    bool onSave();
    bool onSaveAs();
    /// Asks about unsaved changes; false when the document stays open.
    bool closeDocument(int id);
    void onCloseDocument(int id);
    void onCloseCurrentDocument();

    void toggleFullScreen();
    void toggleWindow();
    void finishSplashScreen();
    void onToolActivate(const QString& uuid);
    void onToolDeactivate(const QString& uuid);
    /// The sending action gets the icon of its state.
    void changeHistoryIcon(bool on);

protected:
    bool event(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    bool focusNextPrevChild(bool next) override;
    void paintEvent(QPaintEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void changeEvent(QEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    struct ActionLook
    {
        QString text;
        QString toolTip;
        QString icon;
        QKeySequence shortcut;
    };

    void createMenus();
    void createBars();
    void createCentralWidget();
    void createDocumentActions();
    void createUndoActions();
    void createWindowActions();
    void createFileMenuEnd();
    void createHelpMenu();
    void createWelcomeScreen();
    void createPreferencesAction();
    void setHelpTexts();
    QAction* createAction(const ActionLook& look);
    void centre();
    void fitToScreen();

    void addRightPanel();
    void addHistoryPage();
    void setupTools(PaintTool* host);
    void followActivation(Tool* tool);
    void createRightPanelSwitch();
    void fillLeftToolBar();
    void updateMenus();
    QAction* grouped(unsigned flags, const QString& uuid, QAction* action);
    void placeAction(unsigned flags, const QString& uuid, QAction* action);
    void focusCanvas();
    void focusCanvasAfterChoice(QWidget* widget);
    void addToSettingsBar(unsigned flags, const QString& uuid, QWidget* widget);

    void documentActivated(int id);
    void onDocumentChanged();
    void setupWindowTitle();
    bool canOpen(const QString& fileName) const;
    QString askForFile();
    bool openDrawing(const QString& fileName);
    bool openImage(const QString& fileName);
    /// Asks when somebody else has changed the file.
    bool mayReplace(const KnownFile& file);
    void takeFile(const KnownFile& file);
    bool saveTo(const QString& fileName);
    int documentOf(const KnownFile& drawing) const;
    void showDocument(int id);
    bool confirmClose(int id);
    bool confirmCloseAll();
    void saveSession(QSessionManager& session);
    void removeDocument(int id);
    void updateDocumentActions();
    void fillRecentMenu(const QStringList& files);
    void warn(const QString& text);

    void showWelcomeScreen();
    void updateFilterTemplates(bool fromWelcome);
    void showHelp();
    void showAbout();

    PaintTool* m_paintTool = nullptr;
    QUndoGroup* m_undoGroup;
    QToolBar* m_leftToolBar = nullptr;
    TopSettingsWidget* m_topSettings = nullptr;
    /// By the flag that places an action in it.
    QHash<unsigned, QMenu*> m_menus;
    QList<QAction*> m_pictureActions; ///< grey without a document
    QMenu* m_helpMenu = nullptr;
    MenuBuilder m_menuBuilder;
    QAction* m_openRecentAction = nullptr;
    QAction* m_clearRecentAction = nullptr;
    QAction* m_fullScreenAction = nullptr;
    QAction* m_helpAction = nullptr;
    QAction* m_aboutAction = nullptr;

    QHash<QString, Tool*> m_tools;
    QHash<QString, ActionContainer*> m_actionContainers;
    /// Shown only while their tool is active.
    QMultiMap<QString, QWidget*> m_settingsBarWidgets;
    /// On their way to the left tool bar.
    QMultiMap<QString, QAction*> m_leftToolBarActions;
    bool m_toolsPlaced = false;
    RightPanel* m_rightPanel;
    RightPanelDockWidget* m_rightDock;

    /// Each document's drawing file; none for documents that never had one.
    QMap<int, KnownFile> m_documentFiles;
    /// The user has decided about all changes, and made none since.
    bool m_mayLoseChanges = false;

    /// Given at the start, opened after the first paint.
    QStringList m_pendingFiles;

    QPointer<CSplashScreen> m_splash;
    bool m_skipWelcome = false;
    WellcomeScreen* m_welcomeScreen = nullptr;
    PreferencesDialog* m_preferencesDialog;
};
