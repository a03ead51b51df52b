#include "tools/paint/ShadingTool.h"

#include "hv_utils/AutoCrop.h"
#include "hv_utils/FloodFill.h"
#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_limits.h"
#include "style/HVStyleValues.h"
#include "tools/Command.h"
#include "tools/GlobalSettings.h"
#include "tools/PaintChain.h"
#include "tools/PaintMouseEvent.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"
#include "tools/ToolWidgetFlags.h"

#include <QAction>
#include <QPainter>
#include <QPainterPath>

namespace {

constexpr int FULL = 255;

/// Paints a row of premultiplied pixels as far as the mask says. Where it holds a part only, the
/// ground there gives way to the paint and what stands before it stays whole.
void paintRow(QRgb* row, const QRgb* paint, const QRgb* mask, int width, QRgb ground)
{
    for (int x = 0; x < width; ++x) {
        const int share = qAlpha(mask[x]);
        if (share == 0) continue;
        const int covering = qAlpha(paint[x]);
        if (share == FULL && covering == FULL) {
            row[x] = paint[x];
            continue;
        }
        const auto mixed = [&](int shift) {
            const auto channel = [shift](QRgb pixel) { return int(pixel >> shift & 0xff); };
            const int old = channel(row[x]);
            if (share == FULL) return channel(paint[x]) + (old * (FULL - covering) + 127) / FULL;
            const int gained = channel(paint[x]) - channel(ground) * covering / FULL;
            return std::clamp(old + gained * share / FULL, 0, FULL);
        };
        const int alpha = mixed(24);
        row[x] = qRgba(std::min(mixed(16), alpha), std::min(mixed(8), alpha),
                       std::min(mixed(0), alpha), alpha);
    }
}

} // namespace

ShadingTool::ShadingTool(QObject* parent)
    : CanvasTool(parent)
{
    createOptions();
    createActions();
}

void ShadingTool::createOptions()
{
    m_options.addSuboption(&m_sensitivity);
    m_options.addSuboption(&m_textures);
    m_bar.addSuboption(&m_barSensitivity);
    m_bar.addSuboption(&m_barOpacity);
    m_bar.setLayoutMargins({});

    for (IntOption* option : {&m_sensitivity, &m_barSensitivity}) {
        option->setSuffix(tr(" %"));
        m_sensitivityModel.addItem(option);
    }
    m_opacityModel.addItem(m_textures.opacityOption());
    m_opacityModel.addItem(&m_barOpacity);
}

void ShadingTool::createActions()
{
    m_actions.append({ToolActionFlags::ToolBoxButton,
                      createToolboxAction(toolName(), tr("Bucket"), ACTIVATE_SHORTCUT)});

    const auto addShortcut = [this](const QKeySequence& shortcut, void (ShadingTool::*slot)()) {
        auto* action = new QAction(this);
        action->setShortcut(shortcut);
        connectCommand(action, this, slot);
        m_actions.append({ToolActionFlags::ShortcutOnly, action});
    };
    addShortcut(FILL_BACK_SHORTCUT, &ShadingTool::fillWithBackground);
    addShortcut(FILL_FORE_SHORTCUT, &ShadingTool::fillWithForeground);
}

QString ShadingTool::toolName() const
{
    return tr("Paint Bucket");
}

QPixmap ShadingTool::toolIcon() const
{
    return HVStyleValues::pixmap("shading_icon");
}

WidgetList ShadingTool::toolWidgets()
{
    return {
        {ToolWidgetFlags::ToolWidgetPage, m_options.widget()},
        {ToolWidgetFlags::SettingsBarBack, m_bar.widget()},
    };
}

void ShadingTool::setup(ToolHandler* handler)
{
    handler->registerTool(UUID, this, true);
    handler->wantDraw(UUID, this);
    handler->registerEventEndPoint(UUID, this);
    handler->registerOption(&m_options);
    handler->registerPathReceiver(UUID, this);
    handler->registerCursor(UUID, &m_cursor);
}

void ShadingTool::onActivate()
{
    m_button = Qt::NoButton;
}

QColor ShadingTool::color(bool background) const
{
    return background ? globalSettings()->backgroundColor() : globalSettings()->foregroundColor();
}

// The area under a click

void ShadingTool::mousePressEvent(PaintMouseEvent& event)
{
    event.accept();
    if (m_button == Qt::NoButton) m_button = event.button();
}

void ShadingTool::mouseReleaseEvent(PaintMouseEvent& event)
{
    event.accept();
    // A drag that another tool began may end here.
    if (m_button == Qt::NoButton || event.button() != m_button) return;
    m_button = Qt::NoButton;
    m_useBackground = event.button() != Qt::LeftButton;
    if (m_canvas) fillArea(event.pos());
}

void ShadingTool::fillArea(const QPoint& seed)
{
    const QImage layer = m_canvas->topTarget();
    QColor fillColor = color(m_useBackground);
    fillColor.setAlphaF(float(m_textures.opacity()));
    const bool isTextured = m_textures.isShapesEnabled();
    if (!layer.rect().contains(seed) || (!isTextured && fillColor.alpha() == 0)) return;

    FloodFill fill(layer, m_sensitivity.value() * FULL / 100);
    fill.buildMask(seed, qRgb(FULL, FULL, FULL));
    fill.softenEdge();
    // No more than that, or the layer would grow to the size of the whole picture.
    const QRect area = AutoCrop::boxOfPixels(fill.mask(), 0);
    const QBrush brush = isTextured ? m_textures.brush() : QBrush(fillColor);
    m_canvas->commit(painted(layer, area, fill.mask(), seed, brush), area);
    m_canvas->updateChain();
}

QImage ShadingTool::painted(const QImage& layer, const QRect& area, const QImage& mask,
                            const QPoint& seed, const QBrush& brush)
{
    QImage result = layer.copy(area).convertToFormat(QImage::Format_ARGB32_Premultiplied);
    const QPoint start = seed - area.topLeft();
    const QRgb ground = reinterpret_cast<const QRgb*>(result.constScanLine(start.y()))[start.x()];
    constexpr int BAND_HEIGHT = 64;
    HVUtils::drawInBands(&result, result.rect(), BAND_HEIGHT, [&](QImage* band, int top) {
        QImage paint = HVUtils::transparentImage(band->size());
        // Textures begin at the picture's corner.
        const QPoint corner = area.topLeft() + QPoint(0, top);
        QPainter painter(&paint);
        painter.translate(-corner);
        painter.fillRect(paint.rect().translated(corner), brush);
        painter.end();
        for (int y = 0; y < band->height(); ++y)
            paintRow(reinterpret_cast<QRgb*>(band->scanLine(y)),
                     reinterpret_cast<const QRgb*>(paint.constScanLine(y)),
                     reinterpret_cast<const QRgb*>(mask.constScanLine(corner.y() + y)) + corner.x(),
                     band->width(), ground);
    });
    return result;
}

// Paths and whole layers

void ShadingTool::receviePath(const QPainterPath& path, PaintChain* canvas)
{
    if (!canvas) return;
    QColor fillColor = color(m_useBackground);
    fillColor.setAlphaF(float(m_textures.opacity()));
    fill(m_textures.isShapesEnabled() ? m_textures.brush() : fillColor, path, canvas);
}

void ShadingTool::fill(const QBrush& brush, const QPainterPath& path, PaintChain* canvas)
{
    QRect rect = path.boundingRect().toAlignedRect();
    if (!HVUtils::isUsableImageSize(rect.size())) rect &= canvas->documentRect();
    QImage piece = canvas->pixels(rect);
    if (rect.isEmpty() || piece.isNull()) return;
    QPainter painter(&piece);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.fillPath(path.translated(-rect.topLeft()), brush);
    painter.end();
    canvas->commit(piece, rect);
    canvas->updateChain();
}

void ShadingTool::fillWithForeground()
{
    fillLayer(false);
}

void ShadingTool::fillWithBackground()
{
    fillLayer(true);
}

void ShadingTool::fillLayer(bool background)
{
    const bool isActive = m_canvas;
    if (!isActive) {
        // For this moment the pointer should not change.
        m_cursor.setShape(QPixmap());
        activateInStack();
    }
    if (m_canvas) {
        QPainterPath all;
        all.addRect(m_canvas->documentRect());
        fill(m_textures.isShapesEnabled() ? m_textures.brush() : color(background), all, m_canvas);
    }
    if (!isActive) {
        deactivateInStack();
        m_cursor.setShape(HVStyleValues::pixmap("bucket_cursor"));
    }
}
