#pragma once

#include "kyx_nodes/hvkn_filterthread.h"
#include "kyx_nodes/hvkn_input.h"

#include <QImage>
#include <QMutex>

#include <atomic>
#include <functional>

namespace HVKYXNodes {

/// Reads all that an input gives into a picture of the image's size, on all cores. False when the
/// observer cancelled it.
inline bool readPicture(const Input3D& input, QImage* picture, HVUtils::StatusObserver* observer)
{
    const int width = picture->width();
    const auto readRow = [&, bits = picture->bits(), stride = picture->bytesPerLine()](int y) {
        auto* row = reinterpret_cast<unsigned int*>(bits + y * stride);
        for (int x = 0; x < width; x += ROW_LENGTH)
            input.row({x, y}, std::min(ROW_LENGTH, width - x), row + x);
    };
    return forEachRow(picture->height(), observer, readRow) == 0;
}

/// The colours of a node that computes its whole picture before a run, or when a preview asks
/// first. They are mid-grey where there is no picture.
class WholePicture
{
public:
    /// Gives the picture, all of whose pixels have alpha 0. Null when it failed or was cancelled.
    using Paint = std::function<QImage(HVUtils::StatusObserver*)>;

    explicit WholePicture(Paint paint)
        : m_paint(std::move(paint))
    {
    }

    /// As KYXNode::onFilterStart().
    int prepare(HVUtils::StatusObserver* observer) const
    {
        m_picture = QImage(); // the next one may take its memory
        m_picture = m_paint(observer);
        m_isPainted = true;
        return m_picture.isNull() ? -1 : 0;
    }
    /// As KYXNode::forgetPixels().
    void forget() const
    {
        m_isPainted = false;
        m_picture = QImage();
    }
    void row(const QPoint& start, int count, unsigned int* row) const
    {
        if (!m_isPainted) {
            const QMutexLocker lock(&m_mutex);
            if (!m_isPainted) prepare(nullptr);
        }
        const bool isInside = m_picture.valid(start) && start.x() + count <= m_picture.width();
        if (!isInside) return std::fill_n(row, count, 0x808080u), void();
        const auto* pixels =
            reinterpret_cast<const unsigned int*>(m_picture.constScanLine(start.y()));
        std::copy_n(pixels + start.x(), count, row);
    }
    unsigned int at(const QPoint& point) const
    {
        unsigned int sample = 0;
        row(point, 1, &sample);
        return sample;
    }

private:
    Paint m_paint;
    mutable QImage m_picture;
    mutable std::atomic<bool> m_isPainted = false;
    mutable QMutex m_mutex;
};

} // namespace HVKYXNodes
