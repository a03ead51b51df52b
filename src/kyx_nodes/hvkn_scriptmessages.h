#pragma once

#include "hv_utils/hvu_messages.h"

#include <QMap>
#include <QSize>

#include <atomic>
#include <sys/mman.h>

/// What the program and the process of its scripts (src/scripts) share: messages over a socket, and
/// memory for pictures.
namespace HVKYXNodes {

using HVUtils::receiveMessage;
using HVUtils::sendMessage;

// What a script may say and declare. Both sides count: a script may have got hold of its process.
constexpr int MOST_SCRIPT_TEXTS = 1000;
constexpr int MOST_SCRIPT_PARAMETERS = 200;
constexpr int MOST_LIST_ITEMS = 200;
/// In bytes.
constexpr int LONGEST_SCRIPT = 100'000;

/// The value of a parameter by the kinds that scripts ask for; 0 for the others.
struct ScriptValue
{
    int number = 0;
    float real = 0;
    int choice = 0;
    unsigned int color = 0;

    friend QDataStream& operator<<(QDataStream& stream, const ScriptValue& value)
    {
        return stream << value.number << value.real << value.choice << value.color;
    }
    friend QDataStream& operator>>(QDataStream& stream, ScriptValue& value)
    {
        return stream >> value.number >> value.real >> value.choice >> value.color;
    }
};

/// What a script has to do: to compute a picture or, without a size, to declare its parameters.
struct ScriptJob
{
    QByteArray code;
    QSize size{0, 0};
    qint64 memory = 0; ///< by how much its process may grow
    QMap<QByteArray, ScriptValue> values;

    friend QDataStream& operator<<(QDataStream& stream, const ScriptJob& job)
    {
        return stream << job.code << job.size << job.memory << job.values;
    }
    friend QDataStream& operator>>(QDataStream& stream, ScriptJob& job)
    {
        return stream >> job.code >> job.size >> job.memory >> job.values;
    }
};

/// What a script's process says while it works, and what follows.
enum class ScriptNews : quint8 {
    Error, ///< the text and the line
    Compiled,
    Parameter,        ///< the kind, the name, the title and what the kind needs
    UnknownParameter, ///< the name
    Debug,            ///< the text
    End               ///< whether the job is done
};

/// The kinds of parameters that scripts declare, and what follows each.
enum class ScriptParameter : quint8 {
    GroupBox,
    Int,      ///< value, least and most
    Float,    ///< the same
    CheckBox, ///< 0 or 1
    List,     ///< the items
    Color     ///< 0xRRGGBB
};

/// A picture and what a script makes of it, in memory that both processes see.
class ScriptPictures
{
public:
    /// What pictures of this size take.
    static qint64 bytes(const QSize& size)
    {
        return HEAD + 2 * qint64(sizeof(unsigned int)) * size.width() * size.height();
    }

    ScriptPictures(int file, const QSize& size)
        : m_size(size)
        , m_memory(HVUtils::sharedBytes(file) < bytes(size)
                       ? MAP_FAILED
                       : mmap(nullptr, bytes(size), PROT_READ | PROT_WRITE,
                              MAP_SHARED | MAP_POPULATE, file, 0))
    {
    }
    ~ScriptPictures()
    {
        if (*this) munmap(m_memory, bytes(m_size));
    }
    ScriptPictures(const ScriptPictures&) = delete;
    ScriptPictures& operator=(const ScriptPictures&) = delete;

    /// False when there was no memory.
    explicit operator bool() const { return m_memory != MAP_FAILED; }
    const QSize& size() const { return m_size; }

    /// Set by the program when nobody waits for the script any longer.
    std::atomic<bool>& isCancelled() const { return state()->isCancelled; }
    std::atomic<int>& rowsDone() const { return state()->rowsDone; }
    unsigned int* source(int y) const
    {
        auto* pixels = reinterpret_cast<unsigned int*>(static_cast<char*>(m_memory) + HEAD);
        return pixels + qint64(y) * m_size.width();
    }
    unsigned int* result(int y) const { return source(m_size.height() + y); }

private:
    struct State
    {
        std::atomic<bool> isCancelled;
        std::atomic<int> rowsDone;
    };
    static constexpr qint64 HEAD = 64;

    State* state() const { return static_cast<State*>(m_memory); }

    QSize m_size;
    void* m_memory;
};

} // namespace HVKYXNodes
