#pragma once

#include <QDialog>

class HVHelpBrowser;
class QHelpEngine;
class QLabel;
class QListWidget;

/// A window for any help collection, with its contents and a search through the text of its pages.
/// The program shows its own documentation in Help.
class HVHelp : public QDialog
{
    Q_OBJECT

public:
    explicit HVHelp(const QString& collection, QWidget* parent = nullptr);
    ~HVHelp() override;

private:
    QWidget* createToolBar();
    QWidget* createSearchPage();
    void search(const QString& text);

    std::unique_ptr<QHelpEngine> m_engine;
    HVHelpBrowser* m_browser;
    QLabel* m_resultCount;
    QListWidget* m_results;
};
