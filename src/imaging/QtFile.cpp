#include "hv_utils/hvu_limits.h"
#include "imaging/PhotoTags.h"
#include "imaging/PictureFile.h"
#include "imaging/RowPlacer.h"
#include "imaging/WebpTags.h"

#include <QBuffer>
#include <QFile>
#include <QImageReader>
#include <QtEndian>

namespace imaging {

namespace {

class QtFile : public PictureFile
{
public:
    bool open(const QString& path, const QByteArray& format);

    BitmapPointer load(int image, const HVUtils::Progress& progress) override;

private:
    void restart();
    bool goTo(int image);
    bool chooseIcon();

    QFile m_file;
    /// What Qt reads in the place of a file that it doesn't understand.
    QBuffer m_copy;
    QImageReader m_reader;
    /// Qt's own name of the format.
    QByteArray m_qtFormat;
    /// The image that the next read gives.
    int m_next = 0;
    /// The one of an icon file's pictures that is read.
    int m_icon = 0;
    /// As isTurned() explains.
    int m_orientation = 1;
};

/// Dots an inch from a bitmap's header.
int bitmapDpi(const QByteArray& header, int offset)
{
    if (header.size() < offset + 4) return 0;
    return toDpi(qFromLittleEndian<qint32>(header.constData() + offset) * 0.0254);
}

/// True when the file ends before its pixels do: the reader would make up the rest.
bool isCutBitmap(QFile& file)
{
    constexpr int HEADER_SIZE = 34;
    const QByteArray header = file.peek(HEADER_SIZE);
    if (header.size() < HEADER_SIZE) return true;
    const auto number = [&](int offset) {
        return qint64(qFromLittleEndian<qint32>(header.constData() + offset));
    };
    constexpr int PIXELS = 10;
    constexpr int WIDTH = 18;
    constexpr int HEIGHT = 22;
    constexpr int COMPRESSION = 30;
    constexpr int BITFIELDS = 3;
    if (number(COMPRESSION) != 0 && number(COMPRESSION) != BITFIELDS) return false;
    const int bits = qFromLittleEndian<quint16>(header.constData() + 28);
    const qint64 line = (number(WIDTH) * bits + 31) / 32 * 4;
    return number(PIXELS) + line * qAbs(number(HEIGHT)) > file.size();
}

/// A copy of a bitmap whose header has one of the two lengths that Qt doesn't know, filled up with
/// zeros; empty for others.
QByteArray withKnownHeader(QFile& file)
{
    constexpr int FILE_SIZE = 2;
    constexpr int PIXELS = 10;
    constexpr int HEADER = 14;
    constexpr quint32 KNOWN_LENGTH = 108;
    const auto number = [](const QByteArray& data, int offset) {
        return qFromLittleEndian<quint32>(data.constData() + offset);
    };
    const quint32 length = number(file.peek(HEADER + 4), HEADER);
    if (length != 52 && length != 56) return {};
    QByteArray copy = file.peek(file.size());
    const quint32 growth = KNOWN_LENGTH - length;
    copy.insert(qsizetype(HEADER + length), QByteArray(growth, '\0'));
    qToLittleEndian(KNOWN_LENGTH, copy.data() + HEADER);
    for (const int offset : {FILE_SIZE, PIXELS})
        qToLittleEndian(number(copy, offset) + growth, copy.data() + offset);
    return copy;
}

/// Skips a row of data blocks with its closing zero; false when the file ends before.
bool skipBlocks(QFile& file)
{
    char length = 0;
    while (file.getChar(&length) && length != 0)
        if (file.skip(uchar(length)) != uchar(length)) return false;
    return length == 0 && !file.atEnd();
}

/// Skips the colours that follow a header whose flags announce them.
void skipColors(QFile& file, char flags)
{
    if (flags & 0x80) file.skip(3 * (2 << (flags & 7)));
}

bool isCutAnimation(QFile& file)
{
    constexpr char EXTENSION = 0x21;
    constexpr char FRAME = 0x2c;
    constexpr int FLAGS = 10;
    const QByteArray header = file.read(13);
    if (header.size() < 13) return true;
    skipColors(file, header[FLAGS]);
    char mark = 0;
    while (file.getChar(&mark) && (mark == EXTENSION || mark == FRAME)) {
        const QByteArray head = file.read(mark == FRAME ? 9 : 1);
        if (mark == FRAME && head.size() == 9) {
            skipColors(file, head[8]);
            file.skip(1);
        }
        if (!skipBlocks(file)) return true;
    }
    return false;
}

bool QtFile::open(const QString& path, const QByteArray& format)
{
    HVUtils::limitImageReaders();
    m_file.setFileName(path);
    if (!m_file.open(QIODevice::ReadOnly)) return false;
    m_info.format = format;
    const bool packed = m_file.peek(2) == "\x1f\x8b";
    m_qtFormat = format == "svg" && packed ? "svgz" : format;
    if (format == "bmp") {
        constexpr int X_DENSITY = 38;
        constexpr int Y_DENSITY = 42;
        const QByteArray header = m_file.peek(Y_DENSITY + 4);
        m_info.xdpi = bitmapDpi(header, X_DENSITY);
        m_info.ydpi = bitmapDpi(header, Y_DENSITY);
    }
    const PhotoTags tags = format == "webp" ? readPhotoTags(webpTags(m_file)) : PhotoTags();
    m_orientation = tags.orientation;
    if ((format == "bmp" && isCutBitmap(m_file)) || (format == "gif" && isCutAnimation(m_file)))
        return false;
    if (format == "bmp") m_copy.setData(withKnownHeader(m_file));
    // Some versions of Qt refuse shorter ones, which pictures of a single colour make.
    constexpr int SHORTEST_WEBP = 40;
    if (format == "webp" && m_file.size() < SHORTEST_WEBP)
        m_copy.setData(m_file.peek(SHORTEST_WEBP).leftJustified(SHORTEST_WEBP, '\0'));
    if (m_copy.size() > 0) m_copy.open(QIODevice::ReadOnly);
    const bool isIcon = format == "ico";
    if (isIcon && !chooseIcon()) return false;
    restart();
    const QSize size = m_reader.size();
    m_info.width = size.width();
    // Bitmaps with their top row first have a negative height.
    m_info.height = qAbs(size.height());
    applyTags(tags, &m_info);
    m_info.images = isIcon ? 1 : qMax(1, m_reader.imageCount());
    return m_info.width > 0 && m_info.height > 0;
}

void QtFile::restart()
{
    QIODevice* device = m_copy.isOpen() ? static_cast<QIODevice*>(&m_copy) : &m_file;
    device->seek(0);
    m_reader.setDevice(device);
    m_reader.setAutoDetectImageFormat(false);
    m_reader.setFormat(m_qtFormat);
    if (m_icon > 0) m_reader.jumpToImage(m_icon);
    m_next = 0;
}

/// An icon file has the same picture in several sizes: the largest of the most colours is shown.
bool QtFile::chooseIcon()
{
    constexpr int HEADER = 6;
    constexpr int ENTRY = 16;
    const QByteArray directory = m_file.peek(HEADER + 256 * ENTRY);
    if (directory.size() < HEADER + ENTRY) return false;
    const int count = qFromLittleEndian<quint16>(directory.data() + 4);
    std::tuple<int, int> best;
    for (int i = 0; i < count && HEADER + (i + 1) * ENTRY <= directory.size(); ++i) {
        const char* entry = directory.constData() + HEADER + i * ENTRY;
        // 256 is written as 0.
        const auto side = [](char value) { return value == 0 ? 256 : int(uchar(value)); };
        const std::tuple found(side(entry[0]) * side(entry[1]),
                               int(qFromLittleEndian<quint16>(entry + 6)));
        if (found > best) m_icon = i;
        best = qMax(best, found);
    }
    return true;
}

bool QtFile::goTo(int image)
{
    if (image == m_next) return true;
    // Animations only go forward.
    if (image < m_next) restart();
    for (; m_next < image; ++m_next)
        if (m_reader.read().isNull()) return false;
    return true;
}

BitmapPointer QtFile::load(int image, const HVUtils::Progress& progress)
{
    if (progress) progress(0);
    if (!goTo(image)) return nullptr;
    const QSize size = m_reader.size();
    if (!size.isEmpty() && !HVUtils::isUsableImageSize(size)) return nullptr;
    QImage picture;
    if (m_info.format == "bmp") {
        // Packed rows may leave pixels out: they would show what the memory held before.
        picture = QImage(size.width(), qAbs(size.height()), m_reader.imageFormat());
        picture.fill(0);
    }
    m_next = image + 1;
    if (!m_reader.read(&picture)) return nullptr;
    picture.convertTo(QImage::Format_ARGB32);
    const QSize stored = picture.size();
    const QSize shown = isTurned(m_orientation) ? stored.transposed() : stored;
    BitmapPointer bitmap = allocate(ARGB, shown.width(), shown.height(), 4);
    if (!bitmap) return nullptr;
    RowPlacer placer(bitmap.get(), stored, m_orientation);
    constexpr int BAND = 64;
    for (int y = 0; y < stored.height(); y += BAND) {
        const qsizetype pixels = qsizetype(qMin(BAND, stored.height() - y)) * stored.width();
        QByteArray rows(pixels * 4, Qt::Uninitialized);
        qToBigEndian<quint32>(picture.constScanLine(y), pixels, rows.data());
        placer.place(rows, y);
    }
    if (progress) progress(100);
    return bitmap;
}

} // namespace

std::unique_ptr<PictureFile> openQtFile(const QString& path, const QByteArray& format)
{
    return opened<QtFile>(path, format);
}

} // namespace imaging
