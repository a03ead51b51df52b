#include "kyx_nodes/hvkn_transnodes.h"

#include "hv_utils/hvu_status.h"
#include "kyx_nodes/hvkn_blendmodes.h"
#include "kyx_nodes/hvkn_filterthread.h"
#include "kyx_nodes/hvkn_nodegraph.h"

#include <QDebug>
#include <QMutex>

namespace HVKYXNodes {

const NodeType NodeOriginalImage::m_descriptor(1, "orgimage",
                                               "015c44e2-0c3a-46fa-9e92-c472d43bc65b",
                                               "Original Image", make<NodeOriginalImage>);
const NodeType NodeFilteredImage::m_descriptor(2, "filtimage",
                                               "01be3c9a-497b-4146-9198-810f0e4e0d0e",
                                               "Filtered Image", make<NodeFilteredImage>);

NodeOriginalImage::NodeOriginalImage(int uid)
    : Base1D3DGeneratorNode(m_descriptor, uid)
    , m_outerRgb(this, nullptr)
    , m_outerAlpha(this, nullptr)
{
    addOutput("rgb", Colour);
    addOutput("alpha", Grey);
    setHelp("The node represents the original image or the output of the previous filter or effect "
            "(if any).");
}

void NodeOriginalImage::setImage(const QImage& image)
{
    m_image = image;
    m_hasAlpha = image.hasAlphaChannel();
}

int NodeOriginalImage::onFilterStart(HVUtils::StatusObserver*)
{
    if (!m_image.isNull() || m_outerRgb) return 0;
    qWarning("NodeOriginalImage error: neither original image was set nor external connection was "
             "provided, therefore the filtered image cannot be produced");
    return -1;
}

/// The pixels from `start` on; null unless all of them lie inside the image.
const QRgb* NodeOriginalImage::pixels(const QPoint& start, int count) const
{
    const bool isInside = start.x() >= 0 && start.x() <= m_image.width() - count &&
                          start.y() >= 0 && start.y() < m_image.height();
    if (!isInside) return nullptr;
    return reinterpret_cast<const QRgb*>(m_image.constScanLine(start.y())) + start.x();
}

unsigned int NodeOriginalImage::getSample3(const QPoint& point) const
{
    if (m_outerRgb) return m_outerRgb.at(point);
    const QRgb* pixel = pixels(point, 1);
    return pixel ? *pixel & 0xFFFFFF : 0x808080;
}

void NodeOriginalImage::getRow3(const QPoint& start, int count, unsigned int* row) const
{
    if (m_outerRgb) return m_outerRgb.row(start, count, row);
    const QRgb* source = pixels(start, count);
    if (!source) return Base3DGenerator::getRow3(start, count, row);
    for (int i = 0; i < count; ++i) row[i] = source[i] & 0xFFFFFF;
}

unsigned char NodeOriginalImage::getSample(const QPoint& point) const
{
    if (m_outerAlpha) return m_outerAlpha.at(point);
    const QRgb* pixel = m_hasAlpha ? pixels(point, 1) : nullptr;
    return static_cast<unsigned char>(pixel ? qAlpha(*pixel) : 255);
}

void NodeOriginalImage::getRow(const QPoint& start, int count, unsigned char* row) const
{
    if (m_outerAlpha) return m_outerAlpha.row(start, count, row);
    const QRgb* source = m_hasAlpha ? pixels(start, count) : nullptr;
    if (!source) return Base1DGenerator::getRow(start, count, row);
    for (int i = 0; i < count; ++i) row[i] = static_cast<unsigned char>(qAlpha(source[i]));
}

NodeFilteredImage::NodeFilteredImage(int uid)
    : Base1D3DGeneratorNode(m_descriptor, uid)
    , m_rgb(this, "rgb", 0)
    , m_alpha(this, "alpha", 0)
    , m_sourceRgb(this, nullptr)
    , m_sourceAlpha(this, nullptr)
{
    setHelp("The node represents the resulting image or the input of the next filter or effect (if "
            "any).");
}

const Base1DGenerator* NodeFilteredImage::alphaGenerator() const
{
    return shownAlpha().generator();
}

void NodeFilteredImage::bind(NodeOriginalImage* source)
{
    m_sourceRgb.setGenerator(source);
    m_sourceAlpha.setGenerator(source);
    const KYXNodeGraph::Settings& settings = filterGraph()->settings();
    m_isDisabled = settings.disable != 0;
    m_opacity = std::clamp(settings.opacity, 0, 100);
    m_blendMode = settings.blendMode;
}

int NodeFilteredImage::onFilterStart(HVUtils::StatusObserver*)
{
    if (m_rgb.terminal()->numPeers() > 0) return 0;
    qWarning("NodeFilteredImage error: the input RGB terminal is not connected, therefore the "
             "filtered image cannot be produced");
    return -1;
}

int NodeFilteredImage::filter(HVUtils::StatusObserver* observer, int threads, bool byPoints)
{
    const QRect rect = filterGraph()->filterRect();
    // A picture that somebody still shows is left alone.
    if (m_result.size() != rect.size() || !m_result.isDetached())
        m_result = QImage(rect.size(), QImage::Format_ARGB32);
    if (m_result.isNull()) {
        qWarning() << "NodeFilteredImage error: failed to allocate destination image of resolution"
                   << rect.width() << "x" << rect.height();
        return -1;
    }
    if (!shownRgb()) {
        const HVNodes::Node* feeder = m_rgb.terminal()->connectedToHost(0);
        qWarning() << "NodeFilteredImage error:" << (feeder ? feeder->displayName() : QString())
                   << "failed to provide generation interface";
        return -1;
    }

    if (observer) observer->operationStarted(1.0);
    QMutex mutex;
    float progress = 0;
    const auto work = [&, bits = m_result.bits(), stride = m_result.bytesPerLine()](int y) {
        computeRow(y, reinterpret_cast<QRgb*>(bits + y * stride), byPoints);
        if (!observer) return;
        const QMutexLocker lock(&mutex);
        progress += 1.0f / float(rect.height());
        observer->completePercentChanged(progress, progress);
    };
    forEachRow(rect.height(), observer, work, threads);
    if (observer) observer->completed();
    return 0;
}

void NodeFilteredImage::computeRow(int y, QRgb* row, bool byPoints) const
{
    const QRect rect = filterGraph()->filterRect();
    for (int x = 0; x < rect.width(); x += ROW_LENGTH) {
        const QPoint start(rect.left() + x, rect.top() + y);
        const int count = std::min(ROW_LENGTH, rect.width() - x);
        QRgb* part = row + x;
        unsigned char alpha[ROW_LENGTH];
        if (byPoints) {
            for (int i = 0; i < count; ++i) part[i] = shownRgb().at({start.x() + i, start.y()});
            for (int i = 0; i < count; ++i) alpha[i] = shownAlpha().at({start.x() + i, start.y()});
        } else {
            shownRgb().row(start, count, part);
            shownAlpha().row(start, count, alpha);
        }
        for (int i = 0; i < count; ++i) {
            Q_ASSERT(qAlpha(part[i]) == 0);
            part[i] |= (shownAlpha() ? alpha[i] : 255u) << 24;
            if (filterGraph()->maskAt({start.x() + i, start.y()}) == 0) part[i] = 0x808080;
        }
    }
}

unsigned int NodeFilteredImage::mixed(unsigned int original, unsigned int result) const
{
    const auto mix = [this](int originalChannel, int resultChannel) {
        const int value = Blending::channelOf(m_blendMode, originalChannel, resultChannel);
        return (originalChannel * (100 - m_opacity) + value * m_opacity + 50) / 100;
    };
    return mapChannels(mix, original, result);
}

unsigned int NodeFilteredImage::getSample3(const QPoint& point) const
{
    if (!m_sourceRgb) return 0x808080;
    if (showsResultAlone()) return shownRgb().at(point);
    return mixed(m_sourceRgb.at(point), shownRgb().at(point));
}

void NodeFilteredImage::getRow3(const QPoint& start, int count, unsigned int* row) const
{
    if (!m_sourceRgb) return Base3DGenerator::getRow3(start, count, row);
    if (showsResultAlone()) return shownRgb().row(start, count, row);
    const auto mix = [this](unsigned int original, unsigned int result) {
        return mixed(original, result);
    };
    mapRow(start, count, row, mix, m_sourceRgb, shownRgb());
}

unsigned char NodeFilteredImage::getSample(const QPoint& point) const
{
    const int alpha = shownAlpha().at(point);
    if (m_opacity >= 100) return static_cast<unsigned char>(alpha);
    const int original = m_sourceAlpha.at(point);
    return static_cast<unsigned char>((alpha * m_opacity + original * (100 - m_opacity) + 50) /
                                      100);
}

} // namespace HVKYXNodes
