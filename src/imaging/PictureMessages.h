#pragma once

#include "hv_utils/hvu_messages.h"
#include "imaging/PictureFile.h"

#include <algorithm>
#include <cstring>
#include <sys/mman.h>

namespace imaging {

/// What the program asks the process of its picture files (src/pictures), and what follows. Pixels
/// and files come behind their messages, through a DataWindow.
enum class PictureJob : quint8 {
    Prepare, ///< nothing; there is no answer
    Open,    ///< path and format; answered by the file's Info, without images when there are none
    Size,    ///< an image; answered by the bytes that it takes
    Traits,  ///< an image; answered by its LayerTraits
    Load,    ///< an image; answered by its PicturePlace and its pixels
    Close,   ///< nothing; answered by true
    Encode   ///< size, pixels, format, suffix, resolution, quality; answered by true and the file
};

/// What comes before all that the process says.
enum class PictureNews : quint8 {
    Progress, ///< in percent; the answer is still to come
    Answer    ///< with the size of the data behind it
};

/// Where an image lies in the whole picture.
struct PicturePlace
{
    QSize size{0, 0};
    QPoint offset;

    friend QDataStream& operator<<(QDataStream& stream, const PicturePlace& place)
    {
        return stream << place.size << place.offset;
    }
    friend QDataStream& operator>>(QDataStream& stream, PicturePlace& place)
    {
        return stream >> place.size >> place.offset;
    }
};

inline QDataStream& operator<<(QDataStream& stream, const Info& info)
{
    return stream << info.width << info.height << info.xdpi << info.ydpi << info.images;
}
inline QDataStream& operator>>(QDataStream& stream, Info& info)
{
    return stream >> info.width >> info.height >> info.xdpi >> info.ydpi >> info.images;
}
inline QDataStream& operator<<(QDataStream& stream, const LayerTraits& traits)
{
    return stream << traits.name << traits.opacity << traits.visible << qint32(traits.mode);
}
inline QDataStream& operator>>(QDataStream& stream, LayerTraits& traits)
{
    qint32 mode = 0;
    stream >> traits.name >> traits.opacity >> traits.visible >> mode;
    // Qt crashes on others.
    if (mode >= QPainter::CompositionMode_SourceOver && mode <= QPainter::CompositionMode_Exclusion)
        traits.mode = QPainter::CompositionMode(mode);
    return stream;
}

/// For what is too large for messages: it passes through memory that both sides see, where one half
/// is filled while the other is read. A picture that lay there as a whole would take five times as
/// long: the system hands out such memory in small pages, and once to each side.
class DataWindow
{
public:
    DataWindow(int socket, int memory)
        : m_socket(socket)
        , m_half(std::min(LARGEST_HALF, HVUtils::sharedBytes(memory) / 2))
        , m_memory(m_half > 0
                       ? mmap(nullptr, 2 * m_half, PROT_READ | PROT_WRITE, MAP_SHARED, memory, 0)
                       : MAP_FAILED)
    {
    }
    ~DataWindow()
    {
        if (m_memory != MAP_FAILED) munmap(m_memory, 2 * m_half);
    }
    DataWindow(const DataWindow&) = delete;
    DataWindow& operator=(const DataWindow&) = delete;

    /// Both return false when the other side has ended.
    bool send(const void* data, qint64 size) const
    {
        if (m_memory == MAP_FAILED) return false;
        for (qint64 place = 0; place < size; place += m_half) {
            // A half is free again once the other side has called.
            if (place >= 2 * m_half && !isCalled()) return false;
            std::memcpy(half(place), static_cast<const char*>(data) + place,
                        std::min(m_half, size - place));
            if (!call()) return false;
        }
        for (qint64 place = 0; place < std::min(size, 2 * m_half); place += m_half)
            if (!isCalled()) return false;
        return true;
    }
    bool receive(void* data, qint64 size) const
    {
        if (m_memory == MAP_FAILED) return false;
        for (qint64 place = 0; place < size; place += m_half) {
            if (!isCalled()) return false;
            std::memcpy(static_cast<char*>(data) + place, half(place),
                        std::min(m_half, size - place));
            call();
        }
        return true;
    }

private:
    static constexpr qint64 LARGEST_HALF = 1 << 19;

    char* half(qint64 place) const
    {
        return static_cast<char*>(m_memory) + place / m_half % 2 * m_half;
    }
    bool call() const { return ::send(m_socket, "", 1, MSG_NOSIGNAL) == 1; }
    bool isCalled() const
    {
        char nothing;
        return recv(m_socket, &nothing, 1, 0) == 1;
    }

    int m_socket;
    qint64 m_half;
    void* m_memory;
};

} // namespace imaging
