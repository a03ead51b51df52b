#include "hv_utils/hvu_xml.h"

#include "hv_utils/hvu_file.h"

#include <QXmlStreamReader>

namespace HVUtils {

/// Graphs, the deepest of our files, nest up to 100 deep with two elements each. Trees are
/// destroyed by recursion, and searches below every element get slow in deep ones.
static constexpr int MAXIMUM_XML_DEPTH = 300;

static bool isShallow(const QByteArray& data)
{
    QXmlStreamReader reader(data);
    int depth = 0;
    while (!reader.atEnd()) {
        const auto token = reader.readNext();
        if (token == QXmlStreamReader::StartElement && ++depth > MAXIMUM_XML_DEPTH) return false;
        if (token == QXmlStreamReader::EndElement) --depth;
    }
    return !reader.hasError();
}

std::optional<QDomDocument> parsedXml(const QByteArray& data)
{
    QDomDocument document;
    if (!isShallow(data) || !document.setContent(data)) return std::nullopt;
    return document;
}

std::optional<QDomDocument> parsedXmlFile(const QString& path)
{
    return parsedXml(contentOf(path, MOST_TEXT));
}

QDomElement firstDescendant(const QDomElement& top, const QString& name)
{
    QDomElement element = top.firstChildElement();
    while (!element.isNull() && element.tagName() != name) {
        QDomElement next = element.firstChildElement();
        while (next.isNull() && element != top) {
            next = element.nextSiblingElement();
            element = element.parentNode().toElement();
        }
        element = next;
    }
    return element;
}

QString toText(float value)
{
    return QString::number(double(value), 'g', 6);
}

} // namespace HVUtils
