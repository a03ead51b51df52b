#include "app/PreferencesDialog.h"

#include "hv_utils/SettingsKeys.h"

#include <QCheckBox>
#include <QDialogButtonBox>
#include <QFormLayout>
#include <QMetaProperty>
#include <QSettings>
#include <QTabWidget>

namespace {

QString settingsKey(const QWidget* page, const QByteArray& property)
{
    return page->windowTitle() + "." + property;
}

} // namespace

PreferencesDialog::PreferencesDialog(QWidget* parent)
    : QDialog(parent)
    , m_tabs(new QTabWidget)
    , m_showWelcomeScreen(new QCheckBox(tr("Show welcome screen on startup")))
{
    setObjectName("PreferencesDialog");
    setWindowTitle(tr("Preferences"));
    resize(310, 325);
    m_tabs->setObjectName("tabWidget");
    m_showWelcomeScreen->setObjectName("cbShowWelcomeScreen");

    auto* general = new QWidget;
    (new QFormLayout(general))->addRow(m_showWelcomeScreen);
    m_tabs->addTab(general, tr("General"));
    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Save | QDialogButtonBox::Cancel);
    connect(buttons, &QDialogButtonBox::accepted, this, &PreferencesDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &PreferencesDialog::reject);
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(m_tabs);
    layout->addWidget(buttons);
    readWelcomeChoice();
    m_showWelcomeScreen->setFocus();
}

/// The welcome dialog may have changed it since.
void PreferencesDialog::showEvent(QShowEvent* event)
{
    readWelcomeChoice();
    QDialog::showEvent(event);
}

void PreferencesDialog::readWelcomeChoice()
{
    m_showWelcomeScreen->setChecked(QSettings().value(SettingsKeys::SHOW_WELCOME, true).toBool());
}

QList<QByteArray> PreferencesDialog::preferencesProperties(const QWidget* page)
{
    QList<QByteArray> names;
    const QMetaObject* meta = page->metaObject();
    for (int i = 0; i < meta->propertyCount(); ++i) {
        const QByteArray name = meta->property(i).name();
        if (name.startsWith("preference")) names.append(name);
    }
    return names;
}

void PreferencesDialog::addPreferencesTab(QWidget* page)
{
    m_pages.append(page);
    m_tabs->addTab(page, page->windowTitle());
    const QSettings settings;
    for (const QByteArray& name : preferencesProperties(page)) {
        const QVariant value = settings.value(settingsKey(page, name));
        if (value.isValid()) page->setProperty(name, value);
    }
}

void PreferencesDialog::accept()
{
    QSettings settings;
    settings.setValue(SettingsKeys::SHOW_WELCOME, m_showWelcomeScreen->isChecked());
    for (const QWidget* page : std::as_const(m_pages))
        for (const QByteArray& name : preferencesProperties(page))
            settings.setValue(settingsKey(page, name), page->property(name));
    QDialog::accept();
}
