#include "app/WellcomeScreen.h"

#include "app/RecentFilesMenu.h"
#include "hv_utils/SettingsKeys.h"
#include "style/HVStyleValues.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>
#include <QSettings>

namespace {

QCheckBox* checkedBox(const QString& text, const char* objectName)
{
    auto* box = new QCheckBox(text);
    box->setObjectName(objectName);
    box->setChecked(true);
    return box;
}

} // namespace

WellcomeScreen::WellcomeScreen(QWidget* parent)
    : QDialog(parent, Qt::Dialog | Qt::WindowTitleHint | Qt::CustomizeWindowHint)
    , m_updateTemplates(
          checkedBox(tr("Connect to database to download templates"), "cbUpdateTemplates"))
    , m_showOnStartUp(checkedBox(tr("Show this dialog on startup"), "cbShowOnStartUp"))
{
    setObjectName("WellcomeScreen");
    setWindowTitle(tr("Welcome to Tessaro"));
    setWindowModality(Qt::ApplicationModal);
    // It only offers commands: one that starts by another way takes its place.
    setProperty("givesWay", true);
    resize(563, 391);

    auto* picture = new QLabel;
    picture->setObjectName("welcome_image");
    picture->setPixmap(HVStyleValues::pixmap("welcome_screen_key"));
    auto* choices = new QVBoxLayout;
    choices->addStretch();
    choices->addLayout(createChoices());
    choices->addStretch();
    auto* top = new QHBoxLayout;
    top->addWidget(picture);
    top->addLayout(choices);

    auto* templates = new QLabel(
        tr("After the first start of Tessaro it is necessary to download and install the currently "
           "<br>available templates for filters and effects"));
    templates->setObjectName("lblUpdateTemplates");
    templates->setTextFormat(Qt::RichText);
    auto* layout = new QVBoxLayout(this);
    layout->addLayout(top);
    layout->addWidget(templates);
    layout->addWidget(m_updateTemplates, 0, Qt::AlignLeft);
    layout->addWidget(m_showOnStartUp, 0, Qt::AlignLeft);

    fillRecentFiles();
    const QSettings settings;
    if (settings.contains(SettingsKeys::UPDATE_FILTERS))
        m_updateTemplates->setChecked(settings.value(SettingsKeys::UPDATE_FILTERS).toBool());
    connect(m_updateTemplates, &QCheckBox::toggled, this, &WellcomeScreen::storeCheckDownloading);
    connect(m_showOnStartUp, &QCheckBox::toggled, this,
            [](bool on) { QSettings().setValue(SettingsKeys::SHOW_WELCOME, on); });
}

QGridLayout* WellcomeScreen::createChoices()
{
    auto* grid = new QGridLayout;
    const auto add = [&](const QString& text, const char* objectName, const QString& about) {
        auto* button = new QPushButton(text);
        button->setObjectName(objectName);
        const int row = grid->rowCount();
        grid->addWidget(button, row, 0);
        grid->addWidget(new QLabel(about), row, 1);
        return button;
    };
    connect(add(tr("New"), "btNew", tr("Create New Image")), &QPushButton::clicked, this, [this] {
        close();
        emit create(true);
    });
    connect(add(tr("Open"), "btOpen", tr("Open Image")), &QPushButton::clicked, this, [this] {
        close();
        emit openFile({}, true);
    });
    m_openRecent = add(tr("Open Recent"), "btOpenRecent", tr("Open Recently Loaded Image"));
    connect(m_openRecent, &QPushButton::clicked, this, &WellcomeScreen::showRecentFiles);
    return grid;
}

void WellcomeScreen::fillRecentFiles()
{
    const QStringList files = QSettings().value(SettingsKeys::RECENT_FILES).toStringList();
    fillRecentFilesMenu(&m_recentFiles, files);
    m_openRecent->setEnabled(!files.isEmpty());
    connect(&m_recentFiles, &QMenu::triggered, this, &WellcomeScreen::onRecentFileSelected);
}

bool WellcomeScreen::isNeedUpdateKyxFilters() const
{
    return m_updateTemplates->isChecked();
}

void WellcomeScreen::showRecentFiles()
{
    m_recentFiles.popup(m_openRecent->mapToGlobal(QPoint(m_openRecent->width() - 1, 0)));
}

void WellcomeScreen::onRecentFileSelected(QAction* action)
{
    close();
    emit openRecent(action->data().toString(), true);
}

void WellcomeScreen::storeCheckDownloading(bool on)
{
    QSettings().setValue(SettingsKeys::UPDATE_FILTERS, on);
}
