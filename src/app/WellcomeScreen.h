#pragma once

#include <QDialog>
#include <QMenu>

class QCheckBox;
class QGridLayout;
class QPushButton;

/// The first dialog of a session: a new image, an image from a file, or a recent one. It only tells
/// what the user chose; the main window does it.
class WellcomeScreen : public QDialog
{
    Q_OBJECT

public:
    explicit WellcomeScreen(QWidget* parent = nullptr);

    /// The user wants the templates for filters and effects to be looked up.
    bool isNeedUpdateKyxFilters() const;

signals:
    void create(bool fromWellcome);
    /// Always without a name: the user is to be asked.
    void openFile(const QString& fileName, bool fromWelcome);
    void openRecent(const QString& fileName, bool fromWellcome);

private:
    QGridLayout* createChoices();
    void fillRecentFiles();
    void showRecentFiles();
    void onRecentFileSelected(QAction* action);
    void storeCheckDownloading(bool on);

    QPushButton* m_openRecent = nullptr;
    QMenu m_recentFiles;
    QCheckBox* m_updateTemplates;
    QCheckBox* m_showOnStartUp;
};
