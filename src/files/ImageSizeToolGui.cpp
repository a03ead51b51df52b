#include "files/ImageSizeToolGui.h"

#include "files/SizeDialog.h"
#include "hv_utils/UnitsOperation.h"
#include "style/HVStyleValues.h"
#include "widgets/DialogOwner.h"
#include "widgets/LimitedSpinBox.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QPushButton>
#include <QSignalBlocker>
#include <QToolButton>

namespace {

constexpr int SIDE = 3;

constexpr const char* POSITIONS[] = {
    QT_TRANSLATE_NOOP("ImageSizeToolGui", "Top left"),
    QT_TRANSLATE_NOOP("ImageSizeToolGui", "Top"),
    QT_TRANSLATE_NOOP("ImageSizeToolGui", "Top right"),
    QT_TRANSLATE_NOOP("ImageSizeToolGui", "Left"),
    QT_TRANSLATE_NOOP("ImageSizeToolGui", "Center"),
    QT_TRANSLATE_NOOP("ImageSizeToolGui", "Right"),
    QT_TRANSLATE_NOOP("ImageSizeToolGui", "Bottom left"),
    QT_TRANSLATE_NOOP("ImageSizeToolGui", "Bottom"),
    QT_TRANSLATE_NOOP("ImageSizeToolGui", "Bottom right"),
};

/// From the middle to each side.
constexpr const char* ARROWS[SIDE][SIDE] = {
    {"arrow_tl", "arrow_bt", "arrow_tr"},
    {"arrow_rl", nullptr, "arrow_lr"},
    {"arrow_bl", "arrow_tb", "arrow_br"},
};

template <class Field>
Field* numberField(const char* objectName, const QString& name, int maximum)
{
    auto* field = SizeDialog::named(new Field, objectName, name);
    field->setMaximum(maximum);
    return field;
}

/// Photos may be larger than what is offered for typing.
template <class Field>
void setNumber(Field* field, decltype(field->value()) number)
{
    field->setMaximum(qMax(field->maximum(), number));
    field->setValue(number);
}

} // namespace

ImageSizeToolGui::ImageSizeToolGui(bool resizesCanvas)
    : QDialog(dialogOwner())
    , m_presets(SizeDialog::named(new QComboBox, "cbPreset", tr("Template")))
    , m_units(SizeDialog::named(new QComboBox, "units", tr("Units")))
    , m_width(numberField<LengthField>("sbWidth", tr("Width"), SizeDialog::LARGEST_SIDE))
    , m_height(numberField<LengthField>("sbHeight", tr("Height"), SizeDialog::LARGEST_SIDE))
    , m_resolution(numberField<NumberField>("sbResolution", tr("Resolution"), 1000))
    , m_widthUnit(new QLabel)
    , m_heightUnit(new QLabel)
    , m_proportional(
          SizeDialog::named(new QCheckBox(tr("Resize Proportionally")), "cbProportional", {}))
{
    setObjectName("ImageSizeToolGui");
    setWindowTitle(resizesCanvas ? tr("Canvas Size...") : tr("Image Size..."));
    QGridLayout* grid = createFields(resizesCanvas ? tr("Change current canvas size")
                                                   : tr("Change current image size"));
    if (resizesCanvas)
        grid->addWidget(createAlignControls(), grid->rowCount(), 0, 1, -1, Qt::AlignHCenter);
    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    connect(buttons, &QDialogButtonBox::accepted, this, &ImageSizeToolGui::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    // A click leaves the focus in the field, whose number accept() takes.
    for (QAbstractButton* button : buttons->buttons()) button->setFocusPolicy(Qt::TabFocus);
    grid->addWidget(buttons, grid->rowCount(), 0, 1, -1);

    m_proportional->setChecked(true);
    m_units->addItems(UnitsOperation::allUnits());
    showUnit("Pixels");
    SizeDialog::listPresets(m_presets);
    connect(m_presets, &QComboBox::textActivated, this, &ImageSizeToolGui::activateSizeTemplate);
    connect(m_units, &QComboBox::textActivated, this, &ImageSizeToolGui::convertTo);
    for (QDoubleSpinBox* field : {m_width, m_height}) {
        connect(field, &QDoubleSpinBox::valueChanged, this,
                [this, field] { keepProportions(field); });
        connect(field, &QDoubleSpinBox::editingFinished, this, &ImageSizeToolGui::resetTemplate);
    }
    m_width->setFocus();
    m_width->selectAll();
}

QGridLayout* ImageSizeToolGui::createFields(const QString& caption)
{
    auto* savePreset = SizeDialog::named(new QPushButton(tr("Save Preset")), "btnSavePresets", {});
    savePreset->setAutoDefault(false);
    connect(savePreset, &QPushButton::clicked, this, [this] {
        SizeDialog::savePreset(typedSize(), m_units->currentText(), "Information about presets",
                               this);
        SizeDialog::listPresets(m_presets);
        m_presetSize.reset();
    });

    auto* grid = new QGridLayout(this);
    grid->addWidget(new QLabel(caption), 0, 0, 1, -1);
    const auto addRow = [grid](const QString& text, QWidget* field, QWidget* behind) {
        const int row = grid->rowCount();
        auto* label = new QLabel(text);
        label->setBuddy(field);
        grid->addWidget(label, row, 0);
        grid->addWidget(field, row, 1);
        if (behind) grid->addWidget(behind, row, 2);
    };
    addRow(tr("Template"), m_presets, savePreset);
    addRow(tr("Units"), m_units, nullptr);
    addRow(tr("Width"), m_width, m_widthUnit);
    addRow(tr("Height"), m_height, m_heightUnit);
    addRow(tr("Resolution"), m_resolution, new QLabel(tr("Pixels/Inch")));
    grid->addWidget(m_proportional, grid->rowCount(), 0, 1, -1);
    return grid;
}

// Size

void ImageSizeToolGui::setCurrentSize(const QSize& size)
{
    m_currentSize = size;
    const QSignalBlocker widthBlocker(m_width);
    const QSignalBlocker heightBlocker(m_height);
    setNumber(m_width, size.width());
    setNumber(m_height, size.height());
    m_knownSize = typedSize();
}

void ImageSizeToolGui::setCurrentResolution(int dpi)
{
    setNumber(m_resolution, dpi);
}

QSizeF ImageSizeToolGui::typedSize() const
{
    return {m_width->value(), m_height->value()};
}

int ImageSizeToolGui::currentSide(const QDoubleSpinBox* field) const
{
    return field == m_width ? m_currentSize.width() : m_currentSize.height();
}

/// Whether the field shows the size as it is, as exactly as the unit allows.
bool ImageSizeToolGui::isUnchanged(const QDoubleSpinBox* field, const QString& unit) const
{
    constexpr double SMALLEST_STEP = 0.001;
    const double shown =
        UnitsOperation::convertValueFromPixels(currentSide(field), unit, newResolution());
    return qAbs(field->value() - shown) < SMALLEST_STEP;
}

QSize ImageSizeToolGui::newSize() const
{
    const auto pixels = [this, unit = m_units->currentText()](const QDoubleSpinBox* field) {
        return isUnchanged(field, unit)
                   ? currentSide(field)
                   : SizeDialog::toPixels(field->value(), unit, newResolution());
    };
    return {pixels(m_width), pixels(m_height)};
}

int ImageSizeToolGui::newResolution() const
{
    return m_resolution->value();
}

void ImageSizeToolGui::accept()
{
    if (!m_width->takeTyped() || !m_height->takeTyped() || !m_resolution->takeTyped()) return;
    if (SizeDialog::isUsable(newSize(), m_units->currentText(), newResolution(), this))
        QDialog::accept();
}

void ImageSizeToolGui::keepProportions(QDoubleSpinBox* typed)
{
    // Fields also report a change when Return is pressed in an unchanged one.
    if (typedSize() == std::exchange(m_knownSize, typedSize())) return;
    if (!m_proportional->isChecked() || m_currentSize.isEmpty()) return;
    QDoubleSpinBox* other = typed == m_width ? m_height : m_width;
    const QSignalBlocker blocker(other);
    setNumber(other, typed->value() * currentSide(other) / currentSide(typed));
    m_knownSize = typedSize();
}

void ImageSizeToolGui::showUnit(const QString& unit)
{
    m_units->setCurrentText(unit);
    m_widthUnit->setText(unit);
    m_heightUnit->setText(unit);
    for (QDoubleSpinBox* field : {m_width, m_height}) {
        const QSignalBlocker blocker(field);
        field->setDecimals(SizeDialog::decimals(unit));
    }
}

/// The picture stays as large as it is.
void ImageSizeToolGui::convertTo(const QString& unit)
{
    const QString former = m_widthUnit->text();
    const int dpi = newResolution();
    const auto pixels = [&](const QDoubleSpinBox* field) {
        return isUnchanged(field, former)
                   ? currentSide(field)
                   : UnitsOperation::convertValueToPixels(field->value(), former, dpi);
    };
    const QSizeF size(pixels(m_width), pixels(m_height));
    showUnit(unit);
    if (dpi > 0 && unit != former) {
        const QSignalBlocker widthBlocker(m_width);
        const QSignalBlocker heightBlocker(m_height);
        setNumber(m_width, UnitsOperation::convertValueFromPixels(size.width(), unit, dpi));
        setNumber(m_height, UnitsOperation::convertValueFromPixels(size.height(), unit, dpi));
    }
    m_knownSize = typedSize();
    resetTemplate();
}

void ImageSizeToolGui::activateSizeTemplate(const QString& name)
{
    if (name == SizeDialog::CUSTOM) return;
    const SizeTemplate preset = DocumentPresets::instance()->sizeTemplateAt(name);
    if (!preset.isValid()) return;
    showUnit(preset.units());
    setNumber(m_height, preset.height());
    setNumber(m_width, preset.width());
    m_presetSize = typedSize();
}

void ImageSizeToolGui::resetTemplate()
{
    // Fields also report an end of editing when nothing was typed.
    if (!m_presetSize || m_presetSize == typedSize()) return;
    m_presets->setCurrentText(SizeDialog::CUSTOM);
    m_presetSize.reset();
}

// Place of the picture on a new canvas

QWidget* ImageSizeToolGui::createAlignControls()
{
    auto* box = SizeDialog::named(new QGroupBox, "alignBox", tr("Place of the picture"));
    auto* grid = new QGridLayout(box);
    grid->setSpacing(1);
    auto* group = new QButtonGroup(this);
    for (int cell = 0; cell < SIDE * SIDE; ++cell) {
        auto* button = new QToolButton;
        button->setCheckable(true);
        button->setChecked(cell == m_anchor);
        button->setAccessibleName(tr(POSITIONS[cell]));
        button->setToolTip(button->accessibleName());
        // Those without an arrow are to be seen as well.
        button->setAutoFillBackground(true);
        button->setBackgroundRole(QPalette::Light);
        grid->addWidget(button, cell / SIDE, cell % SIDE);
        group->addButton(button, cell);
        m_alignButtons.append(button);
    }
    connect(group, &QButtonGroup::idClicked, this, [this](int cell) {
        m_anchor = cell;
        updateAlignControls();
    });
    updateAlignControls();
    return box;
}

/// Arrows show where the new room will be.
void ImageSizeToolGui::updateAlignControls()
{
    for (int cell = 0; cell < SIDE * SIDE; ++cell) {
        const int row = cell / SIDE - m_anchor / SIDE + 1;
        const int column = cell % SIDE - m_anchor % SIDE + 1;
        const bool isNeighbour = row >= 0 && row < SIDE && column >= 0 && column < SIDE;
        const char* arrow = isNeighbour ? ARROWS[row][column] : nullptr;
        m_alignButtons[cell]->setIcon(arrow ? HVStyleValues::pixmap(arrow) : QPixmap());
    }
}

QRect ImageSizeToolGui::alignRect(const QRect& current, const QSize& size) const
{
    QRect rect(QPoint(0, 0), size);
    rect.moveCenter(current.center());
    if (m_anchor % SIDE == 0) rect.moveLeft(current.left());
    if (m_anchor % SIDE == 2) rect.moveRight(current.right());
    if (m_anchor / SIDE == 0) rect.moveTop(current.top());
    if (m_anchor / SIDE == 2) rect.moveBottom(current.bottom());
    return rect;
}
