#include "EndlessPicture.h"
#include "FileContent.h"
#include "FullDisk.h"
#include "FullMemory.h"
#include "HelperProcesses.h"
#include "PeakMemory.h"
#include "TestCase.h"

#include "files/GflAdapter.h"
#include "hv_utils/hvu_helperprocess.h"
#include "imaging/Formats.h"
#include "imaging/Reader.h"
#include "imaging/Reasons.h"
#include "widgets/WaitPanel.h"

#include <QApplication>
#include <QMainWindow>
#include <QPainter>
#include <QPushButton>

namespace {

constexpr QRgb HALF_RED = qRgba(255, 0, 0, 128);
constexpr QRgb GREEN = qRgb(20, 160, 30);

using BitmapOwner = std::unique_ptr<GFL_BITMAP, decltype(&GflAdapter::freeBitmap)>;

void store(const QString& path, const QByteArray& data)
{
    QFile file(path);
    QVERIFY(file.open(QIODevice::WriteOnly));
    QCOMPARE(file.write(data), qint64(data.size()));
}

/// Left half red at half strength, right half green.
QImage twoHalves(const QSize& size = {48, 32})
{
    QImage image(size, QImage::Format_ARGB32);
    image.fill(GREEN);
    for (int y = 0; y < size.height(); ++y)
        std::fill_n(reinterpret_cast<QRgb*>(image.scanLine(y)), size.width() / 2, HALF_RED);
    return image;
}

bool isNear(QRgb a, QRgb b, int tolerance)
{
    return qAbs(qRed(a) - qRed(b)) <= tolerance && qAbs(qGreen(a) - qGreen(b)) <= tolerance &&
           qAbs(qBlue(a) - qBlue(b)) <= tolerance && qAbs(qAlpha(a) - qAlpha(b)) <= tolerance;
}

/// Red, green, blue or white: upper left, upper right, lower left, lower right.
QByteArray cornersOf(const QImage& image)
{
    const int right = image.width() - 2;
    const int bottom = image.height() - 2;
    QByteArray found;
    for (const QPoint& corner :
         {QPoint(1, 1), QPoint(right, 1), QPoint(1, bottom), QPoint(right, bottom)}) {
        const QColor color = image.pixelColor(corner);
        const bool white = color.red() > 200 && color.green() > 200;
        found += white ? 'W' : color.red() > 200 ? 'R' : color.green() > 200 ? 'G' : 'B';
    }
    return found;
}

/// A Photoshop file without layers, as "Flatten Image" leaves it: one blue picture.
QByteArray flatPhotoshopFile(int width, int height)
{
    QByteArray data;
    QDataStream stream(&data, QIODevice::WriteOnly);
    constexpr quint16 RGB_MODE = 3;
    stream.writeRawData("8BPS", 4);
    stream << quint16(1) << quint32(0) << quint16(0) << quint16(3) << quint32(height)
           << quint32(width) << quint16(8) << RGB_MODE;
    stream << quint32(0) << quint32(0) << quint32(0) << quint16(0);
    data += QByteArray(2 * width * height, '\0') + QByteArray(width * height, '\xff');
    return data;
}

/// FullMemory for another process, until it ends. A megabyte is left for its next message.
void fillMemory(pid_t id)
{
    constexpr int DATA = 5;
    const QByteArrayList pages = contentOf(QString("/proc/%1/statm").arg(id)).split(' ');
    const rlimit limit{rlim_t(pages.value(DATA).toLongLong() * getpagesize() + (1 << 20)),
                       RLIM_INFINITY};
    QCOMPARE(prlimit(id, RLIMIT_DATA, &limit, nullptr), 0);
}

} // namespace

class GflAdapterTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void convertsEveryBitmapType_data();
    void convertsEveryBitmapType();
    void keepsPixelsThroughABitmap();
    void listsFormats();
    void writesAndReadsEveryFormat_data();
    void writesAndReadsEveryFormat();
    void goesByTheFileName();
    void writesPdf();
    void reportsFailedWrites();
    void survivesEncodersThatGiveUp();
    void saysThatMemoryRanOut_data();
    void saysThatMemoryRanOut();
    void blamesNoFormatForFullMemory_data();
    void blamesNoFormatForFullMemory();
    void keepsOldFilesOnAFullDisk_data();
    void keepsOldFilesOnAFullDisk();
    void saysWhy();
    void writesPhotosAsGif();
    void writesCloseColoursAsGif();
    void writesInTheChosenQuality();
    void writesSmallWebpFiles();
    void opensPhotosUpright_data();
    void opensPhotosUpright();
    void readsResolution();
    void readsLayers();
    void readsWhatLayersLookLike();
    void readsLayersOfOtherColors_data();
    void readsLayersOfOtherColors();
    void readsEveryKindOfPicture_data();
    void readsEveryKindOfPicture();
    void readsInksBesideColors();
    void showsNoRemainsOfOtherPictures();
    void tellsWhatIsMissing();
    void writesLargeIcons();
    void opensWrongSuffix();
    void refusesDamagedFiles_data();
    void refusesDamagedFiles();
    void refusesScansWithoutEnd();
    void opensFilesWithoutTheirEnd();
    void outlivesWhatCrashesTheLibrary_data();
    void outlivesWhatCrashesTheLibrary();
    void outlivesWhatFillsTheMemory();
    void outlivesTheProcessThatReads();
    void canBeStopped();
    void stopsWithinAPicture_data();
    void stopsWithinAPicture();
    void worksWithinTheLimitForFiles_data();
    void worksWithinTheLimitForFiles();
    void endsProcessesWithoutMemory();
    void refusesOversizedFiles();
    void survivesRandomDamage();
    void reportsProgress();

private:
    QString path(const QString& name) const { return m_folder.filePath(name); }

    QTemporaryDir m_folder;
    GflAdapter m_adapter;
};

/// As the program does when it starts: what earlier pictures have left would be room in a full
/// memory.
void GflAdapterTest::initTestCase()
{
    HVUtils::returnFreedMemory();
}

void GflAdapterTest::convertsEveryBitmapType_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<QByteArray>("pixel");
    QTest::addColumn<QRgb>("color");
    QTest::newRow("one bit") << 1 << QByteArray("\x80") << qRgb(255, 255, 255);
    QTest::newRow("grey") << 2 << QByteArray("\x07") << qRgb(7, 7, 7);
    QTest::newRow("palette") << 4 << QByteArray("\x07") << qRgb(1, 2, 3);
    QTest::newRow("RGB") << 16 << QByteArray("\1\2\3") << qRgb(1, 2, 3);
    QTest::newRow("RGBA") << 32 << QByteArray("\1\2\3\4") << qRgba(1, 2, 3, 4);
    QTest::newRow("BGR") << 64 << QByteArray("\3\2\1") << qRgb(1, 2, 3);
    QTest::newRow("ABGR") << 128 << QByteArray("\4\3\2\1") << qRgba(1, 2, 3, 4);
    QTest::newRow("BGRA") << 256 << QByteArray("\3\2\1\4") << qRgba(1, 2, 3, 4);
    QTest::newRow("ARGB") << 512 << QByteArray("\4\1\2\3") << qRgba(1, 2, 3, 4);
    QTest::newRow("CMYK") << 1024 << QByteArray("\xf0\x0a\x00\x14", 4) << qRgb(0, 225, 235);
}

void GflAdapterTest::convertsEveryBitmapType()
{
    QFETCH(int, type);
    QFETCH(QByteArray, pixel);
    QFETCH(QRgb, color);
    // The last pixel of the second row shows wrong line lengths.
    const auto bitmap = imaging::allocate(type, 3, 2, 4);
    quint8* row = bitmap->data + bitmap->bytesPerLine;
    memcpy(type == 1 ? row : row + 2 * pixel.size(), pixel.constData(), size_t(pixel.size()));
    if (bitmap->colorMap) {
        bitmap->colorMap->red[7] = 1;
        bitmap->colorMap->green[7] = 2;
        bitmap->colorMap->blue[7] = 3;
    }
    const QImage image = m_adapter.bitmapToImage(bitmap.get());
    QCOMPARE(image.size(), QSize(3, 2));
    QCOMPARE(image.pixel(type == 1 ? 0 : 2, 1), color);
}

void GflAdapterTest::keepsPixelsThroughABitmap()
{
    const QImage image = twoHalves({7, 5});
    const BitmapOwner bitmap(m_adapter.imageToBitmap(image), &GflAdapter::freeBitmap);
    QCOMPARE(m_adapter.bitmapToImage(bitmap.get()), image);
    QCOMPARE(m_adapter.imageToBitmap(QImage()), nullptr);
}

void GflAdapterTest::listsFormats()
{
    QStringList filters;
    QStringList names;
    for (const GflAdapter::Format& format : m_adapter.supportedFormats()) {
        names.append(format.name);
        filters.append(format.description + format.suffix);
    }
    QCOMPARE(names.mid(0, 7), QStringList({"png", "bmp", "gif", "jpeg", "jpeg", "tiff", "tiff"}));
    QCOMPARE(m_adapter.supportedFormatsSuffixes().mid(0, 7),
             QStringList({"png", "bmp", "gif", "jpg", "jpeg", "tif", "tiff"}));
    QVERIFY(!names.contains("ai"));
    QCOMPARE(filters.removeDuplicates(), 0);
}

void GflAdapterTest::writesAndReadsEveryFormat_data()
{
    QTest::addColumn<QString>("name");
    QTest::addColumn<QString>("suffix");
    for (const GflAdapter::Format& format : m_adapter.supportedFormats())
        if (format.writable && format.readable)
            QTest::newRow(qPrintable(format.suffix)) << format.name << format.suffix;
}

void GflAdapterTest::writesAndReadsEveryFormat()
{
    QFETCH(QString, name);
    QFETCH(QString, suffix);
    const QStringList opaque = {"bmp", "gif", "jpeg", "pnm", "hdr"};
    const QStringList lossy = {"jpeg", "webp", "heif", "gif", "hdr"};
    const QStringList withResolution = {"png", "bmp", "jpeg", "tiff", "webp", "heif", "openexr"};

    const QImage image = twoHalves();
    const QString file = path("picture." + suffix);
    QVERIFY(m_adapter.writeImage(image, file, name, 300));
    QCOMPARE(m_adapter.checkSize(file), image.size());
    const auto images = m_adapter.readImage(file, {});
    QCOMPARE(images.size(), 1);
    QCOMPARE(images[0].rect, image.rect());

    const int tolerance = lossy.contains(name) ? 6 : 0;
    const QRgb red = opaque.contains(name) ? qRgb(255, 127, 127) : HALF_RED;
    QCOMPARE(imaging::whatIsLost(image, file).isEmpty(), !opaque.contains(name));
    QVERIFY(isNear(images[0].image.pixel(5, 30), red, tolerance));
    QVERIFY(isNear(images[0].image.pixel(40, 3), GREEN, tolerance));
    QCOMPARE(m_adapter.dpi(file), withResolution.contains(name) ? 300 : 0);
}

void GflAdapterTest::goesByTheFileName()
{
    for (const char* name : {"a.PNG", "a.jpg", "a.tif"}) {
        QVERIFY(m_adapter.writeImage(twoHalves(), path(name), {}));
        QCOMPARE(m_adapter.checkSize(path(name)), QSize(48, 32));
    }
    QVERIFY(contentOf(path("a.PNG")).startsWith("\x89PNG"));
}

void GflAdapterTest::writesPdf()
{
    QVERIFY(m_adapter.writeImage(twoHalves({120, 70}), path("a.pdf"), {}));
    const QByteArray pdf = contentOf(path("a.pdf"));
    QVERIFY(pdf.startsWith("%PDF"));
    QVERIFY(pdf.contains("/MediaBox [0 0 120"));
    QCOMPARE(pdf.count("/Type /Page\n"), 1);

    // As large as in print.
    QVERIFY(m_adapter.writeImage(twoHalves({600, 300}), path("a.pdf"), {}, 300));
    QVERIFY(contentOf(path("a.pdf")).contains("/MediaBox [0 0 144"));
}

void GflAdapterTest::reportsFailedWrites()
{
    QVERIFY(!m_adapter.writeImage(twoHalves(), path("a.xyz"), {}));
    QVERIFY(!QFile::exists(path("a.xyz")));
    QVERIFY(!m_adapter.writeImage(QImage(), path("null.png"), {}));
    QVERIFY(!m_adapter.writeImage(twoHalves(), path("missing/a.png"), {}));

    // WebP holds no side above 16,383: the old file stays, and nothing is left beside it.
    store(path("old.webp"), "old");
    QVERIFY(!m_adapter.writeImage(QImage(20000, 2, QImage::Format_RGB32), path("old.webp"), {}));
    QCOMPARE(contentOf(path("old.webp")), QByteArray("old"));
    QVERIFY(QDir(m_folder.path()).entryList({".*"}, QDir::Files | QDir::Hidden).isEmpty());
}

/// As they do without memory: by then the file has grown.
void GflAdapterTest::survivesEncodersThatGiveUp()
{
    const auto giveUp = [](int percent) {
        if (percent > 90) throw std::bad_alloc();
    };
    QString refusal;
    QVERIFY(!GflAdapter::writeImage(twoHalves({1000, 2000}), path("half.jpg"), {}, 0, 100, giveUp,
                                    &refusal));
    QVERIFY(!refusal.isEmpty());
    QVERIFY(!QFile::exists(path("half.jpg")));
}

void GflAdapterTest::saysThatMemoryRanOut_data()
{
    QTest::addColumn<QString>("name");
    for (const char* name : {"a.png", "a.jpg", "a.bmp", "a.webp"})
        QTest::newRow(name) << QString(name);
}

/// However much is missing: nothing is written by half.
void GflAdapterTest::saysThatMemoryRanOut()
{
    if (!FullMemory::isPossible()) QSKIP("The sanitizers need the memory");
    QFETCH(QString, name);
    const QImage image = twoHalves({2000, 1500});
    store(path(name), "old");
    constexpr qint64 STEP = 5 << 20;
    int refused = 0;
    for (qint64 room = STEP; refused < 100; room += STEP) {
        QString refusal;
        const bool isWritten = [&] {
            const FullMemory memory(room);
            return GflAdapter::writeImage(image, path(name), {}, 0, 90, {}, &refusal);
        }();
        if (isWritten) break;
        ++refused;
        QVERIFY2(refusal.startsWith("There is not enough memory"), qPrintable(refusal));
        QCOMPARE(contentOf(path(name)), QByteArray("old"));
    }
    QVERIFY(refused > 0 && refused < 100);
    const QByteArray limited = contentOf(path(name));
    QVERIFY(GflAdapter::writeImage(image, path(name), {}));
    QVERIFY(contentOf(path(name)) == limited);
}

void GflAdapterTest::blamesNoFormatForFullMemory_data()
{
    QTest::addColumn<bool>("isWrittenInProcess");
    QTest::addColumn<bool>("isReadInProcess");
    for (const char* suffix : {"png", "bmp", "gif", "jpg", "tif", "webp", "heic", "avif", "jp2",
                               "tga", "ppm", "exr", "hdr", "pdf"}) {
        using imaging::Codec;
        const imaging::Format format = imaging::formats()[imaging::formatIndex(suffix)];
        QTest::newRow(suffix) << (format.writer == Codec::Module)
                              << (format.reader == Codec::Module || format.reader == Codec::Qt);
    }
}

/// Nor a sound file, and the memory for no damaged one, whatever the libraries say or crash of.
void GflAdapterTest::blamesNoFormatForFullMemory()
{
    if (!FullMemory::isPossible()) QSKIP("The sanitizers need the memory");
    QFETCH(bool, isWrittenInProcess);
    QFETCH(bool, isReadInProcess);
    const QString file = path(QString("full.") + QTest::currentDataTag());
    const QImage image = twoHalves({2400, 2000});
    const auto write = [&] {
        QString refusal;
        m_adapter.writeImage(image, file, {}, 0, 90, {}, &refusal);
        return refusal;
    };
    // Without a window that asks for patience: GLib ends the program where it finds no memory.
    const auto read = [&] {
        imaging::Reader reader(file);
        return reader.load(0) ? QString() : imaging::whyUnreadable(file, {}, reader.lacksMemory());
    };
    const QString lack = "There is not enough memory. Closing other pictures or programs helps.";
    const auto check = [&](const std::function<QString()>& work, bool isInProcess) {
        if (isInProcess) {
            // A fresh one, with nothing but its libraries.
            endWaitingProcesses("pictures");
            m_adapter.readImage(testData("pictures/pages.tif"), {});
            for (const pid_t id : helperProcesses("pictures")) fillMemory(id);
            // The user's limit holds for both.
            const FullMemory memory(200 << 20);
            QCOMPARE(work(), lack);
            endWaitingProcesses("pictures");
        } else {
            const FullMemory memory(1 << 20);
            QCOMPARE(work(), lack);
        }
        QCOMPARE(work(), QString());
    };
    check(write, isWrittenInProcess);
    if (file.endsWith("pdf")) return; // can't be read
    check(read, isReadInProcess);
    store(file, contentOf(file).left(QFileInfo(file).size() / 2));
    QVERIFY(read().startsWith("The file is damaged"));
}

void GflAdapterTest::keepsOldFilesOnAFullDisk_data()
{
    QTest::addColumn<QString>("name");
    for (const char* name : {"a.png", "a.jpg", "a.gif", "a.pdf", "a.bmp", "a.webp", "a.tif"})
        QTest::newRow(name) << QString(name);
}

void GflAdapterTest::keepsOldFilesOnAFullDisk()
{
    QFETCH(QString, name);
    // The process that writes some formats has to run by then: the limit also holds for files in
    // memory, which a full disk doesn't touch.
    QVERIFY(m_adapter.writeImage(twoHalves(), path(name), {}));
    store(path(name), "old");
    {
        const FullDisk disk(100);
        QVERIFY(!m_adapter.writeImage(twoHalves(), path(name), {}));
    }
    QCOMPARE(contentOf(path(name)), QByteArray("old"));
    QVERIFY(QDir(m_folder.path()).entryList({name + ".*"}, QDir::Files | QDir::Hidden).isEmpty());
}

void GflAdapterTest::saysWhy()
{
    store(path("text.png"), "no picture");
    store(path("cut.png"), "\x89PNG");
    QVERIFY(m_adapter.whyUnreadable(path("missing.png")).contains("doesn't exist"));
    QVERIFY(m_adapter.whyUnreadable(path("text.png")).contains("no picture"));
    QVERIFY(m_adapter.whyUnreadable(path("cut.png")).contains("damaged, or of a kind"));
    QByteArray lab = flatPhotoshopFile(4, 4);
    constexpr int MODE = 25;
    lab[MODE] = 9;
    store(path("lab.psd"), lab);
    QVERIFY(m_adapter.readImage(path("lab.psd"), {}).isEmpty());
    QVERIFY(m_adapter.whyUnreadable(path("lab.psd")).contains("Lab"));

    const auto refusal = [this](const QSize& size, const QString& name) {
        QString text;
        m_adapter.writeImage(twoHalves(size), path(name), {}, 0, 90, {}, &text);
        return text;
    };
    QVERIFY(refusal({20, 20}, "small.jp2").contains("32"));
    QVERIFY(refusal({20000, 2}, "wide.webp").contains("16383"));
    QVERIFY(refusal({5000, 16}, "strip.heic").contains("4200"));
    QVERIFY(refusal({2, 2}, "no/a.png").contains("folder"));
    QCOMPARE(refusal({2, 2}, "a.png"), QString());
}

void GflAdapterTest::writesPhotosAsGif()
{
    // Slopes of more colours than the format has, with a hole.
    QImage image(256, 128, QImage::Format_ARGB32);
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x) image.setPixel(x, y, qRgb(x, 2 * y, 255 - x));
    for (int y = 40; y < 60; ++y)
        for (int x = 40; x < 60; ++x) image.setPixel(x, y, qRgba(0, 0, 0, 100));
    QVERIFY(m_adapter.writeImage(image, path("photo.gif"), {}));
    const QImage written = m_adapter.readImage(path("photo.gif"), {}).value(0).image;
    QCOMPARE(written.size(), image.size());
    QCOMPARE(qAlpha(written.pixel(50, 50)), 0);

    // Single pixels differ, their surroundings don't.
    const auto mean = [](const QImage& picture, int left, int top) {
        constexpr int SIDE = 16;
        int sum[3] = {};
        for (int y = top; y < top + SIDE; ++y)
            for (int x = left; x < left + SIDE; ++x) {
                const QRgb pixel = picture.pixel(x, y);
                sum[0] += qRed(pixel);
                sum[1] += qGreen(pixel);
                sum[2] += qBlue(pixel);
            }
        constexpr int COUNT = SIDE * SIDE;
        return qRgb(sum[0] / COUNT, sum[1] / COUNT, sum[2] / COUNT);
    };
    for (const QPoint& place : {QPoint(0, 0), QPoint(120, 56), QPoint(240, 112), QPoint(240, 0)})
        QVERIFY(isNear(mean(written, place.x(), place.y()), mean(image, place.x(), place.y()), 3));
}

/// Too many for a palette and too close to be told apart while one is made.
void GflAdapterTest::writesCloseColoursAsGif()
{
    for (int width = 20; width < 60; ++width) {
        QImage image(width, 30, QImage::Format_ARGB32);
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < width; ++x) {
                const int i = y * width + x;
                image.setPixel(x, y, qRgb(200 + i % 8, 80 + i / 8 % 8, 160 + i / 64 % 8));
            }
        QVERIFY(m_adapter.writeImage(image, path("close.gif"), {}));
    }
}

void GflAdapterTest::writesInTheChosenQuality()
{
    QImage image(200, 150, QImage::Format_RGB32);
    QRandomGenerator random(3);
    random.fillRange(reinterpret_cast<quint32*>(image.bits()), image.width() * image.height());
    image = image.convertToFormat(QImage::Format_ARGB32);
    for (const char* name : {"a.jpg", "a.webp"}) {
        qint64 last = 0;
        for (const int quality : {0, 40, 90}) {
            QVERIFY(m_adapter.writeImage(image, path(name), {}, 0, quality));
            const qint64 size = QFileInfo(path(name)).size();
            QVERIFY(size > last + last / 4);
            last = size;
        }
    }
}

/// As small as the library makes them when nothing limits it.
void GflAdapterTest::writesSmallWebpFiles()
{
    for (const QSize& size : {QSize(600, 400), QSize(2600, 2000)}) {
        QImage image(size, QImage::Format_RGB32);
        for (int y = 0; y < size.height(); ++y)
            for (int x = 0; x < size.width(); ++x)
                image.setPixel(x, y, qRgb(x / 3 % 20 * 12, (x + y) / 4 % 25 * 10, y % 40 * 6));
        QVERIFY(m_adapter.writeImage(image, path("small.webp"), {}, 0, 80));
        QVERIFY(image.save(path("plain.webp"), "webp", 80));
        const qint64 plain = QFileInfo(path("plain.webp")).size();
        QVERIFY(QFileInfo(path("small.webp")).size() < plain + plain / 50);
    }
}

void GflAdapterTest::opensPhotosUpright_data()
{
    QTest::addColumn<QSize>("size");
    QTest::addColumn<QByteArray>("corners");
    const QSize lying(32, 16);
    const QSize standing(16, 32);
    const char* corners[] = {"RGBW", "GRWB", "WBGR", "BWRG", "RBGW", "BRWG", "WGBR", "GWRB"};
    for (int i = 1; i <= 8; ++i)
        QTest::newRow(qPrintable(QString::number(i)))
            << (i < 5 ? lying : standing) << QByteArray(corners[i - 1]);
}

void GflAdapterTest::opensPhotosUpright()
{
    QFETCH(QSize, size);
    QFETCH(QByteArray, corners);
    constexpr int ORIENTATION_OFFSET = 0x31;
    const char orientation = char(atoi(QTest::currentDataTag()));
    QByteArray photo = contentOf(testData("orientation.jpg"));
    photo[ORIENTATION_OFFSET] = 1;
    store(path("upright.jpg"), photo);
    photo[ORIENTATION_OFFSET] = orientation;
    store(path("photo.jpg"), photo);

    const QImage upright = m_adapter.readImage(path("upright.jpg"), {}).value(0).image;
    QVERIFY(m_adapter.writeImage(upright, path("photo.webp"), {}, 300));
    QByteArray webp = contentOf(path("photo.webp"));
    // In the place of the resolution across.
    const QByteArray tag("\x12\x01\x03\0\x01\0\0\0", 8);
    webp.replace(webp.indexOf(QByteArray("\x1a\x01\x05\0", 4)), 9, tag + orientation);
    store(path("photo.webp"), webp);

    for (const char* name : {"photo.jpg", "photo.webp"}) {
        QCOMPARE(m_adapter.checkSize(path(name)), size);
        const QImage image = m_adapter.readImage(path(name), {}).value(0).image;
        QCOMPARE(image.size(), size);
        QCOMPARE(cornersOf(image), corners);
    }
}

void GflAdapterTest::readsResolution()
{
    constexpr int UNIT_OFFSET = 0x0d;
    constexpr int DENSITY_OFFSET = 0x0e;
    QByteArray photo = contentOf(testData("orientation.jpg"));
    photo.replace(DENSITY_OFFSET, 4, QByteArray("\0\x48\0\x48", 4));
    store(path("exif.jpg"), photo);
    QCOMPARE(m_adapter.dpi(path("exif.jpg")), 300);

    photo.replace("Exif", "Else");
    store(path("plain.jpg"), photo);
    QCOMPARE(m_adapter.dpi(path("plain.jpg")), 72);
    photo[UNIT_OFFSET] = 0;
    store(path("aspect.jpg"), photo);
    QCOMPARE(m_adapter.dpi(path("aspect.jpg")), 0);
    QCOMPARE(m_adapter.dpi(path("missing.jpg")), 72);
    // In inches, as it names no unit, and with a text that says "3000000/10000".
    const QByteArray picture = contentOf(testData("pictures/resolution-text.tif"));
    QCOMPARE(m_adapter.dpi(testData("pictures/resolution-text.tif")), 300);
    // The same as a whole number and as a real one, in the place of the horizontal fraction.
    const QByteArray fraction("\x1a\1\5\0\1\0\0\0\x9e\0\0\0", 12);
    for (const QByteArray& number : {QByteArray("\x1a\1\3\0\1\0\0\0\x2c\1\0\0", 12),
                                     QByteArray("\x1a\1\x0b\0\1\0\0\0\0\0\x96\x43", 12)}) {
        const QString file = path(number.toHex() + ".tif");
        store(file, QByteArray(picture).replace(fraction, number));
        QCOMPARE(m_adapter.dpi(file), 300);
    }
}

void GflAdapterTest::readsLayers()
{
    const auto layers = m_adapter.readImage(testData("layers.psd"), {});
    QCOMPARE(layers.size(), 2);
    QCOMPARE(layers[0].rect, QRect(4, 5, 12, 8));
    QCOMPARE(layers[0].image.pixel(6, 4), HALF_RED);
    QCOMPARE(layers[1].rect, QRect(17, 2, 6, 4));
    QCOMPARE(m_adapter.firstImageSize(), QSize(24, 16));

    store(path("flat.psd"), flatPhotoshopFile(10, 6));
    const auto flat = m_adapter.readImage(path("flat.psd"), "psd");
    QCOMPARE(flat.size(), 1);
    QCOMPARE(flat[0].rect, QRect(0, 0, 10, 6));
    QCOMPARE(flat[0].image.pixel(9, 5), qRgb(0, 0, 255));
}

void GflAdapterTest::readsWhatLayersLookLike()
{
    const QString file = testData("pictures/groups.psd");
    QCOMPARE(m_adapter.dpi(file), 300);
    const auto layers = m_adapter.readImage(file, {});
    QStringList found;
    for (const imaging::PictureLayer& layer : layers)
        found.append(QString("%1 %2 %3 %4")
                         .arg(layer.traits.name)
                         .arg(qRound(layer.traits.opacity * 100))
                         .arg(layer.traits.visible ? "shown" : "hidden")
                         .arg(int(layer.traits.mode)));
    // Groups pass on how faint they are and that they are hidden; the empty layer stays out.
    const QStringList expected = {"Ground 100 shown 0", "Schatten \u00e9 50 shown 13",
                                  "Faint 25 shown 0", "Hidden by its group 100 hidden 0",
                                  "Dissolving 100 hidden 0"};
    QCOMPARE(found, expected);
}

void GflAdapterTest::readsLayersOfOtherColors_data()
{
    QTest::addColumn<QRgb>("ground");
    QTest::addColumn<QRgb>("half");
    QTest::newRow("inks.psd") << qRgb(153, 255, 255) << qRgba(204, 0, 204, 128);
    QTest::newRow("greys.psd") << qRgb(200, 200, 200) << qRgba(50, 50, 50, 128);
}

void GflAdapterTest::readsLayersOfOtherColors()
{
    QFETCH(QRgb, ground);
    QFETCH(QRgb, half);
    const auto layers =
        m_adapter.readImage(testData(QString("pictures/") + QTest::currentDataTag()), {});
    QCOMPARE(layers.size(), 2);
    QCOMPARE(layers[0].image.pixel(7, 5), ground);
    QCOMPARE(layers[1].rect, QRect(4, 3, 4, 3));
    QCOMPARE(layers[1].image.pixel(3, 2), half);
}

void GflAdapterTest::readsEveryKindOfPicture_data()
{
    QTest::addColumn<QRgb>("left");
    QTest::addColumn<QRgb>("right");
    QTest::addColumn<int>("images");
    constexpr QRgb ORANGE = qRgb(255, 128, 0);
    constexpr QRgb HALF = qRgba(255, 128, 0, 128);
    QTest::newRow("interlaced.png") << ORANGE << HALF << 1;
    QTest::newRow("sixteen-bits.png") << ORANGE << HALF << 1;
    QTest::newRow("palette.png") << ORANGE << HALF << 1;
    QTest::newRow("grey-alpha.png") << qRgb(128, 128, 128) << qRgba(128, 128, 128, 128) << 1;
    QTest::newRow("linear.png") << ORANGE << HALF << 1;
    QTest::newRow("turned.png") << ORANGE << HALF << 1;
    QTest::newRow("late-tags.png") << ORANGE << HALF << 1;
    QTest::newRow("cmyk.jpg") << ORANGE << ORANGE << 1;
    QTest::newRow("tiled.tif") << ORANGE << HALF << 1;
    QTest::newRow("pages.tif") << ORANGE << ORANGE << 2;
    QTest::newRow("one-strip.tif") << ORANGE << ORANGE << 1;
    QTest::newRow("animation.gif") << ORANGE << ORANGE << 2;
    QTest::newRow("photo.webp") << ORANGE << ORANGE << 1;
    QTest::newRow("plain.ppm") << ORANGE << ORANGE << 1;
    QTest::newRow("plain.pgm") << qRgb(146, 146, 146) << qRgb(146, 146, 146) << 1;
    QTest::newRow("runs.tga") << ORANGE << HALF << 1;
    QTest::newRow("unannounced-alpha.tga") << ORANGE << HALF << 1;
    QTest::newRow("empty-alpha.tga") << ORANGE << ORANGE << 1;
    QTest::newRow("palette.tga") << ORANGE << ORANGE << 1;
    QTest::newRow("grey.tga") << qRgb(128, 128, 128) << qRgb(60, 60, 60) << 1;
    QTest::newRow("top-first.bmp") << ORANGE << ORANGE << 1;
    QTest::newRow("sizes.ico") << ORANGE << ORANGE << 1;
    QTest::newRow("zipped.psd") << ORANGE << HALF << 1;
    QTest::newRow("deep.psd") << ORANGE << ORANGE << 1;
    QTest::newRow("drawing.svg") << ORANGE << HALF << 1;
    QTest::newRow("drawing.svgz") << ORANGE << HALF << 1;
    QTest::newRow("clear-palette.tif") << ORANGE << HALF << 1;
    QTest::newRow("negative.tif") << qRgb(255, 255, 255) << qRgb(60, 60, 60) << 1;
    QTest::newRow("fax.tif") << qRgb(255, 255, 255) << qRgb(0, 0, 0) << 1;
    QTest::newRow("long-header.bmp") << ORANGE << HALF << 1;
    QTest::newRow("digits.pbm") << qRgb(0, 0, 0) << qRgb(255, 255, 255) << 1;
    QTest::newRow("smart-objects.psb") << ORANGE << ORANGE << 1;
    QTest::newRow("linear.exr") << ORANGE << HALF << 1;
    QTest::newRow("gamma.hdr") << ORANGE << qRgb(128, 128, 128) << 1;
    QTest::newRow("stars.fits") << qRgb(60, 60, 60) << qRgb(226, 226, 226) << 1;
    QTest::newRow("scan.dcm") << qRgb(36, 36, 36) << qRgb(219, 219, 219) << 1;
    QTest::newRow("medical.dcm") << qRgb(6, 6, 6) << qRgb(36, 36, 36) << 1;
    // Lies on its side and is brightest where the upright picture's upper right corner is.
    QTest::newRow("raw.dng") << qRgb(60, 60, 60) << qRgb(226, 226, 226) << 1;
}

void GflAdapterTest::readsEveryKindOfPicture()
{
    QFETCH(QRgb, left);
    QFETCH(QRgb, right);
    QFETCH(int, images);
    const auto found =
        m_adapter.readImage(testData(QString("pictures/") + QTest::currentDataTag()), {});
    QCOMPARE(found.size(), images);
    const QImage picture = found.first().image;
    const QRgb pixels[] = {picture.pixel(1, 1), picture.pixel(picture.width() - 2, 1)};
    QVERIFY2(isNear(pixels[0], left, 2), qPrintable(QString::number(pixels[0], 16)));
    QVERIFY2(isNear(pixels[1], right, 2), qPrintable(QString::number(pixels[1], 16)));
}

void GflAdapterTest::readsInksBesideColors()
{
    const auto pages = m_adapter.readImage(testData("pictures/inks.tif"), {});
    QCOMPARE(pages.size(), 2);
    QCOMPARE(pages[0].image.pixel(1, 1), qRgb(255, 128, 0));
    // In tiles, with inks that are multiplied by alpha.
    QVERIFY(isNear(pages[1].image.pixel(1, 1), qRgb(122, 76, 0), 1));
    QVERIFY(isNear(pages[1].image.pixel(14, 1), qRgba(122, 76, 0, 128), 1));
}

/// The packed rows of bitmaps may leave pixels out.
void GflAdapterTest::showsNoRemainsOfOtherPictures()
{
    QImage other(200, 200, QImage::Format_Indexed8);
    QList<QRgb> colors(256, GREEN);
    colors[0] = qRgb(0, 0, 0);
    other.setColorTable(colors);
    other.fill(1);
    QVERIFY(other.save(path("other.bmp")));
    QByteArray empty = contentOf(path("other.bmp"));
    constexpr int PIXELS = 10;
    constexpr int COMPRESSION = 30;
    empty.truncate(qFromLittleEndian<quint32>(empty.constData() + PIXELS));
    empty[COMPRESSION] = 1;
    store(path("empty.bmp"), empty + QByteArray("\0\1", 2));
    QCOMPARE(m_adapter.readImage(path("other.bmp"), {}).value(0).image.pixel(9, 9), GREEN);
    other.fill(0);
    QCOMPARE(m_adapter.readImage(path("empty.bmp"), {}).value(0).image,
             other.convertToFormat(QImage::Format_ARGB32_Premultiplied));
}

void GflAdapterTest::tellsWhatIsMissing()
{
    const QByteArray inks = contentOf(testData("pictures/inks.tif"));
    QCOMPARE(m_adapter.readImage(testData("pictures/inks.tif"), {}).size(), 2);
    QCOMPARE(m_adapter.missingImages(), 0);

    store(path("cut.tif"), inks.left(inks.size() / 2));
    QCOMPARE(m_adapter.readImage(path("cut.tif"), {}).size(), 1);
    QCOMPARE(m_adapter.missingImages(), 1);

    // The first layer's first row is said to be far too long.
    QByteArray layers = contentOf(testData("layers.psd"));
    constexpr int ROW_LENGTH = 208;
    layers.replace(ROW_LENGTH, 2, "\xff\xff");
    store(path("damaged.psd"), layers);
    const auto rest = m_adapter.readImage(path("damaged.psd"), {});
    QCOMPARE(rest.size(), 1);
    QCOMPARE(rest[0].rect, QRect(17, 2, 6, 4));
    QCOMPARE(m_adapter.missingImages(), 1);
}

void GflAdapterTest::writesLargeIcons()
{
    QVERIFY(m_adapter.writeImage(twoHalves({256, 100}), path("large.ico"), {}));
    const QByteArray icon = contentOf(path("large.ico"));
    constexpr int LENGTH = 14;
    constexpr int HEADERS = 22;
    QCOMPARE(qFromLittleEndian<quint32>(icon.constData() + LENGTH), icon.size() - HEADERS);
    QCOMPARE(m_adapter.readImage(path("large.ico"), {}).value(0).image.pixel(200, 50), GREEN);
}

void GflAdapterTest::opensWrongSuffix()
{
    QVERIFY(m_adapter.writeImage(twoHalves(), path("really.png"), "jpeg"));
    QCOMPARE(m_adapter.readImage(path("really.png"), {}).size(), 1);
}

void GflAdapterTest::refusesDamagedFiles_data()
{
    QTest::addColumn<QString>("suffix");
    for (const char* suffix : {"png", "jpg", "tif", "bmp", "gif", "webp", "tga", "psd", "heic",
                               "avif", "jp2", "exr", "ico", "ppm", "hdr"})
        QTest::newRow(suffix) << QString(suffix);
}

void GflAdapterTest::refusesDamagedFiles()
{
    QFETCH(QString, suffix);
    QImage image(160, 120, QImage::Format_RGB32);
    QRandomGenerator random(1);
    random.fillRange(reinterpret_cast<quint32*>(image.bits()), image.width() * image.height());
    const QString file = path("whole." + suffix);
    if (suffix == "psd") {
        store(file, flatPhotoshopFile(160, 120));
    } else {
        QVERIFY(m_adapter.writeImage(image.convertToFormat(QImage::Format_RGB32), file, {}));
    }
    const QByteArray whole = contentOf(file);
    const QString cut = path("cut." + suffix);
    for (const qsizetype length : {qsizetype(0), qsizetype(20), whole.size() / 2}) {
        store(cut, whole.left(length));
        QVERIFY2(m_adapter.readImage(cut, {}).isEmpty(), qPrintable(QString::number(length)));
    }
    QByteArray noise(5000, '\0');
    random.fillRange(reinterpret_cast<quint32*>(noise.data()), noise.size() / 4);
    store(cut, noise);
    QVERIFY(m_adapter.readImage(cut, {}).isEmpty());
}

/// Each goes through the whole picture again, and takes a few bytes.
void GflAdapterTest::refusesScansWithoutEnd()
{
    constexpr int END = 2;
    const QByteArray photo = contentOf(testData("pictures/progressive.jpg"));
    const QByteArray lastScan = photo.sliced(photo.lastIndexOf("\xff\xda")).chopped(END);
    for (const auto& [scans, images] : {std::pair(400, 1), std::pair(600, 0)}) {
        store(path("scans.jpg"), photo.chopped(END) + lastScan.repeated(scans) + photo.last(END));
        QCOMPARE(m_adapter.readImage(path("scans.jpg"), {}).size(), images);
    }
}

/// They have all their pixels.
void GflAdapterTest::opensFilesWithoutTheirEnd()
{
    const QImage image = twoHalves();
    for (const auto& [name, end] : {std::pair("a.jpg", 2), std::pair("a.png", 12)}) {
        QVERIFY(m_adapter.writeImage(image, path(name), {}));
        const QByteArray whole = contentOf(path(name));
        store(path(name), whole.chopped(end));
        QCOMPARE(m_adapter.readImage(path(name), {}).value(0).image.size(), image.size());
        store(path(name), whole.chopped(end + 5));
        QVERIFY(m_adapter.readImage(path(name), {}).isEmpty());
    }
}

void GflAdapterTest::outlivesWhatCrashesTheLibrary_data()
{
    QTest::addColumn<QString>("file");
    const QDir folder(testData("damaged"));
    for (const QString& name : folder.entryList(QDir::Files))
        QTest::newRow(qPrintable(name)) << folder.filePath(name);
}

void GflAdapterTest::outlivesWhatCrashesTheLibrary()
{
    QFETCH(QString, file);
    QElapsedTimer timer;
    timer.start();
    m_adapter.readImage(file, {});
    QVERIFY2(timer.elapsed() < ENDLESS, QByteArray::number(timer.elapsed()));
    QCOMPARE(m_adapter.readImage(testData("layers.psd"), {}).size(), 2);
}

void GflAdapterTest::outlivesWhatFillsTheMemory()
{
#ifdef __SANITIZE_ADDRESS__
    QSKIP("The sanitizer needs memory to end a process that has none");
#endif
    QVERIFY(m_adapter.writeImage(twoHalves(), path("greedy.j2k"), {}));
    QByteArray picture = contentOf(path("greedy.j2k"));
    // Some hundred bytes that claim to be 36 megapixels, in one piece.
    for (const int side : {8, 12, 24, 28}) picture.replace(side, 4, QByteArray("\0\0\x17\x70", 4));
    store(path("greedy.j2k"), picture);
    const rlimit limit{500 << 20, RLIM_INFINITY};
    const QList<pid_t> processes = helperProcesses("pictures");
    for (const pid_t id : processes) QCOMPARE(prlimit(id, RLIMIT_DATA, &limit, nullptr), 0);
    QVERIFY(!processes.isEmpty());
    QVERIFY(m_adapter.readImage(path("greedy.j2k"), {}).isEmpty());
    QCOMPARE(m_adapter.readImage(testData("layers.psd"), {}).size(), 2);
}

void GflAdapterTest::outlivesTheProcessThatReads()
{
    QVERIFY(m_adapter.writeImage(twoHalves({1000, 2000}), path("long.tif"), {}));
    const auto connection = connect(&m_adapter, &GflAdapter::progress, [] {
        for (const pid_t id : helperProcesses("pictures")) kill(id, SIGKILL);
    });
    QVERIFY(m_adapter.readImage(path("long.tif"), {}).isEmpty());
    // The system does so where memory runs out.
    QVERIFY(m_adapter.whyUnreadable(path("long.tif")).contains("memory"));
    disconnect(connection);
    // Those that waited for work may still be dying, and one would be taken.
    endWaitingProcesses("pictures");
    QCOMPARE(m_adapter.readImage(path("long.tif"), {}).size(), 1);
}

void GflAdapterTest::canBeStopped()
{
    writeEndlessPicture(path("endless.svg"));
    QMainWindow window;
    window.show();
    const std::function<void()> ways[] = {
        [] { WaitPanel::current()->findChild<QPushButton*>()->click(); },
        [&] { QTest::keyClick(window.windowHandle(), Qt::Key_Escape); }};
    endWaitingProcesses("pictures");
    for (const auto& stop : ways) {
        bool isStopped = false;
        QTimer user;
        connect(&user, &QTimer::timeout, this, [&] {
            const WaitPanel* panel = WaitPanel::current();
            if (!panel || !panel->findChild<QPushButton*>()) return;
            isStopped = true;
            stop();
        });
        user.start(10);
        // Who opens it once more wants to wait again.
        for (int i = 0; i < 2; ++i) {
            QCOMPARE(m_adapter.checkSize(path("endless.svg")), QSize(-1, -1));
            QVERIFY(std::exchange(isStopped, false));
            QVERIFY(m_adapter.whyUnreadable(path("endless.svg")).contains("stopped"));
        }
        user.stop();
        // It holds for that file alone, and leaves nothing at work.
        QVERIFY(!m_adapter.whyUnreadable(path("missing.svg")).contains("stopped"));
        QCOMPARE(m_adapter.readImage(testData("layers.psd"), {}).size(), 2);
        QTRY_COMPARE(helperProcesses("pictures").size(), 1);
    }
}

void GflAdapterTest::stopsWithinAPicture_data()
{
    QTest::addColumn<QString>("name");
    for (const char* name : {"long.png", "long.jpg"}) QTest::newRow(name) << name;
}

/// Also of the formats that need no process.
void GflAdapterTest::stopsWithinAPicture()
{
    QFETCH(QString, name);
    QVERIFY(m_adapter.writeImage(twoHalves({4000, 8000}), path(name), {}));
    const std::stop_source stop;
    imaging::Reader reader(path(name), -1, stop.get_token());
    QVERIFY(reader.isOpen());
    int last = 0;
    const auto follow = [&](int percent) {
        last = percent;
        stop.request_stop();
    };
    QVERIFY(!reader.load(0, follow));
    QVERIFY2(last < 100, QByteArray::number(last));
    QVERIFY(!reader.load(0));
}

void GflAdapterTest::worksWithinTheLimitForFiles_data()
{
    QTest::addColumn<int>("bytes");
    QTest::newRow("64 MB") << (64 << 20);
    QTest::newRow("100 kB") << 100'000;
}

/// It counts for the memory that processes share with the program, too.
void GflAdapterTest::worksWithinTheLimitForFiles()
{
    QFETCH(int, bytes);
    const QImage image = twoHalves({1000, 700});
    endWaitingProcesses("pictures");
    const FullDisk limit{rlim_t(bytes)};
    QVERIFY(m_adapter.writeImage(image, path("limited.tif"), {}));
    QCOMPARE(m_adapter.readImage(path("limited.tif"), {}).value(0).image, image);
}

/// As it happens when both have taken too much.
void GflAdapterTest::endsProcessesWithoutMemory()
{
    if (!FullMemory::isPossible()) QSKIP("The sanitizers need the memory");
    std::vector<std::unique_ptr<HVUtils::HelperProcess>> processes;
    // Some threads' memory may lie ready.
    for (int i = 0; i < 20; ++i) processes.push_back(HVUtils::HelperProcess::take("pictures"));
    // For a moment after its start, a process still has the name of this one.
    QTRY_COMPARE(helperProcesses("pictures").size(), 20);
    const FullMemory memory(1 << 20);
    processes.clear();
    QTRY_VERIFY(helperProcesses("pictures").isEmpty());
}

void GflAdapterTest::refusesOversizedFiles()
{
    // Claims 30,000,000 x 16 pixels and holds a few bytes.
    QVERIFY(m_adapter.writeImage(twoHalves(), path("small.png"), {}));
    QByteArray png = contentOf(path("small.png"));
    constexpr int WIDTH_OFFSET = 16;
    png.replace(WIDTH_OFFSET, 4, QByteArray("\x01\xc9\xc3\x80", 4));
    store(path("huge.png"), png);
    QCOMPARE(m_adapter.checkSize(path("huge.png")), QSize(-1, -1));

    // A text that claims 2 GB.
    png = contentOf(path("small.png"));
    constexpr int HEADER_END = 33;
    store(path("text.png"), png.insert(HEADER_END, "\x7f\xff\xff\xf0tEXt"));
    // Tags that claim 4 GB, which the hole behind them seems to hold.
    png = contentOf(path("small.png"));
    store(path("tags.png"), png.insert(HEADER_END, "\xff\xff\xff\xf0"
                                                   "eXIf"));
    QVERIFY(QFile::resize(path("tags.png"), qint64(1) << 33));
    peakMemory();
    for (const char* name : {"text.png", "tags.png"})
        QCOMPARE(m_adapter.checkSize(path(name)), QSize(-1, -1));
    QVERIFY(peakMemory() < qint64(1) << 30);

    store(path("huge.psd"), flatPhotoshopFile(32768, 1));
    QCOMPARE(m_adapter.checkSize(path("huge.psd")), QSize(-1, -1));

    store(path("wide.ppm"), "P5\n40000 1\n255\n" + QByteArray(40000, 'a'));
    QCOMPARE(m_adapter.checkSize(path("wide.ppm")), QSize(-1, -1));
    QVERIFY(m_adapter.whyUnreadable(path("wide.ppm")).contains("40000 x 1"));
}

void GflAdapterTest::survivesRandomDamage()
{
    QRandomGenerator random(7);
    for (const imaging::Format& format : imaging::formats()) {
        if (!format.isReadable() || !format.isWritable()) continue;
        const QString file = path("sound." + format.suffix);
        QVERIFY(m_adapter.writeImage(twoHalves(), file, format.name));
        const QByteArray sound = contentOf(file);
        for (int i = 0; i < 20; ++i) {
            QByteArray damaged = sound;
            for (int n = 0; n < 4; ++n)
                damaged[random.bounded(int(damaged.size()))] = char(random.bounded(256));
            store(file, damaged);
            // The library gives a picture or none, never a crash.
            for (const auto& image : m_adapter.readImage(file, format.name))
                QVERIFY(!image.image.isNull());
        }
    }
}

void GflAdapterTest::reportsProgress()
{
    QVERIFY(m_adapter.writeImage(twoHalves({1000, 2000}), path("long.png"), {}));
    QSignalSpy progress(&m_adapter, &GflAdapter::progress);
    m_adapter.readImage(path("long.png"), {});
    QVERIFY(progress.size() > 4);
    QCOMPARE(progress.last().at(0).toInt(), 100);
}

static const TestCase<GflAdapterTest> gflAdapterTest("GflAdapterTest");

#include "GflAdapterTest.moc"
