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
    Drawing drawing;
    bool found = false;
    Unpacker unpacker;
    struct Picture
    {
        qsizetype layer;
        QRect rect;
        QFuture<QImage> image;
    };
    QList<Picture> pictures;

    // Elements count wherever they stand.
    QXmlStreamReader xml(device);
    while (!xml.atEnd()) {
        if (xml.readNext() != QXmlStreamReader::StartElement) continue;
        const QXmlStreamAttributes attributes = xml.attributes();
        if (xml.name() == u"layers" && !found) {
            found = true;
            drawing.size = QSize(number(attributes, "width"), number(attributes, "height"));
            drawing.dpi = number(attributes, "dpi");
            drawing.id = number(attributes, "id");
        } else if (xml.name() == u"layer" && found) {
            DrawingLayer layer;
            layer.name = attributes.value(QLatin1String("name")).toString();
            layer.visible =
                QVariant(attributes.value(QLatin1String("visible")).toString()).toBool();
            layer.opacity = attributes.value(QLatin1String("opacity")).toDouble();
            layer.type = number(attributes, "type");
            drawing.layers.append(layer);
        } else if (xml.name() == u"image" && !drawing.layers.isEmpty()) {
            const std::optional<QRect> rect = place(attributes, drawing.size);
            const QString text = xml.readElementText();
            if (rect == QRect()) continue;
            if (xml.hasError() || !rect) {
                drawing.damaged = true;
                continue;
            }
            const auto unpack = [&unpacker, text, size = rect->size()] {
                return unpacker.image(text.toLatin1(), size);
            };
            pictures.append({drawing.layers.size() - 1, *rect, QtConcurrent::run(unpack)});
        } else if (xml.name() == u"vector" && !drawing.layers.isEmpty()) {
            const QString text = xml.readElementText();
            if (!xml.hasError())
                drawing.layers.last().overlay = QByteArray::fromBase64(text.toLatin1());
        }
    }
    if (xml.hasError()) {
        qDebug() << "Document" << xml.errorString();
        drawing.damaged = true;
    }
    for (Picture& picture : pictures) {
        DrawingLayer& layer = drawing.layers[picture.layer];
        layer.image = picture.image.takeResult();
        layer.rect = picture.rect;
        if (layer.image.isNull()) drawing.damaged = true;
    }
    if (!found) return std::nullopt;
    return drawing;
}
