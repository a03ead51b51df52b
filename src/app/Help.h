#pragma once

#include <QDialog>
#include <QUrl>

class HelpBrowser;
class QHelpEngine;
class QModelIndex;
class QToolButton;

/// The window of the documentation: its contents on the left, a page on the right, and the way back
/// and forward through the last pages.
class Help : public QDialog
{
    Q_OBJECT

public:
    /// Opens the first page that has the identifier.
    Help(QWidget* parent, const QString& identifier);
    ~Help() override;

protected:
    void changeEvent(QEvent* event) override;

private:
    QToolButton* createButton(const char* objectName, const QString& icon);
    void createSplitter();
    void setTexts();
    void showStartPage(const QString& identifier);
    void linkActivated(const QModelIndex& index);
    void linkActivated(const QUrl& url);
    void showPage(const QUrl& url);
    void markPage();
    void goBack();
    void goForward();
    void showRecorded();

    std::unique_ptr<QHelpEngine> m_engine;
    HelpBrowser* m_browser;
    QToolButton* m_back;
    QToolButton* m_forward;
    /// Pages reached by links, the newest last.
    QList<QUrl> m_history;
    /// How far the shown page lies before the newest one.
    int m_backOffset = 0;
};
