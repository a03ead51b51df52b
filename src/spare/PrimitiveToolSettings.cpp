#include "spare/PrimitiveToolSettings.h"

#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_resources.h"
#include "options/IntOption.h"
#include "spare/BrushView.h"
#include "style/HVStyleConfig.h"
#include "tools/GlobalSettings.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDir>
#include <QFormLayout>
#include <QHeaderView>
#include <QPainter>
#include <QTabWidget>
#include <QTableWidget>

PrimitiveToolSettings::PrimitiveToolSettings(QWidget* parent)
    : ToolWidget(parent)
    , m_layout(new QFormLayout(this))
{
}

void PrimitiveToolSettings::enableOption(Settings option, const QString& label)
{
    static constexpr NamedStyle lineStyles[] = {
        {QT_TR_NOOP("Solid"), Qt::SolidLine},
        {QT_TR_NOOP("Dash"), Qt::DashLine},
        {QT_TR_NOOP("Dot"), Qt::DotLine},
    };
    static constexpr NamedStyle capStyles[] = {
        {QT_TR_NOOP("Flat"), Qt::FlatCap},
        {QT_TR_NOOP("Square"), Qt::SquareCap},
        {QT_TR_NOOP("Round"), Qt::RoundCap},
    };
    static constexpr NamedStyle joinStyles[] = {
        {QT_TR_NOOP("Miter"), Qt::MiterJoin},
        {QT_TR_NOOP("Bevel"), Qt::BevelJoin},
        {QT_TR_NOOP("Round"), Qt::RoundJoin},
    };
    const auto labelOr = [&label](const QString& usual) { return label.isEmpty() ? usual : label; };
    switch (option) {
    case LineWidth:
        m_lineWidth = addNumberRow(labelOr(tr("Line width")), 1, 100, 50);
        break;
    case LineStyle:
        addStyleRow(labelOr(tr("Line style")), lineStyles, &m_lineStyle);
        break;
    case CapStyle:
        addStyleRow(labelOr(tr("Cap style")), capStyles, &m_capStyle);
        break;
    case JoinStyle:
        addStyleRow(labelOr(tr("Join style")), joinStyles, &m_joinStyle);
        break;
    case Fillable:
        m_fillable = new QCheckBox;
        m_layout->addRow(labelOr(tr("Fillable")), m_fillable);
        connect(m_fillable, &QCheckBox::toggled, this, &PrimitiveToolSettings::updateUi);
        addBrushRows();
        break;
    case BrushSettings:
        addBrushRows();
        break;
    }
}

IntOption* PrimitiveToolSettings::addNumberRow(const QString& label, int value, int maximum,
                                               int middle)
{
    auto* option = new IntOption(value, label, this);
    option->setMinimum(1);
    option->setMaximum(maximum);
    option->setMiddle(middle);
    option->setValue(value);
    m_layout->addRow(label, option->widget());
    return option;
}

void PrimitiveToolSettings::addStyleRow(const QString& label, std::span<const NamedStyle> styles,
                                        int* value)
{
    auto* box = new QComboBox;
    for (const NamedStyle& style : styles) box->addItem(tr(style.name), style.value);
    box->setCurrentIndex(box->findData(*value));
    connect(box, &QComboBox::currentIndexChanged, this,
            [box, value] { *value = box->currentData().toInt(); });
    m_layout->addRow(label, box);
}

void PrimitiveToolSettings::addBrushRows()
{
    if (m_plainColor) return;
    m_plainColor = new QCheckBox;
    m_plainColor->setChecked(true);
    m_layout->addRow(tr("Plain color"), m_plainColor);
    connect(m_plainColor, &QCheckBox::toggled, this, &PrimitiveToolSettings::updateUi);

    m_brushSize = addNumberRow(tr("Size"), 50, 500, 100);
    m_brushNumbers = {m_brushSize, addNumberRow(tr("Falloff"), 1, 100, 50),
                      addNumberRow(tr("Offset"), 1, 100, 50)};
    m_brushOpacity = addNumberRow(tr("Opacity"), 100, 100, 50);
    m_brushNumbers.append(m_brushOpacity);

    auto* tabs = new QTabWidget;
    tabs->addTab(createTextureList("brushes_shapes_folder", BrushView::ShapeMask), tr("Shapes"));
    tabs->addTab(createTextureList("brushes_images_folder", BrushView::Image), tr("Images"));
    m_textures = tabs;
    m_layout->addRow(tabs);
    updateUi();
}

QWidget* PrimitiveToolSettings::createTextureList(const QString& folderKey, int type)
{
    auto* list = new QTableWidget(0, 1);
    list->horizontalHeader()->hide();
    list->horizontalHeader()->setStretchLastSection(true);
    list->verticalHeader()->hide();
    const QDir folder(HVUtils::resourcesFolder() +
                      HVStyleConfig::instance()->value<QString>(folderKey));
    const QFileInfoList files =
        folder.entryInfoList({"*.png", "*.bmp"}, QDir::Files, QDir::Name | QDir::IgnoreCase);
    for (const QFileInfo& file : files) {
        auto* view = new BrushView(file.absoluteFilePath(), BrushView::Type(type));
        connect(view, &BrushView::brushActivate, this, [this, view] { chooseTexture(view); });
        const int row = list->rowCount();
        list->insertRow(row);
        list->setRowHeight(row, view->height());
        list->setCellWidget(row, 0, view);
    }
    return list;
}

void PrimitiveToolSettings::chooseTexture(BrushView* view)
{
    if (m_texture) m_texture->setActivate(false);
    m_texture = view;
    view->setActivate(true);
}

void PrimitiveToolSettings::updateUi()
{
    if (!m_plainColor) return;
    const bool fillable = m_fillable && m_fillable->isChecked();
    m_plainColor->setEnabled(fillable);
    for (IntOption* option : std::as_const(m_brushNumbers)) option->setEnabled(fillable);
    m_textures->setEnabled(fillable && !m_plainColor->isChecked());
}

QPen PrimitiveToolSettings::pen() const
{
    const QColor color = m_globalSettings ? m_globalSettings->foregroundColor() : Qt::black;
    return QPen(color, m_lineWidth ? m_lineWidth->value() : 1, Qt::PenStyle(m_lineStyle),
                Qt::PenCapStyle(m_capStyle), Qt::PenJoinStyle(m_joinStyle));
}

QBrush PrimitiveToolSettings::brush() const
{
    if (m_plainColor && !m_plainColor->isChecked()) return createBrush();
    if (!m_globalSettings) return {};
    QColor color = m_globalSettings->backgroundColor();
    const double lost = m_brushOpacity ? 1 - m_brushOpacity->value() / 100.0 : 0;
    color.setAlphaF(float(std::clamp(color.alphaF() - lost, 0.0, 1.0)));
    return color;
}

QBrush PrimitiveToolSettings::createBrush() const
{
    if (!m_texture) return {};
    const int side = m_brushSize->value();
    QImage image = HVUtils::transparentImage({side, side});
    QPainter painter(&image);
    painter.setOpacity(m_brushOpacity->value() / 100.0);
    painter.drawImage(image.rect(), m_texture->brush().textureImage());
    if (m_texture->type() == BrushView::ShapeMask && m_globalSettings) {
        painter.setOpacity(1);
        painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
        painter.fillRect(image.rect(), m_globalSettings->backgroundColor());
    }
    painter.end();
    return QBrush(image);
}
