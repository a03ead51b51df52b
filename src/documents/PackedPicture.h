#pragma once

#include <QByteArray>
#include <QImage>

#include <atomic>

/// How drawing files keep a picture: Base64 of a compressed PNG. The PNG itself holds its pixels
/// uncompressed, since packing them once is enough: whoever reads PNG files can read it, at several
/// times the speed.
namespace PackedPicture {

/// Throws std::bad_alloc when there is no memory for it.
QByteArray pack(const QImage& image);

/// Unpacks pictures as long as all of them together fit into memory: a small file can claim any
/// amount of pixels. Takes calls from several threads.
class Unpacker
{
public:
    Unpacker();

    /// Whether one more picture of that size fits, which then counts.
    bool hasRoom(const QSize& size);
    /// Null when it is damaged; throws std::bad_alloc when there is no memory for it. `size` is
    /// what the file says of the picture elsewhere.
    QImage image(const QByteArray& base64, const QSize& size);

private:
    std::atomic<qint64> m_budget;
};

} // namespace PackedPicture
