#include "documents/NormalLayer.h"

#include "hv_utils/AutoCrop.h"
#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_rounding.h"
#include "vector/VectorLayer.h"

#include <QColorSpace>
#include <QDebug>
#include <QGuiApplication>

#include <cstring>

static constexpr int PREVIEW_SIDE = 64;

/// Copies pixels 1:1; what lies outside the target is left out.
static void copyPixels(QImage* target, const QImage& source, const QPoint& place)
{
    const QRect area = source.rect().translated(place) & target->rect();
    if (area.isEmpty()) return;
    const QPoint corner = area.topLeft() - place;
    HVUtils::drawInBands(
        target, area, HVUtils::largeBand(area.width()), [&](QImage* band, int top) {
            for (int y = 0; y < band->height(); ++y)
                std::memcpy(band->scanLine(y),
                            source.constScanLine(corner.y() + top + y) + corner.x() * 4,
                            size_t(area.width()) * 4);
        });
}

/// As every layer keeps them. A colour space is not applied, and would make equal pixels another
/// picture.
static QImage pixelsOf(const QImage& image)
{
    QImage pixels = image.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    pixels.setColorSpace(QColorSpace());
    return pixels;
}

NormalLayer::NormalLayer(const QSize& size, const QString& name, QObject* parent)
    : QObject(parent)
    , m_size(size)
    , m_name(name)
{
    init();
}

NormalLayer::NormalLayer(const QImage& image, const QString& name, QObject* parent)
    : QObject(parent)
    , m_realRect(AutoCrop::calculateCropFromAlpha(image, 0))
    , m_size(image.size())
    , m_updatedRects{image.rect()}
    , m_name(name)
    , m_hasRasterData(true)
{
    m_realData = pixelsOf(m_realRect == image.rect() ? image : image.copy(m_realRect));
    init();
}

void NormalLayer::init()
{
    m_vectorLayer = new VectorLayer(this);
    m_vectorLayer->setSceneRect(rect());
    connect(m_vectorLayer, &VectorLayer::rectsUpdated, this, &NormalLayer::announceOverlay);
}

void NormalLayer::announceOverlay(const QList<QRectF>& rects)
{
    for (const QRectF& rect : rects) {
        emit updated(QImage(), HVUtils::toRect4(rect));
        emit vectorUpdate();
    }
}

bool NormalLayer::hasVector() const
{
    return m_vectorLayer && m_vectorLayer->hasShape();
}

bool NormalLayer::holdsPixels() const
{
    if (m_realData.isNull()) return false;
    return m_realData.size() != QSize(1, 1) || qAlpha(m_realData.pixel(0, 0)) > 0;
}

QImage NormalLayer::toImage() const
{
    return m_realRect == rect() ? m_realData : dataForRect(rect());
}

QImage NormalLayer::dataForRect(const QRect& rect) const
{
    if (!holdsPixels()) return HVUtils::transparentImage(rect.size());
    if (rect == m_realRect) return m_realData;
    QImage part = m_realRect.contains(rect)
                      ? QImage(rect.size(), QImage::Format_ARGB32_Premultiplied)
                      : HVUtils::transparentImage(rect.size());
    if (!part.isNull()) copyPixels(&part, m_realData, m_realRect.topLeft() - rect.topLeft());
    return part;
}

QImage NormalLayer::preview() const
{
    if (m_preview.isNull()) m_preview = drawPreview();
    return m_preview;
}

QImage NormalLayer::drawPreview() const
{
    const double density = qGuiApp ? qGuiApp->devicePixelRatio() : 1;
    const double scale = density * PREVIEW_SIDE / std::max({m_size.width(), m_size.height(), 1});
    const QSize size(std::max(1, HVUtils::roundHalfUp(m_size.width() * scale)),
                     std::max(1, HVUtils::roundHalfUp(m_size.height() * scale)));
    // Sampled at four times its size first: a smooth look without reading every pixel.
    QImage sampled = HVUtils::transparentImage(size * 4);
    QPainter painter(&sampled);
    painter.scale(scale * 4, scale * 4);
    if (holdsPixels()) painter.drawImage(m_realRect.topLeft(), m_realData);
    if (!m_mask.isNull()) {
        painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
        painter.drawImage(0, 0, m_mask);
    }
    painter.end();
    QImage preview = sampled.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
                         .convertToFormat(QImage::Format_ARGB32_Premultiplied);
    preview.setDevicePixelRatio(density);
    return preview;
}

void NormalLayer::addRect(const QRect& rect)
{
    if (!rect.isValid()) return;
    for (const QRect& known : std::as_const(m_updatedRects))
        if (known.contains(rect)) return;
    m_updatedRects.removeIf([&](const QRect& known) { return rect.contains(known); });
    m_updatedRects.append(rect);
}

void NormalLayer::cleanRects()
{
    if (m_updatedRects.isEmpty()) return;
    m_updatedRects.clear();
    emit pathCleaned();
}

void NormalLayer::notifyChange(const QRect& rect, const QImage& pixels)
{
    m_preview = QImage();
    announce(rect, pixels);
}

void NormalLayer::announce(const QRect& rect, const QImage& pixels)
{
    addRect(rect);
    emit updated(pixels, rect);
    emit updated();
}

void NormalLayer::setName(const QString& name)
{
    if (m_locked || name == m_name) return;
    m_name = name;
    emit nameChanged(name);
    emit updated();
}

void NormalLayer::setOpacity(qreal opacity)
{
    if (m_locked || opacity == m_opacity || !(opacity >= 0.0 && opacity <= 1.0)) return;
    m_opacity = opacity;
    announce(m_realRect, m_realData);
    emit opacityChanged(toPercent(opacity));
}

void NormalLayer::setVisible(bool visible)
{
    if (m_locked || visible == m_visible) return;
    m_visible = visible;
    announce(m_realRect, m_realData);
    emit visibilityChanged(visible);
}

void NormalLayer::setLocked(bool locked)
{
    m_locked = locked;
    emit lockChange(locked);
}

void NormalLayer::setCompositionMode(QPainter::CompositionMode mode)
{
    if (m_locked) return;
    m_compositionMode = mode;
    addRect(m_realRect);
}

void NormalLayer::setVisibleVector(bool visible)
{
    if (m_locked) return;
    m_visibleVector = visible;
    emit updated(QImage(), rect());
    emit visibilityChanged(visible);
}

void NormalLayer::setMask(const QImage& mask)
{
    if (m_locked || mask.isNull()) return;
    m_mask = mask;
    m_preview = QImage();
    emit maskChanged(mask);
    emit updated();
}

void NormalLayer::update(const QImage& image, const QRect& rect)
{
    if (m_locked) return;
    if (!rect.isValid()) {
        qDebug() << "AbstractLayer. Updating failed!"
                 << "Img is Null:" << image.isNull() << "Rect is Empty:" << true;
        return;
    }
    // The text owns a text layer's pixels.
    if (m_textLayer) return;
    m_hasRasterData = true;
    replacePixels(image, rect);
    notifyChange(rect, image.size() == rect.size() && m_mask.isNull() ? image : QImage());
}

void NormalLayer::replacePixels(const QImage& image, const QRect& rect)
{
    const QImage pixels = pixelsOf(image.isNull() || image.size() == rect.size()
                                       ? image
                                       : image.scaled(rect.size(), Qt::IgnoreAspectRatio));
    const bool all = rect.contains(m_realRect) || !holdsPixels();
    if (all && !pixels.isNull()) {
        m_realRect = rect;
        m_realData = pixels;
    } else {
        growTo(rect);
        if (!pixels.isNull() && ownPixels())
            copyPixels(&m_realData, pixels, rect.topLeft() - m_realRect.topLeft());
    }
    if (m_mask.isNull()) return;
    QPainter painter(&m_realData);
    painter.setClipRect(rect.translated(-m_realRect.topLeft()));
    painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    painter.drawImage(-m_realRect.topLeft(), m_mask);
}

bool NormalLayer::ownPixels()
{
    if (m_realData.isNull() || m_realData.isDetached()) return true;
    QImage own = m_realData.copy();
    if (own.isNull()) return false;
    m_realData = std::move(own);
    return true;
}

void NormalLayer::growTo(const QRect& rect)
{
    if (holdsPixels() && m_realRect.contains(rect)) return;
    const QRect grownRect = holdsPixels() ? m_realRect | rect : rect;
    QImage grown = HVUtils::transparentImage(grownRect.size());
    if (grown.isNull()) {
        qWarning() << "No memory for a layer of" << grownRect.size();
        return;
    }
    if (holdsPixels()) copyPixels(&grown, m_realData, m_realRect.topLeft() - grownRect.topLeft());
    m_realData = grown;
    m_realRect = grownRect;
}

void NormalLayer::cropTo(const QRect& rect)
{
    if (rect == m_realRect) return;
    // Copying an empty rectangle would copy everything.
    const bool any = rect.isValid() && !m_realData.isNull();
    m_realData = any ? dataForRect(rect) : QImage();
    m_realRect = any ? rect : QRect();
}

void NormalLayer::shrinkToRect(const QRect& rect)
{
    if (m_locked) return;
    const QRect before = m_realRect;
    cropTo(rect);
    notifyChange(before);
}

void NormalLayer::clear()
{
    if (m_locked || m_realData.isNull()) return;
    const QRect before = m_realRect;
    m_realData = QImage();
    m_realRect = QRect();
    m_underText = QImage();
    m_text = Text();
    notifyChange(before);
    emit cleared();
}

void NormalLayer::resize(const QSize& size)
{
    if (m_locked) return;
    if (m_realRect.right() > size.width() || m_realRect.bottom() > size.height()) {
        QRect kept = m_realRect;
        kept.setRight(std::min(kept.right(), size.width()));
        kept.setBottom(std::min(kept.bottom(), size.height()));
        cropTo(kept);
        m_rectWithoutText &= m_realRect;
    }
    m_size = size;
    m_vectorLayer->setSceneRect(rect());
    m_preview = QImage();
    emit sizeChanged(size);
}

void NormalLayer::setText(const Text& text)
{
    if (m_locked) return;
    removeText();
    m_text = text;
    if (text.text().isEmpty()) return;

    m_textLayer = true;
    m_underTextRect = text.rect();
    m_underText = dataForRect(m_underTextRect);
    m_rectWithoutText = m_realRect;
    m_rasterWithoutText = m_hasRasterData;
    m_hasRasterData = false;
    growTo(m_underTextRect);
    QPainter painter(&m_realData);
    painter.drawImage(m_underTextRect.topLeft() - m_realRect.topLeft(), text.toImage());
    painter.end();
    notifyChange(m_underTextRect);
}

void NormalLayer::removeText()
{
    if (m_underText.isNull()) return;
    copyPixels(&m_realData, m_underText, m_underTextRect.topLeft() - m_realRect.topLeft());
    cropTo(m_rectWithoutText);
    m_underText = QImage();
    m_text = Text();
    m_hasRasterData = m_rasterWithoutText;
    notifyChange(m_underTextRect);
}

std::pair<QImage, QRect> NormalLayer::pixelsWithoutText() const
{
    if (m_underText.isNull()) return {m_realData, m_realRect};
    if (!m_rectWithoutText.isValid()) return {};
    QImage pixels = m_realData.copy(m_rectWithoutText.translated(-m_realRect.topLeft()));
    copyPixels(&pixels, m_underText, m_underTextRect.topLeft() - m_rectWithoutText.topLeft());
    return {pixels, m_rectWithoutText};
}

void NormalLayer::rasterize()
{
    if (!m_textLayer || m_locked) return;
    m_textLayer = false;
    // The text already lies over the pixels beneath it: they only change hands.
    if (!m_underText.isNull()) m_hasRasterData = true;
    m_underText = QImage();
    m_text = Text();
    emit updated();
}
