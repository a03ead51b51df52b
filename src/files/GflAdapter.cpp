#include "files/GflAdapter.h"

#include "hv_utils/hvu_file.h"
#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_parallel.h"
#include "imaging/Filters.h"
#include "imaging/Formats.h"
#include "imaging/PictureProcess.h"
#include "imaging/Reader.h"
#include "imaging/Reasons.h"
#include "imaging/Writer.h"
#include "widgets/LongWork.h"

#include <QDebug>
#include <QFileInfo>
#include <QtEndian>

#include <atomic>
#include <new>

namespace {

constexpr int UNREADABLE_DPI = 72;

using Converter = QRgb (*)(const uchar*);

QRgb fromGray(const uchar* p)
{
    return qRgb(p[0], p[0], p[0]);
}
QRgb fromRgb(const uchar* p)
{
    return qRgb(p[0], p[1], p[2]);
}
QRgb fromRgba(const uchar* p)
{
    return qRgba(p[0], p[1], p[2], p[3]);
}
QRgb fromBgr(const uchar* p)
{
    return qRgb(p[2], p[1], p[0]);
}
QRgb fromAbgr(const uchar* p)
{
    return qRgba(p[3], p[2], p[1], p[0]);
}
QRgb fromBgra(const uchar* p)
{
    return qRgba(p[2], p[1], p[0], p[3]);
}
QRgb fromArgb(const uchar* p)
{
    return qRgba(p[1], p[2], p[3], p[0]);
}
QRgb fromCmyk(const uchar* p)
{
    const auto light = [p](int i) { return qMax(0, 255 - p[i] - p[3]); };
    return qRgb(light(0), light(1), light(2));
}

Converter converterOf(int type)
{
    switch (type) {
    case imaging::GREY:
        return fromGray;
    case imaging::RGB:
        return fromRgb;
    case imaging::RGBA:
        return fromRgba;
    case imaging::BGR:
        return fromBgr;
    case imaging::ABGR:
        return fromAbgr;
    case imaging::BGRA:
        return fromBgra;
    case imaging::CMYK:
        return fromCmyk;
    default:
        return fromArgb;
    }
}

void convertRow(const GFL_BITMAP& bitmap, const uchar* source, QRgb* target)
{
    switch (bitmap.type) {
    case imaging::ARGB:
        qFromBigEndian<quint32>(source, bitmap.width, target);
        return;
    case imaging::BINARY:
        for (int x = 0; x < bitmap.width; ++x)
            target[x] = source[x / 8] & (0x80 >> x % 8) ? 0xffffffff : 0xff000000;
        return;
    case imaging::COLOR_MAPPED:
        for (int x = 0; x < bitmap.width; ++x) {
            const GFL_COLORMAP& map = *bitmap.colorMap;
            target[x] = qRgb(map.red[source[x]], map.green[source[x]], map.blue[source[x]]);
        }
        return;
    default:
        const Converter convert = converterOf(bitmap.type);
        for (int x = 0; x < bitmap.width; ++x, source += bitmap.bytesPerPixel)
            target[x] = convert(source);
    }
}

/// The bitmap's own memory as an image, without another copy of the picture. Its bytes are still in
/// the bitmap's order.
QImage takeMemory(imaging::BitmapPointer bitmap)
{
    GFL_BITMAP* memory = bitmap.release();
    const auto free = [](void* owned) { GflAdapter::freeBitmap(static_cast<GFL_BITMAP*>(owned)); };
    return QImage(memory->data, memory->width, memory->height, memory->bytesPerLine,
                  QImage::Format_ARGB32, free, memory);
}

/// Puts the bytes in order and tells whether all pixels are opaque.
bool putInOrder(QImage* image)
{
    constexpr int BAND_HEIGHT = 64;
    std::atomic<bool> isOpaque = true;
    HVUtils::drawInBands(image, image->rect(), BAND_HEIGHT, [&](QImage* band, int) {
        for (int y = 0; y < band->height(); ++y) {
            uchar* row = band->scanLine(y);
            qFromBigEndian<quint32>(row, band->width(), row);
        }
        if (isOpaque && !HVUtils::isOpaque(*band)) isOpaque = false;
    });
    return isOpaque;
}

} // namespace

GflAdapter::GflAdapter(QObject* parent)
    : QObject(parent)
{
    constexpr int KEPT_OPEN = 2000;
    m_closing.setInterval(KEPT_OPEN);
    m_closing.setSingleShot(true);
    connect(&m_closing, &QTimer::timeout, this, [this] { m_reader.reset(); });
}

GflAdapter::~GflAdapter() = default;

QImage GflAdapter::bitmapToImage(GFL_BITMAP* bitmap)
{
    if (!bitmap) return {};
    QImage image(bitmap->width, bitmap->height, QImage::Format_ARGB32);
    if (image.isNull()) return {};
    for (int y = 0; y < bitmap->height; ++y)
        convertRow(*bitmap, bitmap->row(y), reinterpret_cast<QRgb*>(image.scanLine(y)));
    return image;
}

GFL_BITMAP* GflAdapter::imageToBitmap(const QImage& image)
{
    constexpr int LINE_PADDING = 4;
    imaging::BitmapPointer bitmap =
        imaging::allocate(imaging::ARGB, image.width(), image.height(), LINE_PADDING);
    if (!bitmap) return nullptr;
    // Bands keep the converted rows within the cache.
    constexpr int BAND_ROWS = 16;
    HVUtils::inParallel((image.height() + BAND_ROWS - 1) / BAND_ROWS, [&](int index) {
        const int top = index * BAND_ROWS;
        const int rows = qMin(BAND_ROWS, image.height() - top);
        const QImage band =
            HVUtils::rowsOf(image, top, rows).convertToFormat(QImage::Format_ARGB32);
        if (band.isNull()) throw std::bad_alloc();
        for (int y = 0; y < band.height(); ++y)
            qToBigEndian<quint32>(band.constScanLine(y), band.width(), bitmap->row(top + y));
    });
    return bitmap.release();
}

void GflAdapter::freeBitmap(GFL_BITMAP* bitmap)
{
    const imaging::BitmapPointer owned(bitmap);
}

void GflAdapter::prepare()
{
    imaging::prepareProcess();
}

void GflAdapter::prepareToWrite(const QString& format)
{
    const int index = imaging::formatIndex(format);
    if (index >= 0 && imaging::formats()[index].writer == imaging::Codec::Module) prepare();
}

/// Does work on the last file opened, unless the user stops it.
template <class Work>
auto GflAdapter::wait(const Work& work) const
{
    const auto stop = [source = m_stop] { source.request_stop(); };
    return LongWork::run(tr("Copying files..."), work, {tr("Abort Copy"), stop});
}

std::unique_ptr<imaging::Reader> GflAdapter::opened(const QString& fileName, int format) const
{
    m_stop = std::stop_source();
    return wait([&, stop = m_stop.get_token()] {
        return std::make_unique<imaging::Reader>(fileName, format, stop);
    });
}

imaging::Reader& GflAdapter::reader(const QString& fileName) const
{
    const QDateTime time = QFileInfo(fileName).lastModified();
    if (!m_reader || m_readerFile != fileName || m_readerTime != time) {
        m_reader = opened(fileName);
        m_readerFile = fileName;
        m_readerTime = time;
        m_readerSize = {m_reader->info().width, m_reader->info().height};
        m_lacksMemory = m_reader->lacksMemory();
    }
    m_closing.start();
    return *m_reader;
}

int GflAdapter::dpi(const QString& fileName) const
{
    const imaging::Reader& file = reader(fileName);
    return file.isOpen() ? (file.info().xdpi + file.info().ydpi) / 2 : UNREADABLE_DPI;
}

QSize GflAdapter::checkSize(const QString& fileName)
{
    const imaging::Reader& file = reader(fileName);
    return file.isOpen() ? QSize(file.info().width, file.info().height) : QSize(-1, -1);
}

QList<imaging::PictureLayer> GflAdapter::readImage(const QString& fileName,
                                                   const QByteArray& format)
{
    // Taken out first: the event loop may run meanwhile.
    reader(fileName);
    std::unique_ptr<imaging::Reader> file = std::move(m_reader);
    if (!format.isEmpty()) file = opened(fileName, imaging::formatIndex(format));
    const imaging::Info info = file->info();
    if (file->isOpen()) m_firstImageSize = {info.width, info.height};

    const auto load = [&, stop = m_stop.get_token()](const HVUtils::Progress& report) {
        QList<imaging::PictureLayer> layers;
        for (int i = 0; i < info.images; ++i) {
            imaging::BitmapPointer bitmap = file->load(i, [&](int percent) {
                report((100 * i + percent) / info.images);
                emit progress((100 * i + percent) / info.images);
            });
            if (!bitmap) continue;
            const QRect place(bitmap->xOffset, bitmap->yOffset, bitmap->width, bitmap->height);
            QImage image = takeMemory(std::move(bitmap));
            // Then there is nothing to multiply.
            if (putInOrder(&image)) image.reinterpretAsFormat(QImage::Format_ARGB32_Premultiplied);
            layers.append({place, image, file->traits(i)});
        }
        // Who stops it wants none of them.
        return stop.stop_requested() ? QList<imaging::PictureLayer>() : layers;
    };
    const QList<imaging::PictureLayer> result = wait(load);
    m_missingImages = info.images - int(result.size());
    m_lacksMemory = file->lacksMemory();
    qDebug().noquote() << "Read" << result.size() << "images";
    return result;
}

QString GflAdapter::whyUnreadable(const QString& fileName) const
{
    // To find a file damaged can take long: once is enough.
    if (m_readerFile != fileName) reader(fileName);
    const bool isStopped = m_stop.stop_requested();
    // Who opens it again wants to wait, or has made room.
    if (isStopped || m_lacksMemory) m_reader.reset();
    return isStopped ? tr("You have stopped it.")
                     : imaging::whyUnreadable(fileName, m_readerSize, m_lacksMemory);
}

bool GflAdapter::writeImage(const QImage& image, const QString& fileName, QString format, int dpi,
                            int quality, const HVUtils::Progress& progress, QString* refusal)
{
    qDebug().noquote() << format;
    if (image.isNull() || fileName.isEmpty()) return false;
    if (format.isEmpty()) format = fileName.section('.', -1).toLower();
    const int index = imaging::formatIndex(format);
    if (index < 0) return false;
    QString reason = HVUtils::outOfMemory();
    try {
        const imaging::BitmapPointer bitmap(imageToBitmap(image));
        if (bitmap) reason = imaging::save(fileName, *bitmap, index, {dpi, quality, progress});
    } catch (const std::bad_alloc&) {
        // That is the reason.
    }
    if (refusal) *refusal = reason;
    return reason.isEmpty();
}

QList<GflAdapter::Format> GflAdapter::supportedFormats() const
{
    QList<Format> head;
    QList<Format> popular;
    QList<Format> rest;
    for (const imaging::Format& known : imaging::formats()) {
        const Format format{known.name, known.suffix, known.description, known.isWritable(),
                            known.isReadable()};
        if (known.name == "png") {
            head = {format};
        } else if (known.name == "jpeg" || known.name == "tiff") {
            popular.append(format);
            popular.append(format);
            popular.last().suffix = format.name;
        } else if (known.name == "bmp" || known.name == "gif") {
            popular.append(format);
        } else if (known.name != "ai") {
            rest.append(format);
        }
    }
    return head + popular + rest;
}

QStringList GflAdapter::supportedFormatsSuffixes() const
{
    QStringList result;
    for (const Format& format : supportedFormats()) result.append(format.suffix);
    return result;
}

QImage GflAdapter::filtered(const QImage& image, imaging::Filter filter, int strength)
{
    try {
        imaging::BitmapPointer bitmap(imageToBitmap(image));
        if (!bitmap) return {};
        imaging::apply(filter, bitmap.get(), strength);
        QImage result = takeMemory(std::move(bitmap));
        putInOrder(&result);
        return result;
    } catch (const std::bad_alloc&) {
        return {};
    }
}

QImage GflAdapter::gaussianBlur(const QImage& image, int size)
{
    return filtered(image, imaging::Filter::GaussianBlur, size);
}

QImage GflAdapter::blur(const QImage& image, int strength)
{
    return filtered(image, imaging::Filter::Blur, strength);
}

QImage GflAdapter::soften(const QImage& image, int strength)
{
    return filtered(image, imaging::Filter::Soften, strength);
}

QImage GflAdapter::average(const QImage& image, int size)
{
    return filtered(image, imaging::Filter::Average, size);
}

QImage GflAdapter::reduceNoise(const QImage& image)
{
    return filtered(image, imaging::Filter::ReduceNoise);
}

QImage GflAdapter::embosMore(const QImage& image)
{
    return filtered(image, imaging::Filter::EmbossMore);
}

QImage GflAdapter::emboss(const QImage& image)
{
    return filtered(image, imaging::Filter::Emboss);
}

QImage GflAdapter::edgeDetectionHeavy(const QImage& image)
{
    return filtered(image, imaging::Filter::EdgeHeavy);
}

QImage GflAdapter::edgeDetectionMediaum(const QImage& image)
{
    return filtered(image, imaging::Filter::EdgeMedium);
}

QImage GflAdapter::edgeDetectionLight(const QImage& image)
{
    return filtered(image, imaging::Filter::EdgeLight);
}

QImage GflAdapter::focusRestoration(const QImage& image)
{
    return filtered(image, imaging::Filter::FocusRestoration);
}

QImage GflAdapter::enchanceFocus(const QImage& image)
{
    return filtered(image, imaging::Filter::EnhanceFocus);
}

QImage GflAdapter::enchanceDetail(const QImage& image)
{
    return filtered(image, imaging::Filter::EnhanceDetail);
}

QImage GflAdapter::autoLevels(const QImage& image)
{
    return filtered(image, imaging::Filter::AutoLevels);
}

QImage GflAdapter::equalize(const QImage& image)
{
    return filtered(image, imaging::Filter::Equalize);
}

QImage GflAdapter::normalize(const QImage& image)
{
    return filtered(image, imaging::Filter::Normalize);
}

QImage GflAdapter::logCorrection(const QImage& image)
{
    return filtered(image, imaging::Filter::LogCorrection);
}

QImage GflAdapter::autoContrast(const QImage& image)
{
    return filtered(image, imaging::Filter::AutoContrast);
}
