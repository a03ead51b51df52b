#include "imaging/Formats.h"

#include <QFile>
#include <QFileInfo>
#include <QImageReader>
#include <QImageWriter>

namespace imaging {

namespace {

struct FormatRow
{
    const char* name;
    const char* suffixes;
    const char* description;
    Codec reader;
    Codec writer;
};

// The order in which formats are offered; names are those of the library behind most of them. It
// crashes on damaged files of some formats, which others read, or nobody. Qt also keeps the colours
// of WebP exact. PNG and JPEG have their own libraries, which start quickly. Nobody reads the FITS
// files that could be written.
constexpr FormatRow FORMATS[] = {
    {"png", "png", "Portable Network Graphics", Codec::Png, Codec::Png},
    {"bmp", "bmp", "Windows Bitmap", Codec::Qt, Codec::Qt},
    {"gif", "gif", "Graphics Interchange Format", Codec::Qt, Codec::Module},
    {"jpeg", "jpg", "JPEG Photo", Codec::Jpeg, Codec::Jpeg},
    {"tiff", "tif", "Tagged Image File", Codec::Module, Codec::Module},
    {"pdf", "pdf", "Portable Document Format", Codec::None, Codec::Module},
    {"psd", "psd psb", "Photoshop Document", Codec::Module, Codec::None},
    {"webp", "webp", "WebP", Codec::Qt, Codec::Webp},
    {"heif", "heic heif avif", "High Efficiency Image", Codec::Module, Codec::Module},
    {"jpeg2000", "jp2 j2k", "JPEG 2000", Codec::Module, Codec::Module},
    {"svg", "svg svgz", "Scalable Vector Graphics", Codec::Qt, Codec::None},
    {"targa", "tga", "Truevision Targa", Codec::Targa, Codec::Module},
    {"ico", "ico", "Windows Icon", Codec::Qt, Codec::Module},
    {"pnm", "ppm", "Portable Pixmap", Codec::Module, Codec::Module},
    {"pnm", "pgm pbm pnm pfm", "Portable Anymap", Codec::Module, Codec::None},
    {"openexr", "exr", "OpenEXR", Codec::Module, Codec::Module},
    {"hdr", "hdr", "Radiance Picture", Codec::Module, Codec::Module},
    {"fits", "fits", "Flexible Image Transport", Codec::Module, Codec::None},
    {"dicom", "dcm", "DICOM Medical Image", Codec::Module, Codec::None},
    {"raw",
     "dng cr2 cr3 crw nef nrw arw srf sr2 orf pef raf rw2 srw x3f 3fr dcr kdc mrw erf mef mos iiq "
     "rwl",
     "Raw Photo", Codec::Module, Codec::None},
};

/// The codec, if Qt has the format in its list. The module is not asked: that would load it.
Codec available(Codec codec, const QByteArray& name, const QByteArrayList& qt)
{
    return codec == Codec::Qt && !qt.contains(name) ? Codec::None : codec;
}

QList<Format> offeredFormats()
{
    const QByteArrayList inputs = QImageReader::supportedImageFormats();
    const QByteArrayList outputs = QImageWriter::supportedImageFormats();
    QList<Format> result;
    for (const FormatRow& row : FORMATS) {
        const Codec reader = available(row.reader, row.name, inputs);
        const Codec writer = available(row.writer, row.name, outputs);
        if (reader == Codec::None && writer == Codec::None) continue;
        for (const QString& suffix : QString(row.suffixes).split(' '))
            result.append({row.name, suffix, row.description, reader, writer});
    }
    return result;
}

struct Mark
{
    const char* format;
    int offset;
    QByteArrayView bytes;
};

// Longer marks of one family stand before the shorter ones.
constexpr Mark MARKS[] = {
    // What stands before the mark is anybody's: some scanners put the head of a TIFF file there.
    {"dicom", 128, "DICM"},
    {"png", 0, "\x89PNG"},
    {"jpeg", 0, "\xff\xd8\xff"},
    {"raw", 8, "CR\x02"},
    {"raw", 4, "ftypcrx "},
    {"raw", 0, "FUJIFILMCCD-RAW"},
    {"raw", 0, QByteArrayView("\0MRM", 4)},
    {"raw", 0, "IIRO"},
    {"raw", 0, "IIRS"},
    {"raw", 0, "MMOR"},
    {"raw", 0, QByteArrayView("IIU\0", 4)},
    {"raw", 0, "FOVb"},
    {"raw", 6, "HEAPCCDR"},
    {"tiff", 0, QByteArrayView("II*\0", 4)},
    {"tiff", 0, QByteArrayView("MM\0*", 4)},
    {"tiff", 0, QByteArrayView("II+\0", 4)},
    {"tiff", 0, QByteArrayView("MM\0+", 4)},
    {"psd", 0, "8BPS"},
    {"gif", 0, "GIF8"},
    {"webp", 8, "WEBP"},
    {"heif", 4, "ftyp"},
    {"jpeg2000", 4, "jP  "},
    {"jpeg2000", 0, "\xff\x4f\xff\x51"},
    {"openexr", 0, "\x76\x2f\x31\x01"},
    {"hdr", 0, "#?"},
    {"fits", 0, "SIMPLE  ="},
    {"bmp", 0, "BM"},
    {"ico", 0, QByteArrayView("\0\0\1\0", 4)},
};

bool isAnymap(const QByteArray& head)
{
    return head.size() > 2 && head[0] == 'P' && QByteArrayView("123456Ff").contains(head[1]) &&
           QByteArrayView(" \t\r\n").contains(head[2]);
}

QByteArray formatByMark(const QByteArray& head, const QByteArray& tail)
{
    for (const Mark& mark : MARKS)
        if (head.sliced(qMin(qsizetype(mark.offset), head.size())).startsWith(mark.bytes))
            return mark.format;
    if (isAnymap(head)) return "pnm";
    if (tail.startsWith("TRUEVISION-XFILE.")) return "targa";
    const bool packed = head.startsWith("\x1f\x8b");
    return packed || head.contains("<svg") ? "svg" : "";
}

} // namespace

const QList<Format>& formats()
{
    static const QList<Format> result = offeredFormats();
    return result;
}

int formatIndex(const QString& nameOrSuffix)
{
    const QString wanted = nameOrSuffix.toLower();
    for (const bool bySuffix : {false, true})
        for (int i = 0; i < formats().size(); ++i)
            if (wanted == (bySuffix ? formats()[i].suffix : QString(formats()[i].name))) return i;
    return -1;
}

QByteArray detectFormat(const QString& path)
{
    // Reading a pipe would wait for whoever writes into it.
    if (!QFileInfo(path).isFile()) return {};
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return {};
    const QByteArray head = file.read(4096);
    constexpr int FOOTER_MARK = 18;
    const QByteArray tail = file.seek(file.size() - FOOTER_MARK) ? file.readAll() : QByteArray();

    const int index = formatIndex(QFileInfo(path).suffix());
    const QByteArray bySuffix = index < 0 ? QByteArray() : formats()[index].name;
    const QByteArray byMark = formatByMark(head, tail);
    // Most raw photos are TIFF files with a suffix of their own.
    if (byMark == "tiff" && bySuffix == "raw") return bySuffix;
    if (byMark.isEmpty() && (bySuffix == "targa" || bySuffix == "raw")) return bySuffix;
    return byMark;
}

} // namespace imaging
