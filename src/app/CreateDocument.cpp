#include "app/CreateDocument.h"

#include "hv_utils/UnitsOperation.h"

#include <QComboBox>
#include <QDialogButtonBox>
#include <QGridLayout>
#include <QIntValidator>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QPushButton>

namespace {

const char* const CUSTOM = "Custom";

template <class T>
T* named(T* widget, const char* objectName, const QString& accessibleName)
{
    widget->setObjectName(objectName);
    widget->setAccessibleName(accessibleName);
    return widget;
}

QLineEdit* numberField(const char* text, int least, int most)
{
    auto* field = new QLineEdit(text);
    field->setInputMethodHints(Qt::ImhDigitsOnly);
    field->setValidator(new QIntValidator(least, most, field));
    return field;
}

} // namespace

CreateDocument::CreateDocument(QWidget* parent)
    : QDialog(parent)
    , m_presets(named(new QComboBox, "cbPreset", tr("Presets")))
    , m_units(named(new QComboBox, "units", tr("Units")))
    , m_width(named(numberField("640", 0, 5000), "txtWidth", tr("Width")))
    , m_height(named(numberField("480", 0, 5000), "txtHeight", tr("Height")))
    , m_resolution(named(numberField("72", 36, 2000), "leResolution", tr("Resolution")))
    , m_widthUnit(new QLabel)
    , m_heightUnit(new QLabel)
{
    setObjectName("CreateDocument");
    setWindowTitle(tr("Create New File"));
    auto* savePreset = named(new QPushButton(tr("Save Preset")), "btnSavePreset", {});
    savePreset->setAutoDefault(false);
    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);

    auto* grid = new QGridLayout(this);
    const auto addRow = [&](const QString& text, QWidget* field, QLabel* unit) {
        const int row = grid->rowCount();
        auto* label = new QLabel(text);
        label->setBuddy(field);
        grid->addWidget(label, row, 0);
        grid->addWidget(field, row, 1, 1, unit ? 1 : 2);
        if (unit) grid->addWidget(unit, row, 2);
    };
    addRow(tr("Presets"), m_presets, nullptr);
    addRow(tr("Units"), m_units, nullptr);
    addRow(tr("Width"), m_width, m_widthUnit);
    addRow(tr("Height"), m_height, m_heightUnit);
    addRow(tr("Resolution"), m_resolution, new QLabel(tr("Pixels/Inch ")));
    grid->addWidget(savePreset, grid->rowCount(), 0);
    grid->addWidget(buttons, grid->rowCount(), 0, 1, 3);

    m_units->addItems(UnitsOperation::allUnits());
    showUnit("Pixels");
    setPresetsList();

    connect(m_presets, &QComboBox::textActivated, this, &CreateDocument::activateSizeTemplate);
    connect(savePreset, &QPushButton::clicked, this, &CreateDocument::addCustomPresets);
    connect(m_units, &QComboBox::textActivated, this, [this](const QString& unit) {
        showUnit(unit);
        resetTemplate(unit);
    });
    for (QLineEdit* field : {m_width, m_height})
        connect(field, &QLineEdit::editingFinished, this, [this] { resetTemplate(); });
    m_width->setFocus();
    m_width->selectAll();
}

void CreateDocument::showEvent(QShowEvent* event)
{
    setPresetsList();
    QDialog::showEvent(event);
}

void CreateDocument::showUnit(const QString& unit)
{
    m_units->setCurrentText(unit);
    m_widthUnit->setText(unit);
    m_heightUnit->setText(unit);
}

QSize CreateDocument::typedSize() const
{
    return {m_width->text().toInt(), m_height->text().toInt()};
}

QSize CreateDocument::documentSize() const
{
    const QSize size = typedSize();
    const auto pixels = [&](int value) {
        return int(UnitsOperation::convertValueToPixels(value, m_units->currentText(), dpi()));
    };
    return {pixels(size.width()), pixels(size.height())};
}

int CreateDocument::dpi() const
{
    return m_resolution->text().toInt();
}

void CreateDocument::setPresetsList()
{
    m_presets->clear();
    m_presets->addItem(CUSTOM);
    m_presetApplied = false;
    const QMap<QString, QStringList> categories = DocumentPresets::instance()->allPresets();
    for (auto category = categories.cbegin(); category != categories.cend(); ++category) {
        if (category != categories.cbegin()) m_presets->insertSeparator(m_presets->count());
        m_presets->addItems(category.value());
    }
}

void CreateDocument::activateSizeTemplate(const QString& name)
{
    if (name == CUSTOM) return;
    const SizeTemplate preset = DocumentPresets::instance()->sizeTemplateAt(name);
    if (!preset.isValid()) return;
    m_width->setText(QString::number(preset.width()));
    m_height->setText(QString::number(preset.height()));
    showUnit(preset.units());
    m_presetApplied = true;
}

void CreateDocument::resetTemplate(const QString& unit)
{
    if (!m_presetApplied) return;
    const SizeTemplate preset =
        DocumentPresets::instance()->sizeTemplateAt(m_presets->currentText());
    // Fields also report an end of editing when nothing was typed.
    if (preset.size() == typedSize() && preset.units() == unit) return;
    m_presets->setCurrentText(CUSTOM);
    m_presetApplied = false;
}

void CreateDocument::resetTemplate()
{
    resetTemplate(m_units->currentText());
}

void CreateDocument::addCustomPresets()
{
    const QSize size = typedSize();
    DocumentPresets* presets = DocumentPresets::instance();
    QString name = QString("%1 x %2, Custom Preset").arg(size.width()).arg(size.height());
    // Presets are found by their names: the same numbers in another unit need another one.
    if (presets->sizeTemplateAt(name).isValid())
        name = QString("%1 x %2 %3, Custom Preset")
                   .arg(size.width())
                   .arg(size.height())
                   .arg(m_units->currentText());
    presets->addCustomPreset(name, size, m_units->currentText());
    const auto status = DocumentPresets::Status(presets->statusOperation());
    QMessageBox(QMessageBox::Information, "Information", messageStatus(status), QMessageBox::Ok,
                this)
        .exec();
    setPresetsList();
}

QString CreateDocument::messageStatus(DocumentPresets::Status status)
{
    switch (status) {
    case DocumentPresets::Saved:
        return tr("New preset was successfully saved");
    case DocumentPresets::SettingsError:
        return tr("Error saving");
    case DocumentPresets::AlreadyExists:
        return tr("This preset already exists");
    case DocumentPresets::IncorrectData:
        return tr("Preset not saved. Input data incorrect");
    }
    return {};
}
