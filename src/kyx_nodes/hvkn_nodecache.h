#pragma once

#include "hv_utils/hvu_limits.h"

#include <QPoint>

#include <algorithm>
#include <atomic>
#include <cstddef>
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
    void cache(int x, int y, Sample value) { cacheRow({x, y}, 1, &value); }
    /// Whether the pixel's sample is known.
    bool find(const QPoint& point, Sample* value) const { return findRow(point, 1, value) == 1; }

    /// The same for pixels from a place in the image to the right.
    void cacheRow(const QPoint& start, int count, const Sample* samples)
    {
        if (!contains(start)) return;
        count = std::min(count, m_size.width() - start.x());
        Word* const row = wordsFrom(start);
        for (int i = 0; i < count; ++i)
            std::atomic_ref(row[i]).store(Word(samples[i] | MARK), std::memory_order_relaxed);
    }
    /// Returns how many samples are known before the first that is not.
    int findRow(const QPoint& start, int count, Sample* samples) const
    {
        if (!contains(start)) return 0;
        count = std::min(count, m_size.width() - start.x());
        Word* const row = wordsFrom(start);
        for (int i = 0; i < count; ++i) {
            const Word found = std::atomic_ref(row[i]).load(std::memory_order_relaxed);
            if (found == 0) return i;
            samples[i] = Sample(found & Word(~MARK));
        }
        return count;
    }

private:
    struct Free
    {
        void operator()(Word* words) const { std::free(words); }
    };

    Word* wordsFrom(const QPoint& point) const
    {
        return &m_words[std::size_t(point.y()) * m_size.width() + point.x()];
    }

    std::unique_ptr<Word[], Free> m_words;
    QSize m_size;
};

} // namespace HVKYXNodes
