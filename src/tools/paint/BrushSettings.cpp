#include "tools/paint/BrushSettings.h"

#include "options/IntOption.h"
#include "options/editors/GradientOption.h"
#include "options/editors/ImagesOption.h"
#include "style/HVStyleConfig.h"
#include "tools/paint/BrushCursor.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QPainter>
#include <QPushButton>

namespace {

constexpr int COLUMN_WIDTH = 220;
constexpr int PICTURE_SIDE = 90;

ImagesOption* makeChoice(const QString& folderKey, QObject* parent)
{
    auto* choice = new ImagesOption(5, QString(), parent);
    choice->loadImages(HVStyleConfig::instance()->value<QString>(folderKey));
    return choice;
}

/// A part of the panel that stays hidden until it is asked for.
QWidget* folded(const QList<QWidget*>& widgets, QWidget* parent)
{
    auto* column = new QWidget(parent);
    auto* layout = new QVBoxLayout(column);
    layout->setContentsMargins(0, 0, 0, 0);
    for (QWidget* widget : widgets) layout->addWidget(widget);
    column->setFixedWidth(COLUMN_WIDTH);
    column->hide();
    return column;
}

} // namespace

BrushSettings::BrushSettings(QWidget* button)
    : PopupPanel(button)
    , m_column(new QVBoxLayout)
    , m_curve(new GradientOption(GradientPoint::AlphaValue, tr("Gradient"), this))
    , m_falloffShapes(makeChoice("brushes_shapemask_folder", this))
    , m_brushShapes(makeChoice("brushes_shapes_folder", this))
    , m_falloffChoices(folded({m_curve->widget(), m_falloffShapes->widget()}, this))
    , m_shapeChoices(folded({m_brushShapes->widget()}, this))
    , m_falloffPicture(addPicture(tr("Falloff Shape"), m_falloffChoices))
    , m_shapePicture(addPicture(tr("Brush Shape"), m_shapeChoices))
    , m_outline(new BrushCursor(PICTURE_SIDE - 6, 0, this))
{
    auto* pictures = new QHBoxLayout;
    pictures->addWidget(m_falloffPicture);
    pictures->addWidget(m_shapePicture);
    m_column->addLayout(pictures);
    m_size = addNumber(tr("Size"), 1, 500, 50);
    m_opacity = addNumber(tr("Opacity"), 0, 100, 50);
    m_falloff = addNumber(tr("Falloff"), 1, 100, 50);
    m_angle = addNumber(tr("Angle"), 0, 180, 90);
    m_column->addStretch();

    auto* layout = new QHBoxLayout(this);
    layout->setSizeConstraint(QLayout::SetFixedSize);
    layout->addLayout(m_column);
    layout->addWidget(m_shapeChoices);
    layout->addWidget(m_falloffChoices);

    for (const Row& row : {m_falloff, m_angle})
        connect(row.option, &IntOption::changed, this, &BrushSettings::redraw);
    for (const ImagesOption* choice : {m_falloffShapes, m_brushShapes})
        connect(choice, &ImagesOption::currentIndexChanged, this, &BrushSettings::redraw);
    connect(m_curve, &GradientOption::changed, this, &BrushSettings::redraw);
}

QPushButton* BrushSettings::addPicture(const QString& name, QWidget* choices)
{
    auto* button = new QPushButton(this);
    button->setFixedSize(100, 100);
    button->setIconSize({PICTURE_SIDE, PICTURE_SIDE});
    button->setAccessibleName(name);
    button->setToolTip(name);
    button->hide();
    connect(button, &QPushButton::clicked, this, [this, choices] { unfold(choices); });
    return button;
}

BrushSettings::Row BrushSettings::addNumber(const QString& name, int minimum, int maximum,
                                            int middle)
{
    auto* option = new IntOption(middle, name, this);
    option->setMinimum(minimum);
    option->setMaximum(maximum);
    option->setMiddle(middle);
    auto* caption = new QLabel(name);
    caption->hide();
    option->widget()->hide();
    option->widget()->setFixedWidth(COLUMN_WIDTH);
    m_column->addWidget(caption);
    m_column->addWidget(option->widget());
    return {caption, option};
}

void BrushSettings::setModel(Model<int>* model, ModelRole role)
{
    const auto bind = [model](ModelItem<int>* item, const QList<QWidget*>& shown) {
        model->addItem(item);
        for (QWidget* widget : shown) widget->show();
    };
    const auto bindNumber = [&](const Row& row) {
        bind(row.option, {row.caption, row.option->widget()});
    };
    switch (role) {
    case FalloffRole:
        return bindNumber(m_falloff);
    case SizeRole:
        return bindNumber(m_size);
    case OpacityRole:
        return bindNumber(m_opacity);
    case AngleRole:
        return bindNumber(m_angle);
    case FalloffShapeRole:
        return bind(m_falloffShapes, {m_falloffPicture});
    case BrushShapeRole:
        return bind(m_brushShapes, {m_shapePicture});
    case OffsetRole:
    case FalloffCurveRole:
        break;
    }
}

void BrushSettings::setModel(Model<QList<ColorPoint>>* model, ModelRole role)
{
    if (role == FalloffCurveRole) model->addItem(m_curve);
}

void BrushSettings::unfold(QWidget* choices)
{
    m_falloffChoices->setVisible(choices == m_falloffChoices);
    m_shapeChoices->setVisible(choices == m_shapeChoices);
}

void BrushSettings::showEvent(QShowEvent* event)
{
    PopupPanel::showEvent(event);
    redraw();
}

void BrushSettings::hideEvent(QHideEvent* event)
{
    PopupPanel::hideEvent(event);
    unfold(nullptr);
}

void BrushSettings::redraw()
{
    if (!isVisible()) return;
    redrawFalloff();
    redrawShape();
}

void BrushSettings::redrawFalloff()
{
    m_outline->setFalloff(m_falloff.option->value() / 100.0);
    m_outline->setFallofImage(m_falloffShapes->getImage(m_falloffShapes->currentIndex()));
    m_falloffPicture->setIcon(QPixmap::fromImage(m_outline->renderCursor(1)));
}

void BrushSettings::redrawShape()
{
    if (m_curve->points().size() < 2) return;
    QImage tip = m_tip.mask(m_falloffShapes, m_curve, PICTURE_SIDE, m_falloff.option->value());
    if (tip.isNull()) return;
    if (m_shapePicture->isVisibleTo(this))
        BrushTip::cut(&tip, m_brushShapes->getImage(m_brushShapes->currentIndex()));
    QPainter painter(&tip);
    painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
    painter.fillRect(tip.rect(), palette().buttonText());
    painter.end();
    m_shapePicture->setIcon(QPixmap::fromImage(BrushTip::turned(tip, m_angle.option->value())));
}
