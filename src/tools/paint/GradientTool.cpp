#include "tools/paint/GradientTool.h"

#include "hv_utils/hvu_image.h"
#include "style/HVStyleValues.h"
#include "tools/PaintChain.h"
#include "tools/PaintMouseEvent.h"
#include "tools/ToolHandler.h"
#include "tools/ToolWidgetFlags.h"
#include "vector/TransformItem.h"
#include "vector/VectorLayer.h"

#include <QPainter>
#include <QToolButton>

namespace {

constexpr int THUMBNAIL_SIDE = 30;

using Config = GradientTool::GradientConfig;

/// The built-in gradients in the order of their pictures.
QList<Config> builtInGradients()
{
    const auto stop = [](double x, const QColor& color) {
        return ColorPoint(QPointF(x, 0), color);
    };
    const QColor clear(0, 0, 0, 0);
    return {
        {{stop(0, Qt::white), stop(1, Qt::black)}, QGradient::LinearGradient, QGradient::PadSpread},
        {{stop(0, clear), stop(0.5, Qt::red), stop(1, clear)},
         QGradient::RadialGradient,
         QGradient::PadSpread},
        {{stop(0, Qt::white), stop(0.5, Qt::green), stop(1, Qt::white)},
         QGradient::LinearGradient,
         QGradient::RepeatSpread},
        {{stop(0, Qt::red), stop(0.5, Qt::green), stop(1, Qt::blue)},
         QGradient::LinearGradient,
         QGradient::PadSpread},
        {{stop(0, Qt::yellow), stop(0.5, Qt::gray), stop(1, Qt::cyan)},
         QGradient::LinearGradient,
         QGradient::PadSpread},
        {{stop(0, clear), stop(0.01, QColor(255, 0, 0, 128)), stop(0.1, QColor(255, 128, 0, 128)),
          stop(0.3, QColor(255, 255, 0, 128)), stop(0.5, QColor(0, 255, 0, 128)),
          stop(0.7, QColor(0, 255, 255, 128)), stop(0.9, QColor(0, 0, 255, 128)),
          stop(0.99, QColor(255, 0, 255, 128)), stop(1, clear)},
         QGradient::LinearGradient,
         QGradient::PadSpread},
    };
}

QBrush brushFor(const Config& config, const QLineF& line)
{
    QLinearGradient linear(line.p1(), line.p2());
    QRadialGradient radial(line.p1(), line.length());
    QGradient& gradient = config.type == QGradient::RadialGradient
                              ? static_cast<QGradient&>(radial)
                              : static_cast<QGradient&>(linear);
    gradient.setSpread(config.mode);
    for (const ColorPoint& stop : config.stops) gradient.setColorAt(stop.point.x(), stop.color);
    return gradient;
}

/// Fills an image that shows the document from `origin` on.
void paint(QImage* image, const QPoint& origin, const QBrush& brush, double opacity)
{
    constexpr int BAND_HEIGHT = 64;
    HVUtils::drawInBands(image, image->rect(), BAND_HEIGHT, [&](QImage* band, int top) {
        QPainter painter(band);
        painter.setOpacity(opacity);
        painter.translate(-origin.x(), -origin.y() - top);
        painter.fillRect(band->rect().translated(origin + QPoint(0, top)), brush);
    });
}

QLineF scaled(const QLineF& line, double scale)
{
    return {line.p1() * scale, line.p2() * scale};
}

} // namespace

GradientTool::GradientTool(QObject* parent)
    : StrokeTool(parent)
{
    createOptions();
    createPopup();
    onPredefinedGradientSelected(0);
    createToolboxAction(toolName(), tr("Gradient"), ACTIVATE_SHORTCUT);
}

GradientTool::~GradientTool()
{
    delete m_popupButton;
}

void GradientTool::createOptions()
{
    m_options.addSuboption(&m_styles);
    m_options.addSuboption(&m_opacity);
    m_options.addSuboption(&m_editor);
    m_editor.widget()->setFixedHeight(150);
    m_editor.widget()->setAccessibleName(tr("Gradient Editor"));

    m_barType.reset(m_styles.typeOption()->duplicate());
    m_barMode.reset(m_styles.modeOption()->duplicate());
    m_bar.addSuboption(&m_barOpacity);
    m_bar.addSuboption(m_barType.get());
    m_bar.addSuboption(m_barMode.get());
    m_bar.setLayoutMargins({5, 0, 5, 0});

    for (IntOption* option : {&m_opacity, &m_barOpacity}) {
        option->setSuffix(tr(" %"));
        m_opacityModel.addItem(option);
    }
    for (ComboBoxOption* option : {m_styles.typeOption(), m_barType.get()})
        m_typeModel.addItem(option);
    for (ComboBoxOption* option : {m_styles.modeOption(), m_barMode.get()})
        m_modeModel.addItem(option);

    connect(&m_editor, &GradientOption::changed, this, &GradientTool::onGradienChangedManualy);
    connect(&m_styles, &GradientStylesOption::changed, this,
            &GradientTool::onGradienChangedManualy);
    connect(&m_opacity, &IntOption::endChange, this, &GradientTool::onGradienChangedManualy);
}

void GradientTool::createPopup()
{
    QList<QImage> pictures;
    for (const GradientConfig& gradient : builtInGradients())
        pictures.append(makePreview(gradient));
    m_popup = std::make_unique<PopupImages>(4, pictures);
    connect(m_popup.get(), &PopupImages::chosen, this, &GradientTool::onPredefinedGradientSelected);

    m_popupButton = new QToolButton;
    m_popupButton->setIconSize({24, 24});
    m_popupButton->setAccessibleName(tr("Choose Gradient"));
    m_popupButton->setToolTip(tr("Choose Gradient"));
    connect(m_popupButton, &QToolButton::pressed, this, &GradientTool::showPredefinedPopup);
}

QString GradientTool::toolName() const
{
    return tr("Gradient Tool");
}

QPixmap GradientTool::toolIcon() const
{
    return HVStyleValues::pixmap("gradient_tool_icon");
}

WidgetList GradientTool::toolWidgets()
{
    return {
        {ToolWidgetFlags::SettingsBarBack, m_popupButton},
        {ToolWidgetFlags::ToolWidgetPage, m_options.widget()},
        {ToolWidgetFlags::SettingsBarBack, m_bar.widget()},
    };
}

void GradientTool::setup(ToolHandler* handler)
{
    handler->registerTool(UUID, this, true);
    handler->registerEventEndPoint(UUID, this);
    handler->wantVisualize(UUID, this);
    handler->wantVisualizeOnTop(UUID, this);
    handler->wantDraw(UUID, this);
    handler->registerOption(&m_options);
    handler->registerCursor(UUID, &m_cursor);
    handler->registerVisibleSizeVisualiser(UUID, this);
    handler->registerViewportListener(this);
}

void GradientTool::onActivate()
{
    // Another document has its own gradient.
    onGradienChangedManualy();
}

// The choice of the gradient

GradientTool::GradientConfig GradientTool::config() const
{
    return {m_editor.points(), m_styles.type, m_styles.spread};
}

void GradientTool::showPredefinedPopup()
{
    m_popup->showBelow(m_popupButton);
}

void GradientTool::onPredefinedGradientSelected(int index)
{
    const GradientConfig chosen = builtInGradients().value(index);
    if (chosen.stops.isEmpty()) return;
    {
        const QSignalBlocker editorBlocker(m_editor);
        const QSignalBlocker stylesBlocker(m_styles);
        m_editor.setPoints(chosen.stops);
        m_styles.type = chosen.type;
        m_styles.spread = chosen.mode;
        m_styles.updateView();
    }
    onGradienChangedManualy();
}

void GradientTool::onGradienChangedManualy()
{
    if (m_popupButton) m_popupButton->setIcon(QPixmap::fromImage(makePreview(config())));
}

QImage GradientTool::makePreview(const GradientConfig& config) const
{
    constexpr int MIDDLE = THUMBNAIL_SIDE / 2;
    const QImage ground = HVStyleValues::image("background");
    QImage image(THUMBNAIL_SIDE, THUMBNAIL_SIDE, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::white);
    QPainter(&image).drawImage(image.rect(), ground);

    // Half a picture shows how the gradient goes on behind its end.
    const int start = config.type == QGradient::RadialGradient ? MIDDLE : 0;
    const int end = config.mode == QGradient::PadSpread ? THUMBNAIL_SIDE
                                                        : THUMBNAIL_SIDE / 4 + THUMBNAIL_SIDE / 2;
    paint(&image, QPoint(0, 0), brushFor(config, QLineF(start, MIDDLE, end, MIDDLE)),
          m_opacityModel.value() / 100.0);
    return image;
}

// The drag

void GradientTool::beginStroke(const PaintMouseEvent& event)
{
    m_line = QLineF(event.pos(), event.pos());
}

void GradientTool::continueStroke(const PaintMouseEvent& event)
{
    m_line.setP2(event.pos());
    preview();
    showLine();
}

QRect GradientTool::finishStroke()
{
    const QRect drawn = draw();
    m_overlay.clear();
    return drawn;
}

/// Covers the layer; returns where.
QRect GradientTool::draw()
{
    QImage image = canvas()->topTarget();
    if (m_line.isNull() || image.isNull()) return {};
    paint(&image, QPoint(0, 0), brushFor(config(), m_line), m_opacityModel.value() / 100.0);
    canvas()->commit(image, image.rect());
    canvas()->updateChain();
    return image.rect();
}

/// The part of a picture with `scale` pixels to one of the document's that the canvas shows.
QRect GradientTool::visiblePart(const QRect& all, double scale) const
{
    const double factor = scale / m_scale;
    const QRectF visible(QPointF(m_visibleArea.topLeft()) * factor,
                         QSizeF(m_visibleArea.size()) * factor);
    const QRect part = visible.toAlignedRect() & all;
    return part.isEmpty() ? all : part;
}

void GradientTool::preview()
{
    // A picture that is shown smaller needs no more pixels than it has on the screen.
    const bool isReduced = m_scale < 1.0 && m_visibleSize;
    PaintChain* canvas = isReduced ? m_visibleSize : visualisation();
    const double scale = isReduced ? m_scale : 1.0;
    const QRect part = visiblePart(canvas->documentRect(), scale);
    QImage image = canvas->topTarget().copy(part);
    if (image.isNull()) return;
    paint(&image, part.topLeft(), brushFor(config(), scaled(m_line, scale)),
          m_opacityModel.value() / 100.0);
    showPreview(canvas, image, part);
    canvas->updateChain();
}

void GradientTool::showLine()
{
    auto* item = new TransformItem(m_line);
    item->setPen(QPen(Qt::red, 0, Qt::SolidLine, Qt::SquareCap, Qt::BevelJoin));
    VectorLayer scene;
    scene.addGenericItem(item);
    m_overlay.show(scene.serealize(0), item->boundingRect().toAlignedRect());
}
