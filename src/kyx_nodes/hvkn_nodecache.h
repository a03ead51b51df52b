#pragma once

#include "hv_utils/hvu_limits.h"

#include <QPoint>

#include <atomic>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <type_traits>

namespace HVKYXNodes {

/// Remembers one sample for each pixel of an image. Many threads read and write at once, without
/// locks: a sample and the mark that it is there are one word.
template <class Sample>
class NodeCache
{
    static constexpr bool IS_BYTE = sizeof(Sample) == 1;
    using Word = std::conditional_t<IS_BYTE, std::uint16_t, std::uint32_t>;
    static constexpr Word MARK = Word(IS_BYTE ? 0xFF00 : 0xFF000000);

public:
    /// What an image of this size takes.
    static qint64 bytes(const QSize& size)
    {
        return qint64(size.width()) * size.height() * qint64(sizeof(Word));
    }

    /// Forgets everything. Without enough memory the cache stays disabled and remembers nothing.
    void init(int width, int height)
    {
        m_size = QSize(width, height);
        m_words.reset();
        if (m_size.isEmpty() || bytes(m_size) > HVUtils::largestImageMemory()) return;
        // Fresh pages come cleared, when they are first used.
        m_words.reset(static_cast<Word*>(std::calloc(std::size_t(bytes(m_size)), 1)));
    }
    bool isEnabled() const { return m_words != nullptr; }
    bool contains(const QPoint& point) const
    {
        return m_words && unsigned(point.x()) < unsigned(m_size.width()) &&
               unsigned(point.y()) < unsigned(m_size.height());
    }

    /// Remembers the sample of a pixel; ignores those outside the image.
    void cache(int x, int y, Sample value)
    {
        if (contains({x, y})) word(x, y).store(Word(value | MARK), std::memory_order_relaxed);
    }
    /// Whether the pixel's sample is known.
    bool find(const QPoint& point, Sample* value) const
    {
        if (!contains(point)) return false;
        const Word found = word(point.x(), point.y()).load(std::memory_order_relaxed);
        *value = Sample(found & Word(~MARK));
        return found != 0;
    }

private:
    struct Free
    {
        void operator()(Word* words) const { std::free(words); }
    };

    std::atomic_ref<Word> word(int x, int y) const
    {
        return std::atomic_ref<Word>(m_words[std::size_t(y) * m_size.width() + x]);
    }

    std::unique_ptr<Word[], Free> m_words;
    QSize m_size;
};

} // namespace HVKYXNodes
