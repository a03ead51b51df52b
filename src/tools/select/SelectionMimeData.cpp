#include "tools/select/SelectionMimeData.h"

#include "hv_utils/hvu_stream.h"
#include "imaging/PngWriter.h"
#include "tools/select/ClipboardHandover.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QScopeGuard>

#include <exception>

namespace {
const QString PNG = "image/png";

/// On Wayland, programs with Qt wait for a second and then paste nothing. Packing a large photo
/// takes longer, on slow machines any photo.
imaging::PngPacking packingFor(const QSize& size)
{
    // More than a 4K screen or a printed page has.
    constexpr qint64 MOST_TO_PACK = 10'000'000;
    const bool isLarge = qint64(size.width()) * size.height() > MOST_TO_PACK;
    return isLarge ? imaging::PngPacking::Plain : imaging::PngPacking::Quick;
}
} // namespace

SelectionMimeData::SelectionMimeData(const QImage& pixels, const TESelection& selection)
    : m_pixels(pixels)
    , m_selection(selection)
{
    ClipboardHandover::onCopied();
    // On Wayland some versions of Qt keep all that was ever copied, others delete it: so this never
    // does, and only frees the memory.
    const QClipboard* clipboard = QGuiApplication::clipboard();
    connect(clipboard, &QClipboard::dataChanged, this, [this, clipboard] {
        if (clipboard->mimeData() == this) return;
        m_pixels = {};
        m_selection = {};
    });
    connect(qApp, &QCoreApplication::aboutToQuit, this, [this] {
        if (!m_pixels.isNull()) ClipboardHandover::run();
    });
}

QStringList SelectionMimeData::formats() const
{
    return {FormatString, PNG};
}

QVariant SelectionMimeData::retrieveData(const QString& mimeType, QMetaType type) const
{
    if (mimeType == PNG) {
        // Large ones take their time.
        const auto afterwards = qScopeGuard(&ClipboardHandover::onRead);
        try {
            return imaging::toPng(m_pixels, packingFor(m_pixels.size()));
        } catch (const std::exception&) {
            return {}; // no memory for it
        }
    }
    if (mimeType != FormatString) return QMimeData::retrieveData(mimeType, type);
    QByteArray bytes;
    HVUtils::OutStream stream(&bytes);
    stream << m_selection.fullPath();
    return bytes;
}

TESelection SelectionMimeData::selectionIn(const QMimeData* data)
{
    if (const auto* own = qobject_cast<const SelectionMimeData*>(data)) return own->m_selection;
    HVUtils::InStream stream(data->data(FormatString));
    return {HVUtils::readPath(stream), 0};
}

QImage SelectionMimeData::pictureIn(const QMimeData* data)
{
    if (const auto* own = qobject_cast<const SelectionMimeData*>(data)) return own->m_pixels;
    return qvariant_cast<QImage>(data->imageData());
}
