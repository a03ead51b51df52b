#include "documents/Drawing.h"

#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_stream.h"

#include <QBuffer>
#include <QImageReader>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>
#include <QtConcurrent>

#include <atomic>

namespace {

/// What a PNG may hold besides its pixels, such as a photo's texts.
constexpr qint64 PNG_EXTRAS = 64 << 20;

/// Packs a photo in an eighth of the time that the default takes, into a seventh more bytes.
constexpr int PNG_QUALITY = 70;

QByteArray packed(const QImage& image)
{
    QByteArray png;
    QBuffer buffer(&png);
    buffer.open(QIODevice::WriteOnly);
    if (!image.isNull()) image.save(&buffer, "PNG", PNG_QUALITY);
    return qCompress(png).toBase64();
}

/// XML has no way to write control characters.
QString withoutControls(QString text)
{
    return text.removeIf(
        [](QChar c) { return c.category() == QChar::Other_Control || c.unicode() >= 0xfffe; });
}

/// Unpacks pictures as long as all of them together fit into memory: a small file can claim any
/// amount of pixels.
class Unpacker
{
public:
    QImage image(const QByteArray& base64, const QSize& size)
    {
        const qint64 limit = 2 * bytes(size) + PNG_EXTRAS;
        const auto png = HVUtils::uncompressed(QByteArray::fromBase64(base64), limit);
        if (!png) return {};
        QBuffer buffer;
        buffer.setData(*png);
        QImageReader reader(&buffer, "PNG");
        const QSize stored = reader.size();
        if (!HVUtils::isUsableImageSize(stored)) return {};
        if (m_budget.fetch_sub(bytes(stored)) < bytes(stored)) return {};
        return reader.read().convertToFormat(QImage::Format_ARGB32_Premultiplied);
    }

private:
    static qint64 bytes(const QSize& size) { return qint64(size.width()) * size.height() * 4; }

    std::atomic<qint64> m_budget = 2 * HVUtils::largestImageMemory();
};

int number(const QXmlStreamAttributes& attributes, const char* name)
{
    return attributes.value(QLatin1String(name)).toInt();
}

/// The place of a layer's pixels, which may reach over the edges of the document; nothing when both
/// don't fit into one picture.
std::optional<QRect> place(const QXmlStreamAttributes& attributes, const QSize& document)
{
    constexpr int farthest = HVUtils::MAXIMUM_IMAGE_SIDE;
    const QPoint corner(number(attributes, "x_offset"), number(attributes, "y_offset"));
    const QSize size(number(attributes, "width"), number(attributes, "height"));
    if (size.isEmpty()) return QRect();
    if (!HVUtils::isUsableImageSize(size)) return std::nullopt;
    if (qMax(corner.x(), corner.y()) > farthest) return std::nullopt;
    if (qMin(corner.x(), corner.y()) < -farthest) return std::nullopt;
    const QRect rect(corner, size);
    if (!HVUtils::isUsableImageSize(document)) return rect;
    const QRect both = rect | QRect(QPoint(0, 0), document);
    return HVUtils::isUsableImageSize(both.size()) ? std::optional(rect) : std::nullopt;
}

/// Reads a drawing while the pictures that it has already met are unpacked.
class Reader
{
public:
    explicit Reader(QIODevice* device)
        : m_xml(device)
    {
    }

    std::optional<Drawing> read()
    {
        while (!m_xml.atEnd())
            if (m_xml.readNext() == QXmlStreamReader::StartElement) readElement();
        if (m_xml.hasError()) {
            qDebug() << "Document" << m_xml.errorString();
            m_drawing.damaged = true;
        }
        takePictures();
        return m_found ? std::optional(std::move(m_drawing)) : std::nullopt;
    }

private:
    struct Picture
    {
        qsizetype layer;
        QRect rect;
        QFuture<QImage> image;
    };

    /// Elements count wherever they stand.
    void readElement()
    {
        if (m_xml.name() == u"layers" && !m_found) {
            readDocument(m_xml.attributes());
        } else if (m_xml.name() == u"layer" && m_found) {
            readLayer(m_xml.attributes());
        } else if (m_xml.name() == u"image" && !m_drawing.layers.isEmpty()) {
            readPicture(m_xml.attributes());
        } else if (m_xml.name() == u"vector" && !m_drawing.layers.isEmpty()) {
            const QString text = m_xml.readElementText();
            if (!m_xml.hasError())
                m_drawing.layers.last().overlay = QByteArray::fromBase64(text.toLatin1());
        }
    }

    void readDocument(const QXmlStreamAttributes& attributes)
    {
        m_found = true;
        m_drawing.size = QSize(number(attributes, "width"), number(attributes, "height"));
        m_drawing.dpi = number(attributes, "dpi");
        m_drawing.id = number(attributes, "id");
    }

    void readLayer(const QXmlStreamAttributes& attributes)
    {
        DrawingLayer layer;
        layer.name = attributes.value(QLatin1String("name")).toString();
        layer.visible = QVariant(attributes.value(QLatin1String("visible")).toString()).toBool();
        layer.opacity = attributes.value(QLatin1String("opacity")).toDouble();
        layer.type = number(attributes, "type");
        m_drawing.layers.append(layer);
    }

    void readPicture(const QXmlStreamAttributes& attributes)
    {
        const std::optional<QRect> rect = place(attributes, m_drawing.size);
        const QString text = m_xml.readElementText();
        if (rect == QRect()) return;
        if (m_xml.hasError() || !rect) {
            m_drawing.damaged = true;
            return;
        }
        const auto unpack = [this, text, size = rect->size()] {
            return m_unpacker.image(text.toLatin1(), size);
        };
        m_pictures.append({m_drawing.layers.size() - 1, *rect, QtConcurrent::run(unpack)});
    }

    void takePictures()
    {
        for (Picture& picture : m_pictures) {
            DrawingLayer& layer = m_drawing.layers[picture.layer];
            layer.image = picture.image.takeResult();
            layer.rect = picture.rect;
            if (layer.image.isNull()) m_drawing.damaged = true;
        }
    }

    QXmlStreamReader m_xml;
    Drawing m_drawing;
    bool m_found = false;
    Unpacker m_unpacker;
    QList<Picture> m_pictures;
};

} // namespace

bool Drawing::isFileName(const QString& fileName)
{
    return fileName.endsWith("." + SUFFIX);
}

bool Drawing::write(QIODevice* device) const
{
    QList<QFuture<QByteArray>> pictures;
    for (const DrawingLayer& layer : layers)
        pictures.append(QtConcurrent::run(packed, layer.image));

    QXmlStreamWriter xml(device);
    xml.setAutoFormatting(true);
    xml.writeStartDocument();
    xml.writeStartElement("document");
    xml.writeStartElement("layers");
    xml.writeAttribute("width", QString::number(size.width()));
    xml.writeAttribute("height", QString::number(size.height()));
    xml.writeAttribute("dpi", QString::number(dpi));
    xml.writeAttribute("id", QString::number(id));
    bool complete = true;
    for (const DrawingLayer& layer : layers) {
        xml.writeStartElement("layer");
        xml.writeAttribute("name", withoutControls(layer.name));
        xml.writeAttribute("visible", layer.visible ? "true" : "false");
        xml.writeAttribute("opacity", QString::number(layer.opacity, 'g', 15));
        xml.writeAttribute("type", QString::number(layer.type));

        xml.writeStartElement("image");
        xml.writeAttribute("x_offset", QString::number(layer.rect.x()));
        xml.writeAttribute("y_offset", QString::number(layer.rect.y()));
        xml.writeAttribute("width", QString::number(layer.rect.width()));
        xml.writeAttribute("height", QString::number(layer.rect.height()));
        // Past the writer, which would look at each of many million characters.
        xml.writeCharacters(QString());
        const QByteArray picture = pictures.takeFirst().takeResult();
        complete = device->write(picture) == picture.size() && complete;
        xml.writeEndElement();

        xml.writeTextElement("vector", QString::fromLatin1(layer.overlay.toBase64()));
        xml.writeEndElement();
    }
    xml.writeEndDocument();
    return complete && !xml.hasError();
}

std::optional<Drawing> Drawing::read(QIODevice* device)
{
    return Reader(device).read();
}
