#include "tools/paint/BaseBrushOption.h"

#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_stream.h"
#include "options/BoolOption.h"
#include "options/IntOption.h"
#include "options/editors/GradientOption.h"
#include "options/editors/ImagesOption.h"
#include "style/HVStyleConfig.h"
#include "tools/GlobalSettings.h"
#include "tools/paint/BrushCursor.h"
#include "tools/paint/BrushTemplatesLoader.h"
#include "tools/paint/BrushTemplatesOption.h"
#include "widgets/DialogOwner.h"
#include "widgets/Information.h"

#include <QHBoxLayout>
#include <QInputDialog>
#include <QMessageBox>
#include <QPainter>
#include <QPushButton>

namespace {

IntOption* makeNumber(const QString& name, int minimum, int maximum, int value, QObject* parent)
{
    auto* option = new IntOption(value, name, parent);
    option->setMinimum(minimum);
    option->setMaximum(maximum);
    option->setValue(value);
    return option;
}

// A stored preset: the curve as a count and its stops, then four numbers; the brush's angle in one
// form only; three switches and the falloff shape; the brush shape in that same form only.
constexpr qsizetype STOP_BYTES = 31;
constexpr qsizetype NUMBER_BYTES = 4;
constexpr qsizetype ANGLE_PLACE = 4 * NUMBER_BYTES;
constexpr qsizetype PLAIN_BYTES = 5 * NUMBER_BYTES + 3;
constexpr qsizetype SHAPED_BYTES = PLAIN_BYTES + 2 * NUMBER_BYTES;

/// Where the numbers begin, or nothing when the data is no preset.
std::optional<qsizetype> endOfCurve(const QByteArray& preset)
{
    HVUtils::InStream stream(preset);
    quint32 count = 0;
    stream >> count;
    const qsizetype end = NUMBER_BYTES + qint64(count) * STOP_BYTES;
    const qsizetype rest = preset.size() - end;
    if (rest != PLAIN_BYTES && rest != SHAPED_BYTES) return std::nullopt;
    return end;
}

} // namespace

BaseBrushOption::BaseBrushOption(const QString& name, QObject* parent)
    : BaseBrushOption(name, parent, nullptr, nullptr)
{
}

BaseBrushOption::BaseBrushOption(const QString& name, QObject* parent, IntOption* angle,
                                 ImagesOption* shapes)
    : Option(name, parent)
    , m_curve(new GradientOption(GradientPoint::AlphaValue, QString(), this))
    , m_falloff(makeNumber(tr("Falloff"), 1, 100, 50, this))
    , m_opacity(makeNumber(tr("Opacity"), 0, 100, 100, this))
    , m_size(makeNumber(tr("Size"), 1, 500, 50, this))
    , m_offset(makeNumber(tr("Offset"), 1, 100, 1, this))
    , m_presets(new BrushTemplatesOption(QString(), this))
    , m_falloffShapes(new ImagesOption(5, tr("Falloff Shapes"), this))
    , m_hideCursor(new BoolOption(false, tr("Hide Cursor"), this))
    , m_pressureOpacity(new BoolOption(true, tr("Pressure change opacity"), this))
    , m_pressureSize(new BoolOption(true, tr("Pressure change size"), this))
    , m_cursor(new BrushCursor(m_size->value(), m_falloff->value() / 100.0, this))
{
    m_curve->widget()->setAccessibleName(tr("Falloff Curve"));
    m_curve->setPoints({{{0, 0}, Qt::white}, {{1, 1}, QColor(255, 255, 255, 0)}});
    m_falloffShapes->loadImages(
        HVStyleConfig::instance()->value<QString>("brushes_shapemask_folder"));
    m_cursor->setFallofImage(m_falloffShapes->getImage(m_falloffShapes->currentIndex()));
    arrange(angle, shapes);
    addButtons();
    connectSignals();
    m_defaultState = state();
}

void BaseBrushOption::arrange(IntOption* angle, ImagesOption* shapes)
{
    for (Option* option : std::initializer_list<Option*>{
             m_curve, m_falloff, m_opacity, m_size, m_offset, angle, m_hideCursor,
             m_pressureOpacity, m_pressureSize, m_falloffShapes, shapes}) {
        if (!option) continue;
        if (!option->parent()) option->setParent(this);
        addSuboption(option);
    }
}

void BaseBrushOption::addButtons()
{
    auto* row = new QWidget;
    auto* layout = new QHBoxLayout(row);
    layout->setContentsMargins(0, 0, 0, 0);
    auto* reset = new QPushButton(tr("Reset"));
    auto* save = new QPushButton(tr("Save"));
    layout->addWidget(reset);
    layout->addWidget(save);
    connect(reset, &QPushButton::clicked, this, &BaseBrushOption::restoreDefaultState);
    connect(save, &QPushButton::clicked, this, [this] { exportBrushPreset(); });
    addWidget(row);
}

void BaseBrushOption::connectSignals()
{
    const auto changeGeometry = [this] {
        m_cursor->setSize(m_size->value());
        m_cursor->setFalloff(m_falloff->value() / 100.0);
        emit changedBrushGeometry();
    };
    for (IntOption* option : {m_falloff, m_size}) {
        connect(option, &IntOption::changed, this, changeGeometry);
        connect(option, &IntOption::endChange, m_cursor, &BrushCursor::update);
    }
    connect(m_falloffShapes, &ImagesOption::imageChanged, this, [this](const QImage& shape) {
        m_cursor->setFallofImage(shape);
        emit changedBrushGeometry();
    });
    connect(m_hideCursor, &BoolOption::changed, m_cursor,
            [this](bool hide) { m_cursor->setVisible(!hide); });
    connect(m_presets, &BrushTemplatesOption::selectedTemplate, this,
            &BaseBrushOption::loadTemplate);
    connect(m_presets, &BrushTemplatesOption::saveCurrentBrush, this,
            &BaseBrushOption::exportBrushPreset);
}

void BaseBrushOption::setModel(Model<int>* model, ModelRole role)
{
    const QHash<ModelRole, ModelItem<int>*> options = {{FalloffRole, m_falloff},
                                                       {SizeRole, m_size},
                                                       {OffsetRole, m_offset},
                                                       {OpacityRole, m_opacity},
                                                       {FalloffShapeRole, m_falloffShapes}};
    model->addItem(options.value(role));
}

void BaseBrushOption::setModel(Model<QList<ColorPoint>>* model, ModelRole role)
{
    if (role == FalloffCurveRole) model->addItem(m_curve);
}

bool BaseBrushOption::pressureChangeSize() const
{
    return m_pressureSize->value();
}

bool BaseBrushOption::pressureChangeOpacity() const
{
    return m_pressureOpacity->value();
}

QWidget* BaseBrushOption::widgetPresets() const
{
    return m_presets->widget();
}

// The tip

QColor BaseBrushOption::color() const
{
    return m_useForeground ? m_globalSettings->foregroundColor()
                           : m_globalSettings->backgroundColor();
}

QImage BaseBrushOption::brushTemplate()
{
    return coloredTip(color());
}

QImage BaseBrushOption::coloredTip(const QColor& color)
{
    QImage tip = prepareCanvas(color);
    QPainter painter(&tip);
    painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    painter.drawImage(0, 0, createGradientMask());
    return tip;
}

QImage BaseBrushOption::prepareCanvas(const QBrush& brush)
{
    QImage canvas = HVUtils::transparentImage({m_size->value(), m_size->value()});
    QPainter(&canvas).fillRect(canvas.rect(), brush);
    return canvas;
}

QImage BaseBrushOption::createGradientMask()
{
    const MaskKey key{m_falloffShapes->currentIndex(), m_size->value(), m_falloff->value(),
                      m_curve->points()};
    if (key == m_maskKey) return m_mask;
    m_maskKey = key;
    m_mask = m_tip.mask(m_falloffShapes, m_curve, key.size, key.falloff);
    return m_mask;
}

// Presets

QByteArray BaseBrushOption::state() const
{
    QByteArray state;
    HVUtils::OutStream stream(&state);
    serialize(&stream);
    return state;
}

void BaseBrushOption::restoreDefaultState()
{
    HVUtils::InStream stream(m_defaultState);
    deserialize(&stream);
}

QByteArray BaseBrushOption::fitted(const QByteArray& preset) const
{
    const std::optional<qsizetype> place = endOfCurve(preset);
    if (!place) return {};
    const QByteArray own = state();
    const QByteArray ownValues = own.mid(endOfCurve(own).value_or(own.size()));
    QByteArray values = preset.mid(*place);
    if (values.size() > ownValues.size()) {
        values.remove(ANGLE_PLACE, NUMBER_BYTES).chop(NUMBER_BYTES);
    } else if (values.size() < ownValues.size()) {
        values.insert(ANGLE_PLACE, ownValues.mid(ANGLE_PLACE, NUMBER_BYTES))
            .append(ownValues.right(NUMBER_BYTES));
    }
    return preset.left(*place) + values;
}

void BaseBrushOption::loadTemplate(QString name)
{
    const QByteArray values = fitted(BrushTemplatesLoader::instance()->presetAt(name));
    if (values.isEmpty()) return;
    HVUtils::InStream stream(values);
    deserialize(&stream);
}

void BaseBrushOption::exportBrushPreset(const QString& proposal)
{
    const auto save = [this](const QString& name) {
        if (!BrushTemplatesLoader::instance()->savePreset(name, state(), coloredTip(Qt::black)))
            showInformation(tr("Error saving"));
    };
    if (BrushTemplatesLoader::instance()->isFree(proposal.trimmed())) return save(proposal);
    QInputDialog dialog(dialogOwner());
    dialog.setLabelText(tr("Enter name for new Brush Preset"));
    dialog.setTextValue(proposal);
    dialog.setFixedSize(200, 200);
    while (dialog.exec() == QDialog::Accepted) {
        const QString name = dialog.textValue();
        QString refusal;
        if (name.trimmed().isEmpty()) {
            refusal = tr("Name is empty.\nPlease enter another name");
        } else if (!BrushTemplatesLoader::instance()->isFree(name.trimmed())) {
            refusal = tr("Template with the some name already exists.\nPlease enter another name");
        } else {
            return save(name);
        }
        if (QMessageBox::warning(&dialog, tr("Incorrect name"), refusal,
                                 QMessageBox::Ok | QMessageBox::Cancel) == QMessageBox::Cancel)
            return;
    }
}
