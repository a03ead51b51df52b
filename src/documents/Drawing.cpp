#include "documents/Drawing.h"

#include "documents/LayerContent.h"
#include "documents/PackedPicture.h"
#include "documents/StoredPictures.h"
#include "documents/StoredText.h"
#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_stream.h"

#include <QFileInfo>
#include <QSet>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>
#include <QtConcurrent>

#include <cstring>
#include <new>

namespace {

/// XML has no way to write control characters.
QString withoutControls(QString text)
{
    return text.removeIf(
        [](QChar c) { return c.category() == QChar::Other_Control || c.unicode() >= 0xfffe; });
}

/// Says how many of all pictures are done, after `start` percent for what comes before them.
class PicturesDone
{
public:
    explicit PicturesDone(const HVUtils::Progress& report, int start = 0)
        : m_report(report)
        , m_start(start)
    {
        if (report) report(start);
    }

    void setCount(qsizetype count) { m_count = count; }
    void advance()
    {
        ++m_done;
        if (m_report) m_report(m_start + int((100 - m_start) * m_done / m_count));
    }

private:
    const HVUtils::Progress& m_report;
    int m_start;
    qsizetype m_count = 1;
    qsizetype m_done = 0;
};

/// How much of the time it takes to get a file into memory.
constexpr int READING_PERCENT = 20;

/// Drawings have none, but XML can be written like that.
bool hasWideLetters(const QByteArray& xml)
{
    return xml.first(qMin<qsizetype>(4, xml.size())).contains('\0');
}

/// Empty when the file is larger than all pictures of a drawing may be. Ends at a hole, which takes
/// no room on the disk and any amount of memory.
QByteArray contentOf(QIODevice* device, const HVUtils::Progress& report)
{
    constexpr qint64 BLOCK = 16 << 20;
    if (device->size() > 2 * HVUtils::largestImageMemory()) return {};
    QByteArray result(device->size(), Qt::Uninitialized);
    qint64 size = 0;
    while (size < result.size()) {
        char* const block = result.data() + size;
        const qint64 got = device->read(block, qMin(BLOCK, result.size() - size));
        if (got <= 0) break;
        const void* hole = hasWideLetters(result) ? nullptr : std::memchr(block, '\0', size_t(got));
        size += hole ? static_cast<const char*>(hole) - block : got;
        if (hole) break;
        if (report) report(int(READING_PERCENT * size / result.size()));
    }
    result.truncate(size);
    return result;
}

/// Empty for what is no file.
QString pathOf(const QIODevice* device)
{
    const auto* file = qobject_cast<const QFileDevice*>(device);
    return file ? QFileInfo(file->fileName()).absoluteFilePath() : QString();
}

/// An XML text whose long texts, the pictures, are taken out: its reader would look at each of many
/// million characters. A mark stands in their places.
class Abridged
{
public:
    explicit Abridged(const QByteArray& xml)
        : m_whole(xml)
    {
        // Other encodings stay as they are.
        if (hasWideLetters(xml)) {
            m_xml = xml;
            return;
        }
        qsizetype kept = 0;
        for (qsizetype tag = xml.indexOf('<'); tag >= 0;) {
            const qsizetype text = xml.indexOf('>', tag) + 1;
            if (text == 0) break;
            const qsizetype next = xml.indexOf('<', text);
            const qsizetype end = next < 0 ? xml.size() : next;
            if (end - text >= LONG && isPlain(xml.constData() + text, end - text)) {
                m_xml += QByteArrayView(xml).sliced(kept, text - kept);
                m_xml += MARK + QByteArray::number(m_texts.size()) + MARK;
                m_texts.append(QByteArray::fromRawData(xml.constData() + text, end - text));
                kept = end;
            }
            tag = next;
        }
        m_xml += QByteArrayView(xml).sliced(kept);
    }

    /// Empty when its reader would need too much memory.
    QByteArray xml() const { return m_xml.size() <= HVUtils::MOST_TEXT ? m_xml : QByteArray(); }
    /// The text that stood there. It lives as long as this.
    QByteArray restored(const QString& text)
    {
        const QList<QByteArray> parts = text.toLatin1().split(MARK);
        if (parts.size() == 3 && parts[0].isEmpty() && parts[2].isEmpty())
            return takeText(parts[1].toInt());
        QByteArray result;
        for (qsizetype i = 0; i < parts.size(); ++i)
            result += i % 2 ? takeText(parts[i].toInt()) : parts[i];
        return result;
    }
    /// Where a restored text stands in the whole; -1 when it was put together, or when a file in
    /// another encoding could not hold the same bytes.
    qint64 placeOf(const QByteArray& text) const
    {
        const auto isTaken = [&](const QByteArray& each) { return each.data() == text.data(); };
        const auto isPlainLetter = [](char c) { return c > ' ' && c <= '~'; };
        return std::any_of(m_texts.begin(), m_texts.end(), isTaken) &&
                       std::all_of(text.begin(), text.end(), isPlainLetter)
                   ? text.constData() - m_whole.constData()
                   : -1;
    }

private:
    static constexpr qsizetype LONG = 4096;
    /// Base64 doesn't use it.
    static constexpr char MARK = '#';

    /// Each stands in one place. Marks that a file brings itself could ask for it without end.
    QByteArray takeText(int index)
    {
        if (m_taken.contains(index)) return {};
        m_taken.insert(index);
        return m_texts.value(index);
    }

    /// A further ">" would mean that the first was in an attribute, and the tag goes on.
    static bool isPlain(const char* text, qsizetype size)
    {
        return !std::memchr(text, '>', size_t(size)) && !std::memchr(text, '&', size_t(size));
    }

    QByteArray m_whole;
    QByteArray m_xml;
    QByteArrayList m_texts;
    QSet<int> m_taken;
};

int number(const QXmlStreamAttributes& attributes, const char* name)
{
    return attributes.value(QLatin1String(name)).toInt();
}

/// LayerContent::isWithinReach() for numbers that a damaged file may have made up.
bool isWithinReach(const QPoint& corner, const QSize& size, const QSize& document)
{
    constexpr int farthest = HVUtils::MAXIMUM_IMAGE_SIDE;
    if (!HVUtils::isUsableImageSize(size)) return false;
    if (qMax(corner.x(), corner.y()) > farthest) return false;
    if (qMin(corner.x(), corner.y()) < -farthest) return false;
    if (!HVUtils::isUsableImageSize(document)) return true;
    return LayerContent::isWithinReach(QRect(corner, size), QRect(QPoint(0, 0), document));
}

bool isSet(const QXmlStreamAttributes& attributes, const char* name)
{
    return QVariant(attributes.value(QLatin1String(name)).toString()).toBool();
}

DrawingLayer layerOf(const QXmlStreamAttributes& attributes)
{
    DrawingLayer layer;
    layer.name = attributes.value(QLatin1String("name")).toString();
    layer.visible = isSet(attributes, "visible");
    layer.opacity = attributes.value(QLatin1String("opacity")).toDouble();
    layer.type = number(attributes, "type");
    const int mode = number(attributes, "mode");
    if (mode > 0 && mode <= QPainter::RasterOp_NotSource)
        layer.mode = QPainter::CompositionMode(mode);
    layer.locked = isSet(attributes, "locked");
    layer.overlayHidden = isSet(attributes, "hidden_shape");
    return layer;
}

/// Reads a drawing while the pictures that it has already met are unpacked.
class Reader
{
public:
    Reader(QIODevice* device, const HVUtils::Progress& report)
        : m_path(pathOf(device))
        , m_text(contentOf(device, report))
        , m_xml(m_text.xml())
        , m_progress(report, READING_PERCENT)
    {
    }
    ~Reader()
    {
        // After a failure others may still be unpacked, out of what is in here.
        m_pictures.removeIf([](const Picture& picture) { return !picture.content.isValid(); });
        for (Picture& picture : m_pictures) picture.content.cancel();
        for (Picture& picture : m_pictures) {
            try {
                picture.content.waitForFinished();
            } catch (const std::exception&) {
                // It has failed, too.
            }
        }
    }
    Q_DISABLE_COPY_MOVE(Reader)

    std::optional<Drawing> read()
    {
        while (!m_xml.atEnd())
            if (m_xml.readNext() == QXmlStreamReader::StartElement) readElement();
        if (m_xml.hasError()) {
            qDebug() << "Document" << m_xml.errorString();
            m_drawing.damaged = true;
        }
        takePictures();
        dropIncompleteMembers();
        showTopLayers();
        return m_found ? std::optional(std::move(m_drawing)) : std::nullopt;
    }

private:
    struct Picture
    {
        qsizetype layer;
        /// -1 for the item's own picture.
        qsizetype member;
        QRect rect;
        QFuture<std::pair<QImage, StoredPicture>> content;
    };

    /// A damaged file can claim any number of layers, and each takes its time.
    static constexpr int MOST_LAYERS = 5000;

    /// Elements count wherever they stand.
    void readElement()
    {
        if (m_xml.name() == u"layers" && !m_found) {
            readDocument(m_xml.attributes());
        } else if (m_xml.name() == u"layer" && m_found) {
            if (m_drawing.layers.size() == MOST_LAYERS) return m_xml.raiseError("too many layers");
            m_drawing.layers.append(layerOf(m_xml.attributes()));
            if (!m_drawing.layers.last().visible && !isSet(m_xml.attributes(), "hides_alone"))
                m_hiddenWithTop.append(m_drawing.layers.size() - 1);
        } else if (m_drawing.layers.isEmpty()) {
            return;
        } else if (m_xml.name() == u"image") {
            readPicture(-1);
        } else if (m_xml.name() == u"vector") {
            readBytes([this](const QByteArray& bytes) { m_drawing.layers.last().overlay = bytes; });
        } else if (m_xml.name() == u"member") {
            if (++m_members > MOST_LAYERS) return m_xml.raiseError("too many layers");
            m_drawing.layers.last().members.append(layerOf(m_xml.attributes()));
        } else if (!m_drawing.layers.last().members.isEmpty()) {
            readMemberContent(&m_drawing.layers.last().members);
        }
    }

    void readMemberContent(QList<DrawingLayer>* members)
    {
        if (m_xml.name() == u"pixels") {
            readPicture(members->size() - 1);
        } else if (m_xml.name() == u"overlay") {
            readBytes([=](const QByteArray& bytes) { members->last().overlay = bytes; });
        } else if (m_xml.name() == u"text") {
            readBytes([=, this](const QByteArray& bytes) {
                const std::optional<Text> text = readStoredText(bytes);
                const QRect box = text ? text->rect() : QRect();
                if (text && isWithinReach(box.topLeft(), box.size(), m_drawing.size) &&
                    m_unpacker.hasRoom(box.size())) {
                    members->last().text = text;
                } else {
                    m_flat.insert(m_drawing.layers.size() - 1);
                }
            });
        }
    }

    template <class Take>
    void readBytes(Take take)
    {
        const QByteArray text = m_text.restored(m_xml.readElementText());
        if (!m_xml.hasError()) take(HVUtils::bytesFromBase64(text));
    }

    void readDocument(const QXmlStreamAttributes& attributes)
    {
        m_found = true;
        m_drawing.size = QSize(number(attributes, "width"), number(attributes, "height"));
        m_drawing.dpi = number(attributes, "dpi");
        m_drawing.id = number(attributes, "id");
    }

    void readPicture(qsizetype member)
    {
        const QXmlStreamAttributes attributes = m_xml.attributes();
        const QPoint corner(number(attributes, "x_offset"), number(attributes, "y_offset"));
        const QSize size(number(attributes, "width"), number(attributes, "height"));
        const QByteArray text = m_text.restored(m_xml.readElementText());
        if (size.isEmpty()) return;
        if (m_xml.hasError() || !isWithinReach(corner, size, m_drawing.size)) {
            m_drawing.damaged = true;
            if (member >= 0) m_flat.insert(m_drawing.layers.size() - 1);
            return;
        }
        const auto unpack = [this, text, size] {
            const QImage image = m_unpacker.image(text, size);
            StoredPicture stored(image, text);
            stored.offset = m_text.placeOf(text);
            return std::pair(image, stored);
        };
        m_pictures.append({m_drawing.layers.size() - 1, member, QRect(corner, size), {}});
        m_pictures.last().content = QtConcurrent::run(unpack);
    }

    void takePictures()
    {
        m_progress.setCount(m_pictures.size());
        QList<StoredPicture> known;
        for (Picture& picture : m_pictures) {
            DrawingLayer& item = m_drawing.layers[picture.layer];
            DrawingLayer& layer = picture.member < 0 ? item : item.members[picture.member];
            const auto [image, stored] = picture.content.takeResult();
            layer.image = image;
            m_progress.advance();
            layer.rect = picture.rect;
            if (image.isNull()) {
                m_drawing.damaged = true;
                if (picture.member >= 0) m_flat.insert(picture.layer);
            } else if (stored.offset >= 0) {
                known.append(stored);
            }
        }
        if (!m_path.isEmpty()) StoredPictures::remember(m_path, known);
    }

    /// The item's own picture shows what it looked like.
    void dropIncompleteMembers()
    {
        if (m_xml.hasError() && !m_drawing.layers.isEmpty())
            m_flat.insert(m_drawing.layers.size() - 1);
        for (const qsizetype layer : std::as_const(m_flat)) m_drawing.layers[layer].members.clear();
    }

    /// Formerly a group was hidden and shown with its top layer.
    void showTopLayers()
    {
        for (const qsizetype index : std::as_const(m_hiddenWithTop)) {
            QList<DrawingLayer>& members = m_drawing.layers[index].members;
            if (members.size() > 1) members.last().visible = true;
        }
    }

    const QString m_path;
    Abridged m_text;
    QXmlStreamReader m_xml;
    PicturesDone m_progress;
    Drawing m_drawing;
    bool m_found = false;
    int m_members = 0;
    PackedPicture::Unpacker m_unpacker;
    QList<Picture> m_pictures;
    /// Items whose members are not all there.
    QSet<qsizetype> m_flat;
    /// Hidden items that are no groups, or groups of older files.
    QList<qsizetype> m_hiddenWithTop;
};

/// Packs the pictures of a drawing on all cores, or takes them from the former file, and writes
/// them with everything else.
class Writer
{
public:
    Writer(QIODevice* device, const HVUtils::Progress& report)
        : m_path(pathOf(device))
        , m_device(device)
        , m_xml(device)
        , m_progress(report)
    {
        m_xml.setAutoFormatting(true);
    }
    ~Writer()
    {
        // After a failure nobody needs the others, which would go on filling the memory.
        for (auto& picture : m_pictures) picture.cancel();
    }
    Q_DISABLE_COPY_MOVE(Writer)

    bool write(const Drawing& drawing)
    {
        for (const DrawingLayer& item : drawing.layers) {
            pack(item);
            for (const DrawingLayer& member : item.members) pack(member);
        }
        // The disk takes its time after the last one.
        m_progress.setCount(m_pictures.size() + 1);
        m_xml.writeStartDocument();
        m_xml.writeStartElement("document");
        m_xml.writeStartElement("layers");
        m_xml.writeAttribute("width", QString::number(drawing.size.width()));
        m_xml.writeAttribute("height", QString::number(drawing.size.height()));
        m_xml.writeAttribute("dpi", QString::number(drawing.dpi));
        m_xml.writeAttribute("id", QString::number(drawing.id));
        for (const DrawingLayer& item : drawing.layers) writeItem(item);
        m_xml.writeEndDocument();
        if (!m_complete || m_xml.hasError()) return false;
        if (!m_path.isEmpty()) StoredPictures::remember(m_path, m_written);
        return true;
    }

private:
    void pack(const DrawingLayer& layer)
    {
        // There was no memory for what the layers of an item look like together.
        if (layer.image.isNull() && !layer.rect.isEmpty()) throw std::bad_alloc();
        m_pictures.append(QtConcurrent::run(StoredPictures::pack, layer.image, m_path));
    }

    void writeItem(const DrawingLayer& item)
    {
        startLayer("layer", item);
        if (item.members.size() > 1) m_xml.writeAttribute("hides_alone", "true");
        writePicture("image", item.rect);
        writeBytes("vector", item.overlay);
        for (const DrawingLayer& member : item.members) {
            startLayer("member", member);
            writePicture("pixels", member.rect);
            writeBytes("overlay", member.overlay);
            if (member.text) writeBytes("text", storedText(*member.text));
            m_xml.writeEndElement();
        }
        m_xml.writeEndElement();
    }

    void startLayer(const QString& element, const DrawingLayer& layer)
    {
        m_xml.writeStartElement(element);
        m_xml.writeAttribute("name", withoutControls(layer.name));
        m_xml.writeAttribute("visible", layer.visible ? "true" : "false");
        m_xml.writeAttribute("opacity", QString::number(layer.opacity, 'g', 15));
        m_xml.writeAttribute("type", QString::number(layer.type));
        if (layer.mode != QPainter::CompositionMode_SourceOver)
            m_xml.writeAttribute("mode", QString::number(layer.mode));
        if (layer.locked) m_xml.writeAttribute("locked", "true");
        if (layer.overlayHidden) m_xml.writeAttribute("hidden_shape", "true");
    }

    void writePicture(const QString& element, const QRect& rect)
    {
        m_xml.writeStartElement(element);
        m_xml.writeAttribute("x_offset", QString::number(rect.x()));
        m_xml.writeAttribute("y_offset", QString::number(rect.y()));
        m_xml.writeAttribute("width", QString::number(rect.width()));
        m_xml.writeAttribute("height", QString::number(rect.height()));
        // Past the writer, which would look at each of many million characters.
        m_xml.writeCharacters(QString());
        auto [text, picture] = m_pictures.takeFirst().takeResult();
        picture.offset = m_device->pos();
        m_complete = m_device->write(text) == text.size() && m_complete;
        m_written.append(picture);
        m_progress.advance();
        m_xml.writeEndElement();
    }

    void writeBytes(const QString& element, const QByteArray& bytes)
    {
        m_xml.writeTextElement(element, QString::fromLatin1(bytes.toBase64()));
    }

    const QString m_path;
    QIODevice* m_device;
    QXmlStreamWriter m_xml;
    PicturesDone m_progress;
    /// In the order in which they are written.
    QList<QFuture<std::pair<QByteArray, StoredPicture>>> m_pictures;
    QList<StoredPicture> m_written;
    bool m_complete = true;
};

} // namespace

bool Drawing::isFileName(const QString& fileName)
{
    return fileName.endsWith("." + SUFFIX, Qt::CaseInsensitive);
}

bool Drawing::write(QIODevice* device, const HVUtils::Progress& report) const
{
    return Writer(device, report).write(*this);
}

std::optional<Drawing> Drawing::read(QIODevice* device, const HVUtils::Progress& report)
{
    return Reader(device, report).read();
}
