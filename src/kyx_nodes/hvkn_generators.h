#pragma once

#include <QPoint>

namespace HVKYXNodes {

/// The most pixels that a row of samples has. Nodes keep rows on their stack, and a graph may be a
/// thousand nodes deep.
constexpr int ROW_LENGTH = 128;

/// Answers a grey value, 0 to 255, for any pixel of the image. Many threads ask at once.
class Base1DGenerator
{
public:
    using Sample = unsigned char;

    virtual ~Base1DGenerator() = default;
    virtual unsigned char getSample(const QPoint& point) const = 0;
    /// The samples of up to ROW_LENGTH pixels from `start` to the right: the same bytes as
    /// getSample() gives for each, which nodes without a faster way ask.
    virtual void getRow(const QPoint& start, int count, unsigned char* row) const;
};

/// Answers a colour, 0x00RRGGBB, for any pixel of the image. Many threads ask at once.
class Base3DGenerator
{
public:
    using Sample = unsigned int;

    virtual ~Base3DGenerator() = default;
    virtual unsigned int getSample3(const QPoint& point) const = 0;
    /// As Base1DGenerator::getRow().
    virtual void getRow3(const QPoint& start, int count, unsigned int* row) const;
};

/// One name for both kinds, for templates.
inline unsigned char sampleOf(const Base1DGenerator& generator, const QPoint& point)
{
    return generator.getSample(point);
}
inline unsigned int sampleOf(const Base3DGenerator& generator, const QPoint& point)
{
    return generator.getSample3(point);
}
inline void rowOf(const Base1DGenerator& generator, const QPoint& start, int count,
                  unsigned char* row)
{
    generator.getRow(start, count, row);
}
inline void rowOf(const Base3DGenerator& generator, const QPoint& start, int count,
                  unsigned int* row)
{
    generator.getRow3(start, count, row);
}

} // namespace HVKYXNodes
