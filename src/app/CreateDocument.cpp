#include "app/CreateDocument.h"

#include "files/SizeDialog.h"
#include "hv_utils/UnitsOperation.h"

#include <QComboBox>
#include <QDialogButtonBox>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QPushButton>
#include <QRegularExpressionValidator>

namespace {

constexpr int LOWEST_RESOLUTION = 36;
constexpr int HIGHEST_RESOLUTION = 2000;

/// Any number, in lengths also with decimals behind a point or a comma. Whether it is too large is
/// said when the dialog is accepted: a digit that doesn't appear makes another number.
QValidator* numberValidator(bool isWhole, QObject* parent)
{
    const QString decimals = isWhole ? QString() : "([.,]\\d{0,3})?";
    return new QRegularExpressionValidator(QRegularExpression("\\d{0,9}" + decimals), parent);
}

double numberIn(const QLineEdit* field)
{
    return field->text().replace(',', '.').toDouble();
}

void setNumber(QLineEdit* field, double number, const QString& unit)
{
    QString text = QString::number(number, 'f', SizeDialog::decimals(unit));
    static const QRegularExpression vainZeros("\\.?0+$");
    if (text.contains('.')) text.remove(vainZeros);
    field->setText(text);
}

} // namespace

CreateDocument::CreateDocument(QWidget* parent)
    : QDialog(parent)
    , m_presets(SizeDialog::named(new QComboBox, "cbPreset", tr("Presets")))
    , m_units(SizeDialog::named(new QComboBox, "units", tr("Units")))
    , m_width(SizeDialog::named(new QLineEdit("640"), "txtWidth", tr("Width")))
    , m_height(SizeDialog::named(new QLineEdit("480"), "txtHeight", tr("Height")))
    , m_resolution(SizeDialog::named(new QLineEdit("72"), "leResolution", tr("Resolution")))
    , m_widthUnit(new QLabel)
    , m_heightUnit(new QLabel)
{
    setObjectName("CreateDocument");
    setWindowTitle(tr("Create New File"));
    m_resolution->setInputMethodHints(Qt::ImhDigitsOnly);
    m_resolution->setValidator(numberValidator(true, m_resolution));
    auto* savePreset = SizeDialog::named(new QPushButton(tr("Save Preset")), "btnSavePreset", {});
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
        convertSize(m_widthUnit->text(), unit);
        showUnit(unit);
        resetTemplate(unit);
    });
    for (QLineEdit* field : {m_width, m_height})
        connect(field, &QLineEdit::editingFinished, this, [this] { resetTemplate(); });
    for (QLineEdit* field : {m_width, m_height, m_resolution})
        connect(field, &QLineEdit::textEdited, this, [this, field] { m_typed.insert(field); });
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
    for (QLineEdit* field : {m_width, m_height}) {
        delete field->validator();
        field->setValidator(numberValidator(SizeDialog::isWhole(unit), field));
        field->setInputMethodHints(SizeDialog::isWhole(unit) ? Qt::ImhDigitsOnly
                                                             : Qt::ImhFormattedNumbersOnly);
    }
}

/// The picture stays as large as it is.
void CreateDocument::convertSize(const QString& from, const QString& to)
{
    const double resolution = dpi();
    if (from == to || resolution <= 0) return;
    m_typed.subtract({m_width, m_height});
    for (QLineEdit* field : {m_width, m_height})
        if (!field->text().isEmpty())
            setNumber(
                field,
                UnitsOperation::convertValue(numberIn(field), from, to, resolution, resolution),
                to);
}

QSizeF CreateDocument::typedSize() const
{
    return {numberIn(m_width), numberIn(m_height)};
}

QSize CreateDocument::documentSize() const
{
    const QString unit = m_units->currentText();
    return {SizeDialog::toPixels(typedSize().width(), unit, dpi()),
            SizeDialog::toPixels(typedSize().height(), unit, dpi())};
}

/// Says so when a typed number is none that is offered. Those that came from a preset or from
/// another unit may be larger.
bool CreateDocument::isTypedRight()
{
    const auto isWithin = [this](QLineEdit* field, int lowest, int highest) {
        const double number = numberIn(field);
        return !m_typed.contains(field) || field->text().isEmpty() ||
               (number >= lowest && number <= highest);
    };
    QLineEdit* wrong = nullptr;
    QString reason;
    if (!isWithin(m_resolution, LOWEST_RESOLUTION, HIGHEST_RESOLUTION)) {
        wrong = m_resolution;
        reason = tr("Please enter a resolution from %1 to %2.")
                     .arg(LOWEST_RESOLUTION)
                     .arg(HIGHEST_RESOLUTION);
    }
    for (QLineEdit* field : {m_height, m_width}) {
        if (isWithin(field, 0, SizeDialog::LARGEST_SIDE)) continue;
        wrong = field;
        reason =
            tr("Please enter a width and a height of at most %1.").arg(SizeDialog::LARGEST_SIDE);
    }
    if (!wrong) return true;
    QMessageBox::warning(this, "Tessaro", reason);
    wrong->setFocus();
    wrong->selectAll();
    return false;
}

void CreateDocument::accept()
{
    if (!isTypedRight()) return;
    if (SizeDialog::isUsable(documentSize(), m_units->currentText(), dpi(), this))
        QDialog::accept();
}

int CreateDocument::dpi() const
{
    return m_resolution->text().toInt();
}

void CreateDocument::setPresetsList()
{
    SizeDialog::listPresets(m_presets);
    m_presetApplied = false;
}

void CreateDocument::activateSizeTemplate(const QString& name)
{
    if (name == SizeDialog::CUSTOM) return;
    const SizeTemplate preset = DocumentPresets::instance()->sizeTemplateAt(name);
    if (!preset.isValid()) return;
    m_typed.subtract({m_width, m_height});
    showUnit(preset.units());
    setNumber(m_width, preset.width(), preset.units());
    setNumber(m_height, preset.height(), preset.units());
    m_presetApplied = true;
}

void CreateDocument::resetTemplate(const QString& unit)
{
    if (!m_presetApplied) return;
    const SizeTemplate preset =
        DocumentPresets::instance()->sizeTemplateAt(m_presets->currentText());
    // Fields also report an end of editing when nothing was typed.
    if (QSizeF(preset.size()) == typedSize() && preset.units() == unit) return;
    m_presets->setCurrentText(SizeDialog::CUSTOM);
    m_presetApplied = false;
}

void CreateDocument::resetTemplate()
{
    resetTemplate(m_units->currentText());
}

void CreateDocument::addCustomPresets()
{
    SizeDialog::savePreset(typedSize(), m_units->currentText(), "Information", this);
    setPresetsList();
}
