#pragma once

#include "hv_utils/hvu_progress.h"
#include "imaging/Bitmap.h"
#include "imaging/PictureLayer.h"

#include <QDateTime>
#include <QObject>
#include <QTimer>

#include <memory>
#include <stop_token>

namespace imaging {
enum class Filter;
class Reader;
} // namespace imaging

/// The program's door to the imaging layer: reads and writes image files and runs its filters on Qt
/// images. The GUI thread waits for files that it has read; what is static may run in any.
class GflAdapter : public QObject
{
    Q_OBJECT

public:
    /// A file format with one of its suffixes.
    struct Format
    {
        QString name;
        QString suffix;
        QString description;
        bool writable = false;
        bool readable = false;
    };

    static constexpr int DEFAULT_QUALITY = 90;

    explicit GflAdapter(QObject* parent = nullptr);
    ~GflAdapter() override;

    /// The caller keeps the bitmap.
    static QImage bitmapToImage(GFL_BITMAP* bitmap);
    /// The caller frees the bitmap with freeBitmap(). Null when the image is; throws
    /// std::bad_alloc.
    static GFL_BITMAP* imageToBitmap(const QImage& image);
    static void freeBitmap(GFL_BITMAP* bitmap);

    /// Has the process of the picture libraries start, for whoever is about to read a file.
    static void prepare();
    /// The same for whoever is about to write that format, if they are needed for it.
    static void prepareToWrite(const QString& format);

    /// Dots an inch; 0 when the file has no resolution, 72 when it cannot be read.
    int dpi(const QString& fileName) const;
    /// Size as shown; -1 x -1 when the file cannot be read.
    QSize checkSize(const QString& fileName);
    /// Every readable image of the file with its place in the whole picture.
    QList<imaging::PictureLayer> readImage(const QString& fileName, const QByteArray& format);
    /// How many more the last file read was seen to have.
    int missingImages() const { return m_missingImages; }
    /// Whether that was for want of memory alone.
    bool lacksMemory() const { return m_lacksMemory; }
    /// Size of the first image of the last file read, -1 x -1 before.
    QSize firstImageSize() const { return m_firstImageSize; }

    /// What keeps the file from being read, for the user to read.
    QString whyUnreadable(const QString& fileName) const;

    /// True when the file is complete on disk; otherwise `refusal` says why not, for the user to
    /// read. `format` is a format's name or suffix, or empty to go by the file's name; `quality`, 0
    /// to 100, is for JPEG and WebP.
    static bool writeImage(const QImage& image, const QString& fileName, QString format,
                           int dpi = 0, int quality = DEFAULT_QUALITY,
                           const HVUtils::Progress& progress = {}, QString* refusal = nullptr);

    /// Popular formats first.
    QList<Format> supportedFormats() const;
    QStringList supportedFormatsSuffixes() const;

    static QImage gaussianBlur(const QImage& image, int size);
    static QImage blur(const QImage& image, int strength);
    static QImage soften(const QImage& image, int strength);
    static QImage average(const QImage& image, int size);
    static QImage reduceNoise(const QImage& image);
    static QImage embosMore(const QImage& image);
    static QImage emboss(const QImage& image);
    static QImage edgeDetectionHeavy(const QImage& image);
    static QImage edgeDetectionMediaum(const QImage& image);
    static QImage edgeDetectionLight(const QImage& image);
    static QImage focusRestoration(const QImage& image);
    static QImage enchanceFocus(const QImage& image);
    static QImage enchanceDetail(const QImage& image);
    static QImage autoLevels(const QImage& image);
    static QImage equalize(const QImage& image);
    static QImage normalize(const QImage& image);
    static QImage logCorrection(const QImage& image);
    static QImage autoContrast(const QImage& image);

signals:
    void progress(int percent);

private:
    static QImage filtered(const QImage& image, imaging::Filter filter, int strength = 0);
    template <class Work>
    auto wait(const Work& work) const;
    std::unique_ptr<imaging::Reader> opened(const QString& fileName, int format = -1) const;
    imaging::Reader& reader(const QString& fileName) const;

    QSize m_firstImageSize{-1, -1};
    int m_missingImages = 0;
    /// Asking for a file's size and resolution and then reading it opens it once.
    mutable std::unique_ptr<imaging::Reader> m_reader;
    /// The file that it reads, as it was then.
    mutable QString m_readerFile;
    mutable QDateTime m_readerTime;
    /// What its header told, also of a picture that is too large to be opened.
    mutable QSize m_readerSize;
    mutable bool m_lacksMemory = false;
    /// Of the last file opened, for the user who doesn't want to wait for it any longer.
    mutable std::stop_source m_stop;
    mutable QTimer m_closing;
};
