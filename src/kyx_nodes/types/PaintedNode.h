#pragma once

#include "kyx_nodes/hvkn_filternode.h"
#include "kyx_nodes/hvkn_filterthread.h"

#include <QMutex>

#include <atomic>

namespace HVKYXNodes {

/// The pixels of a picture, row by row, for many threads at once.
class Pixels
{
public:
    explicit Pixels(QImage& image)
        : m_bits(reinterpret_cast<unsigned int*>(image.bits()))
        , m_size(image.size())
    {
    }

    int width() const { return m_size.width(); }
    int height() const { return m_size.height(); }
    unsigned int* row(int y) const { return m_bits + std::size_t(y) * m_size.width(); }
    bool contains(int x, int y) const { return QRect({}, m_size).contains(x, y); }

private:
    unsigned int* m_bits;
    QSize m_size;
};

/// A node that computes its whole picture before a run, or when a preview asks first.
class PaintedNode : public Base3DGeneratorNode
{
public:
    int onFilterStart(HVUtils::StatusObserver* observer) override
    {
        m_isPainted = false;
        return prepare(observer);
    }
    void forgetPixels() const override
    {
        m_isPainted = false;
        m_picture = QImage();
    }

    unsigned int getSample3(const QPoint& point) const override
    {
        unsigned int sample = 0;
        getRow3(point, 1, &sample);
        return sample;
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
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

protected:
    PaintedNode(const NodeType& type, int uid)
        : Base3DGeneratorNode(type, uid)
    {
        addTerminal("out", 0, Colour);
        addGroupBox();
    }

    /// Turns the input into the result, which has the same size and is black at first. All pixels
    /// have alpha 0. Returns -1 if the observer cancelled it.
    virtual int paint(QImage& input, QImage& result, HVUtils::StatusObserver* observer) const = 0;

private:
    int prepare(HVUtils::StatusObserver* observer) const
    {
        m_picture = QImage();
        const QSize size = imageSize();
        if (size.isEmpty()) return 0;
        // Without an alpha, fill() would set it.
        QImage input(size, QImage::Format_ARGB32);
        QImage result(size, QImage::Format_ARGB32);
        if (input.isNull() || result.isNull()) return -1;
        const auto readRow = [this, pixels = Pixels(input)](int y) {
            for (int x = 0; x < pixels.width(); x += ROW_LENGTH)
                m_in.row({x, y}, std::min(ROW_LENGTH, pixels.width() - x), pixels.row(y) + x);
        };
        if (forEachRow(size.height(), observer, readRow) < 0) return -1;
        result.fill(0u);
        if (paint(input, result, observer) < 0) return -1;
        m_picture = result;
        m_isPainted = true;
        return 0;
    }

    Input3D m_in{this, "in"};
    mutable QImage m_picture;
    mutable std::atomic<bool> m_isPainted = false;
    mutable QMutex m_mutex;
};

} // namespace HVKYXNodes
