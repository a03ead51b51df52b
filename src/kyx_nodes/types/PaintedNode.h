#pragma once

#include "kyx_nodes/hvkn_filternode.h"
#include "kyx_nodes/hvkn_wholepicture.h"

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
        return imageSize().isEmpty() ? 0 : m_picture.prepare(observer);
    }
    void forgetPixels() const override { m_picture.forget(); }

    unsigned int getSample3(const QPoint& point) const override { return m_picture.at(point); }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        m_picture.row(start, count, row);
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
    QImage painted(HVUtils::StatusObserver* observer) const
    {
        // Without an alpha, fill() would set it.
        QImage input(imageSize(), QImage::Format_ARGB32);
        QImage result(imageSize(), QImage::Format_ARGB32);
        if (input.isNull() || result.isNull() || !readPicture(m_in, &input, observer)) return {};
        result.fill(0u);
        return paint(input, result, observer) < 0 ? QImage() : result;
    }

    Input3D m_in{this, "in"};
    WholePicture m_picture{[this](HVUtils::StatusObserver* observer) { return painted(observer); }};
};

} // namespace HVKYXNodes
