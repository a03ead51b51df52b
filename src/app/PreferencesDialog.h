#pragma once

#include <QDialog>

class QCheckBox;
class QTabWidget;

/// The program's preferences: a general page and the pages that tools bring. A page is kept in the
/// settings by its title and those of its properties whose names begin with "preference".
class PreferencesDialog : public QDialog
{
    Q_OBJECT

public:
    explicit PreferencesDialog(QWidget* parent = nullptr);

    /// Takes the page and gives it the values that were stored for it.
    void addPreferencesTab(QWidget* page);
    static QList<QByteArray> preferencesProperties(const QWidget* page);

public slots:
    void accept() override;

protected:
    void showEvent(QShowEvent* event) override;

private:
    void readWelcomeChoice();

    QTabWidget* m_tabs;
    QCheckBox* m_showWelcomeScreen;
    QList<QWidget*> m_pages;
};
