/*
 * Turns style elements into typed variants by reading their attributes. Pens build on the colour
 * parser, while gradients and connecting lines run the colour and pen parsers on their child
 * elements. Gradient stops and images may name a key of the style table, so that entry has to be
 * in the table before the element that refers to it is parsed. The parsers keep no state between
 * calls and only read the table.
 */
#include "style/HVTagParser.h"

#include "hv_utils/hvu_resources.h"
#include "style/ConnectingLine.h"
#include "style/HVStyleConfig.h"
#include "style/XmlStanza.h"

#include <QDebug>
#include <QFileInfo>
#include <QFont>
#include <QLinearGradient>
#include <QPen>
#include <QPixmap>
#include <QRegularExpression>
#include <QSize>

namespace {

QString attribute(const XmlStanza& element, const QString& name)
{
    return element.tag().attrs().attr(name).value;
}

/// Piece `index` of a list of numbers between commas, semicolons or blanks.
int numberAt(const QString& text, int index)
{
    static const QRegularExpression separator("[,; ]");
    // Neighbouring separators count as one: in "255, 0, 0, 128" index 3 yields 128, although a
    // comma and a blank stand between the numbers. A missing piece becomes 0.
    return text.section(separator, index, index, QString::SectionSkipEmpty).toInt();
}

bool isYes(const QString& text)
{
    // Any other text, even an empty one, means no; HVTagBoolParser, in contrast, refuses words it
    // does not know.
    return QStringList{"true", "yes", "1"}.contains(text.toLower());
}

} // namespace

QVariant HVTagPrefixParser::parse(const XmlStanza& element, const HVStyleConfig&)
{
    const QString path = attribute(element, "path");
    return path.isEmpty() ? QVariant() : path;
}

QVariant HVTagSizeParser::parse(const XmlStanza& element, const HVStyleConfig&)
{
    const QString width = attribute(element, "width");
    const QString height = attribute(element, "height");
    if (width.isEmpty() || height.isEmpty()) return {};
    return QSize(width.toInt(), height.toInt());
}

QVariant HVTagFontParser::parse(const XmlStanza& element, const HVStyleConfig&)
{
    // Starts as the application's default font, so an attribute left out keeps that font's setting
    // and the result is a font even for an element without attributes.
    QFont font;
    const QString name = attribute(element, "name");
    const QString size = attribute(element, "size");
    const QString type = attribute(element, "type");
    if (!name.isEmpty()) font.setFamily(name);
    if (!size.isEmpty()) font.setPixelSize(size.toInt());
    if (type.contains('b')) font.setWeight(QFont::Bold);
    if (type.contains('i')) font.setItalic(true);
    if (type.contains('u')) font.setUnderline(true);
    return font;
}

QVariant HVTagColorParser::parse(const XmlStanza& element, const HVStyleConfig&)
{
    const QString type = attribute(element, "type");
    const QString rgba = attribute(element, "rgba");
    const QString rgb = attribute(element, "rgb");
    if (rgba.isEmpty() && rgb.isEmpty()) return {};
    // When both attributes are given, rgba wins over rgb. The decimal form is split into numbers
    // here; for the others QColor itself reads "#333333" as well as a colour name, so a missing
    // type needs no case of its own.
    if (type == "dec") return rgba.isEmpty() ? parseRgbDec(rgb) : parseRgbaDec(rgba);
    if (!type.isEmpty() && type != "hex" && type != "name") return {};
    return QColor(rgba.isEmpty() ? rgb : rgba);
}

QColor HVTagColorParser::parseRgbaDec(const QString& text) const
{
    QColor color;
    color.setRgb(numberAt(text, 0), numberAt(text, 1), numberAt(text, 2), numberAt(text, 3));
    return color;
}

QColor HVTagColorParser::parseRgbDec(const QString& text) const
{
    QColor color;
    color.setRgb(numberAt(text, 0), numberAt(text, 1), numberAt(text, 2));
    return color;
}

QVariant HVTagPenParser::parse(const XmlStanza& element, const HVStyleConfig& config)
{
    const QVariant color = HVTagColorParser::parse(element, config);
    if (!color.isValid()) return {};
    // Width 0 is Qt's cosmetic pen, one pixel wide at any scale; it stays so unless a width
    // attribute follows.
    QPen pen(color.value<QColor>(), 0);

    const QString style = attribute(element, "style");
    if (!style.isEmpty()) {
        // The order has to match Qt::PenStyle, because the index is added to Qt::SolidLine: "dot"
        // is at 2 and gives 1 + 2 = 3, Qt::DotLine.
        static const QStringList styles{"solid", "dash", "dot", "dashdot", "dashdotdot"};
        const qsizetype index = styles.indexOf(style);
        if (index < 0) return {};
        pen.setStyle(Qt::PenStyle(Qt::SolidLine + index));
    }
    const QString width = attribute(element, "width");
    if (!width.isEmpty()) {
        bool isNumber = false;
        pen.setWidth(width.toInt(&isNumber));
        // A width that is not a whole number, such as "2.5", makes the entire pen invalid rather
        // than falling back to a default.
        if (!isNumber) return {};
    }
    return pen;
}

QVariant HVTagLinearGradientParser::parse(const XmlStanza& element, const HVStyleConfig& config)
{
    // Only the colour stops matter here; HVStyleValues::gradient() sets the end points when
    // something is painted.
    QLinearGradient gradient;
    HVTagColorParser colors;
    for (const XmlStanza& stop : element.childs()) {
        const QString at = attribute(stop, "at");
        // One child that is not a colour or has no position discards the whole gradient, not just
        // that stop.
        if (stop.tag().name() != "color" || at.isEmpty()) return {};
        const QString source = attribute(stop, "defined");
        // A "defined" key takes precedence over colour attributes on the same stop.
        const QVariant color =
            source.isEmpty() ? colors.parse(stop, config) : QVariant(config.value<QColor>(source));
        if (!color.isValid()) return {};
        gradient.setColorAt(at.toFloat(), color.value<QColor>());
    }
    return QVariant::fromValue(gradient);
}

QVariant HVTagImageParser::parse(const XmlStanza& element, const HVStyleConfig& config)
{
    const QString name = attribute(element, "name");
    const QString prefix = attribute(element, "prefix");
    if (name.isEmpty()) return {};
    // Without a prefix the name goes to QPixmap as it stands: neither the resources folder nor the
    // check for the file applies.
    if (prefix.isEmpty()) return QPixmap(name);

    const QString folder = config.value<QString>(prefix);
    if (folder.isEmpty()) {
        qDebug() << "Parsing image " << name << " prefix is empty";
        return {};
    }
    // The parts are joined without a separator, so the slash has to come from the entries, as in
    // "images/" and "brush.png".
    const QString file = HVUtils::resourcesFolder() + folder + name;
    if (!QFileInfo::exists(file)) {
        qDebug() << "file not found: " << file;
        return {};
    }
    return QPixmap(file);
}

QVariant HVTagConnectingLineParser::parse(const XmlStanza& element, const HVStyleConfig& config)
{
    ConnectingLine line(QPointF(0, 0), QPointF(0, 0), false, false);
    const XmlAttributes& attributes = element.tag().attrs();
    // Asking has() first leaves the line's own default in place when the attribute is absent; an
    // absent one would otherwise read as empty text and set 0.
    if (attributes.has("arrow_size"))
        line.setArrowLength(attribute(element, "arrow_size").toDouble());
    if (attributes.has("arc_radius"))
        line.setArcRadius(attribute(element, "arc_radius").toDouble());
    if (attributes.has("topbottom")) line.setTopBottom(isYes(attribute(element, "topbottom")));
    if (attributes.has("top_horisontal"))
        line.setBumpHorizontalLine(isYes(attribute(element, "top_horisontal")));

    HVTagPenParser pens;
    for (const XmlStanza& child : element.childs()) {
        if (child.tag().name() != "pen") continue;
        const QPen pen = pens.parse(child, config).value<QPen>();
        // The name attribute decides the pen's role, so the order of the children does not matter;
        // if a name is repeated, the later pen is set last.
        if (attribute(child, "name") == "pen_arrow") line.setPenArrow(pen);
        if (attribute(child, "name") == "pen_line") line.setPenLine(pen);
    }
    return QVariant::fromValue(line);
}

QVariant HVTagBoolParser::parse(const XmlStanza& element, const HVStyleConfig&)
{
    static const QStringList yes{"true", "1", "yes", "on", "enabled", "enable"};
    static const QStringList no{"0", "false", "no", "off", "disabled", "disable"};
    const QString value = attribute(element, "value").toLower();
    if (yes.contains(value)) return true;
    if (no.contains(value)) return false;
    return {};
}
