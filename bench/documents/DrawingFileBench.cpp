// Saving and opening a drawing, each measured against Qt's own means for its pixels alone: the
// numbers "ratio" are medians of (ours / bare), taken in turns, so that a busy machine slows both.

#include "PeakMemory.h"
#include "documents/TEDocument.h"
#include "documents/UndoStack.h"
#include "hv_utils/hvu_limits.h"
#include "layers/LayerMgr.h"

#include <benchmark/benchmark.h>

#include <QBuffer>
#include <QElapsedTimer>
#include <QTemporaryDir>
#include <QXmlStreamReader>
#include <QtConcurrent>

#include <ctime>
#include <random>

namespace {

constexpr QSize PHOTO(4000, 3000);

/// Smooth colours with a camera's noise: packs about as badly as a photo.
QImage photo(int seed)
{
    // The seed makes a layer the same in each run but different from the other layers.
    std::mt19937 random(static_cast<quint32>(seed));
    QImage image(PHOTO, QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < image.height(); ++y) {
        auto* row = reinterpret_cast<QRgb*>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x) {
            const quint32 noise = random();
            // One random number serves all three channels, with three separate bits for each, so
            // the noise is 0 to 7. The largest values are 235 + 7, 230 + 7 and 241 + 7, so no
            // channel runs over 255.
            row[x] = qRgb(x / 17 + int(noise & 7), y / 13 + int(noise >> 4 & 7),
                          (x + y) / 29 + int(noise >> 8 & 7));
        }
    }
    return image;
}

double median(QList<double> values)
{
    std::sort(values.begin(), values.end());
    // Takes the upper of the two middle values when the count is even, and gives 0 for an empty
    // list.
    return values.value(values.size() / 2);
}

// A drawing that stays open, along with the files it is saved to. The constructor already saves
// once, so that open() and readOnly() find a file at path() from the start.
class Sample
{
public:
    explicit Sample(int layers)
        : m_manager(nullptr)
    {
        for (int i = 0; i < layers; ++i) m_images.append(photo(i));
        m_manager.slotSetImageList(m_manager.generateDocumentId(), LayerList(m_images));
        save();
    }
    ~Sample()
    {
        while (m_manager.currentDocument()) m_manager.deleteDocument(m_manager.currentImageList());
    }

    /// Into the other folder, where no former file has the layers.
    void save()
    {
        // Must come before the saving, since path() depends on it. The constructor writes to the
        // second folder, the next call to the first, and so on in turns; path() then names the
        // file just written.
        m_other = !m_other;
        m_manager.saveToFile(path());
    }
    void saveAfterStroke()
    {
        constexpr QRect STROKE(1000, 1000, 400, 100);
        QImage stroke(STROKE.size(), QImage::Format_ARGB32_Premultiplied);
        stroke.fill(Qt::red);
        // Only the first layer changes, and the folder stays the same, so the saving meets the
        // file written before.
        UndoStack::instance()->drawLayer(m_manager.currentDocument()->layer(0), stroke, STROKE);
        m_manager.saveToFile(path());
    }
    void open()
    {
        m_manager.loadFromFile(path());
        // Relies on the loaded document having become the current one. Removing it keeps the
        // sample's own document and prevents a pile of open ones; the time for it counts.
        m_manager.deleteDocument(m_manager.currentImageList());
    }
    /// Packs the pixels as the file has them, and does nothing else.
    void packOnly() const
    {
        // Packs the images in parallel and drops the results.
        QtConcurrent::blockingMapped(m_images, [](const QImage& image) {
            QBuffer buffer;
            buffer.open(QIODevice::WriteOnly);
            image.save(&buffer, "PNG", 70);
            return qCompress(buffer.data());
        });
    }
    /// Looks at the XML and unpacks the pixels, and does nothing else.
    void readOnly() const
    {
        QFile file(path());
        if (!file.open(QIODevice::ReadOnly)) qFatal("The drawing was not saved");
        QXmlStreamReader xml(&file);
        QList<QString> texts;
        // Takes only runs of more than 1000 characters, which leaves out short texts and the white
        // space between elements. The XML is read in one thread first; the texts are then unpacked
        // in parallel.
        while (!xml.atEnd())
            if (xml.readNext() == QXmlStreamReader::Characters && xml.text().size() > 1000)
                texts.append(xml.text().toString());
        QtConcurrent::blockingMapped(texts, [](const QString& text) {
            // Undoes the steps of packing in reverse order: Base64, zlib, PNG.
            return QImage::fromData(qUncompress(QByteArray::fromBase64(text.toLatin1())), "PNG");
        });
    }
    double fileSize() const { return double(QFileInfo(path()).size()) / (1 << 20); }

private:
    QString path() const { return m_folders[m_other].filePath("drawing.vrk"); }

    // Declared before the manager and therefore destroyed after it; the folders are deleted with
    // their contents.
    QTemporaryDir m_folders[2];
    bool m_other = false;
    QList<QImage> m_images;
    LayerMgr m_manager;
};

void compare(benchmark::State& state, void (Sample::*bare)() const, void (Sample::*ours)())
{
    Sample sample(int(state.range(0)));
    // Generic, because the two operations are member pointers of different types, one const and
    // one not.
    const auto seconds = [&](auto operation) {
        QElapsedTimer timer;
        timer.start();
        (sample.*operation)();
        return double(timer.nsecsElapsed()) / 1e9;
    };
    QList<double> ratios;
    qint64 extra = 0;
    std::clock_t work = 0;
    for (auto _ : state) {
        // The bare operation runs right before ours in each pass, and the ratio is formed per
        // pass: 2 s and 3 s give 1.5.
        const double least = seconds(bare);
        const qint64 before = HVUtils::residentMemory();
        // The result is dropped here; the value that counts comes from the second call, after the
        // operation.
        peakMemory();
        const std::clock_t start = std::clock();
        const double taken = seconds(ours);
        work += std::clock() - start;
        // Keeps the largest growth of all passes: 10, 14 and 12 report 14.
        extra = qMax(extra, peakMemory() - before);
        // Only our operation is reported as time; the bare one shows up in the ratio alone.
        state.SetIterationTime(taken);
        ratios.append(taken / least);
    }
    state.counters["ratio"] = median(ratios);
    // On all cores together.
    state.counters["cpuSeconds"] =
        benchmark::Counter(double(work) / CLOCKS_PER_SEC, benchmark::Counter::kAvgIterations);
    state.counters["fileMB"] = sample.fileSize();
    state.counters["extraMB"] = double(extra) / (1 << 20);
}

void saveDrawing(benchmark::State& state)
{
    compare(state, &Sample::packOnly, &Sample::save);
}

void saveDrawingAgain(benchmark::State& state)
{
    // The bare side still packs all the layers, although the stroke changed only one.
    compare(state, &Sample::packOnly, &Sample::saveAfterStroke);
}

void openDrawing(benchmark::State& state)
{
    compare(state, &Sample::readOnly, &Sample::open);
}

} // namespace

BENCHMARK(saveDrawing)
    ->ArgName("layers")
    ->Arg(1)
    ->Arg(10)
    ->Iterations(3)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK(saveDrawingAgain)
    ->ArgName("layers")
    ->Arg(10)
    ->Iterations(3)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK(openDrawing)
    ->ArgName("layers")
    ->Arg(1)
    ->Arg(10)
    ->Iterations(3)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
