// The main window's first show, and the dialogs and windows it opens.
#include "app/MainWindow.h"

#include "app/About.h"
#include "app/CSplashScreen.h"
#include "app/Help.h"
#include "app/PaintTool.h"
#include "app/PreferencesDialog.h"
#include "app/WellcomeScreen.h"
#include "hv_utils/SettingsKeys.h"
#include "tools/Command.h"
#include "tools/TippedAction.h"
#include "tools/ToolActionFlags.h"

#include <QCoreApplication>
#include <QMenu>
#include <QScreen>
#include <QSettings>
#include <QTimer>

void MainWindow::createHelpMenu()
{
    m_helpAction = m_helpMenu->addAction(QString());
    m_aboutAction = m_helpMenu->addAction(QString());
    m_aboutAction->setMenuRole(QAction::AboutRole);
    connectCommand(m_helpAction, this, &MainWindow::showHelp);
    connectCommand(m_aboutAction, this, &MainWindow::showAbout, Qt::QueuedConnection);
    m_helpAction->setShortcut(QKeySequence::HelpContents);
    setHelpTexts();
}

void MainWindow::setHelpTexts()
{
    m_helpAction->setText(tr("Tessaro Help"));
    m_helpAction->setToolTip(tr("Help"));
    m_helpAction->setStatusTip(tr("Help"));
    m_aboutAction->setText(tr("About"));
    m_aboutAction->setToolTip(tr("About Tessaro"));
    m_aboutAction->setStatusTip(tr("About Tessaro"));
}

void MainWindow::createWelcomeScreen()
{
    m_welcomeScreen = new WellcomeScreen(this);
    m_skipWelcome = !QSettings().value(SettingsKeys::SHOW_WELCOME, true).toBool();
    connect(m_welcomeScreen, &WellcomeScreen::openFile, this, &MainWindow::onOpenFile);
    connect(m_welcomeScreen, &WellcomeScreen::openRecent, this, &MainWindow::onOpenFile);
    connect(m_welcomeScreen, &WellcomeScreen::create, this, &MainWindow::onNew);
}

void MainWindow::createPreferencesAction()
{
    QAction* preferences = createTippedAction(tr("Preferences..."), tr("Preferences"), this);
    preferences->setMenuRole(QAction::PreferencesRole);
    connectCommand(preferences, m_preferencesDialog, &QDialog::exec, Qt::QueuedConnection);
    m_menus[ToolActionFlags::EditMenu]->addAction(preferences);
}

void MainWindow::showEvent(QShowEvent* event)
{
    // The splash is there until the first show.
    if (m_splash) fitToScreen();
    // Later, or the window manager puts this window on top of the dialog that blocks it.
    if (!std::exchange(m_skipWelcome, true))
        QTimer::singleShot(0, this, &MainWindow::showWelcomeScreen);
    finishSplashScreen();
    QMainWindow::showEvent(event);
}

void MainWindow::showWelcomeScreen()
{
    m_welcomeScreen->move(screen()->geometry().center() - m_welcomeScreen->rect().center());
    m_welcomeScreen->show();
    m_welcomeScreen->raise();
}

void MainWindow::splashScreenMessage(const QString& text)
{
    if (!m_splash) return;
    m_splash->showMessage(text, Qt::AlignLeft | Qt::AlignBottom, Qt::darkGray);
    QCoreApplication::processEvents();
}

void MainWindow::finishSplashScreen()
{
    delete m_splash;
}

/// The user chooses in the welcome dialog whether to look for new filters.
void MainWindow::updateFilterTemplates(bool fromWelcome)
{
    if (fromWelcome && m_welcomeScreen->isNeedUpdateKyxFilters())
        emit m_paintTool->updateKyxTemplates();
}

void MainWindow::showHelp()
{
    auto* help = new Help(this, tr("Introduction"));
    help->setAttribute(Qt::WA_DeleteOnClose);
    help->show();
}

void MainWindow::showAbout()
{
    About(this).exec();
}
