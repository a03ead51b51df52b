// Makes the pictures of the style file and the entries that name them:
//   make_pictures RESOURCES ICONS TARGET COMPILED [SHEET.png [ZOOM]]
// RESOURCES holds palette.tsv, pictures.tsv and drawings/, ICONS the installed icon theme.
// TARGET receives pictures/*.png, pictures.xml and palette.xml. pictures.tsv explains its columns.
// COMPILED receives the few pictures that become part of the program itself.
// SHEET.png shows all of them side by side.

#include "Sheet.h"

#include <QBuffer>
#include <QDir>
#include <QFile>
#include <QGuiApplication>
#include <QHash>
#include <QImage>
#include <QPainter>
#include <QRegularExpression>
#include <QSvgRenderer>
#include <QXmlStreamWriter>

#include <cstdio>
#include <stdexcept>

namespace {

using Colours = QHash<QString, QColor>;

struct Error : std::runtime_error
{
    explicit Error(const QString& text)
        : std::runtime_error(text.toStdString())
    {
    }
};

QByteArray contentsOf(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) throw Error("cannot read " + path);
    return file.readAll();
}

/// The rows of a table below its first line; lines that start with '#' are remarks.
QList<QStringList> rowsOf(const QString& path, int columns)
{
    QList<QStringList> rows;
    const QStringList lines = QString::fromUtf8(contentsOf(path)).split('\n', Qt::SkipEmptyParts);
    bool heading = true;
    for (const QString& line : lines) {
        if (line.startsWith('#')) continue;
        if (!std::exchange(heading, false)) rows.append(line.split('\t'));
        if (!rows.isEmpty() && rows.last().size() < columns)
            throw Error(path + ": too few columns in \"" + line + '"');
    }
    return rows;
}

class StyleWriter
{
public:
    explicit StyleWriter(const QString& path)
        : m_file(path)
    {
        if (!m_file.open(QIODevice::WriteOnly)) throw Error("cannot write " + path);
        m_xml.setDevice(&m_file);
        m_xml.setAutoFormatting(true);
        m_xml.writeStartDocument();
        m_xml.writeStartElement("hvstyle");
    }
    ~StyleWriter() { m_xml.writeEndDocument(); }

    using Attributes = QList<std::pair<QString, QString>>;

    void add(const QString& element, const Attributes& attributes,
             const QList<Attributes>& colours = {})
    {
        start(element, attributes);
        for (const Attributes& colour : colours) {
            start("color", colour);
            m_xml.writeEndElement();
        }
        m_xml.writeEndElement();
    }

private:
    void start(const QString& element, const Attributes& attributes)
    {
        m_xml.writeStartElement(element);
        for (const auto& [name, value] : attributes) m_xml.writeAttribute(name, value);
    }

    QFile m_file;
    QXmlStreamWriter m_xml;
};

/// Every colour of the palette becomes a colour "Palette.NAME", a pen "Pen.NAME" and a plain
/// gradient "Fill.NAME".
Colours makePalette(const QString& source, const QString& target)
{
    Colours palette;
    StyleWriter xml(target);
    for (const QStringList& row : rowsOf(source, 3)) {
        const QColor colour(row[1]);
        if (!colour.isValid()) throw Error("palette: " + row[0] + " is no colour");
        palette.insert(row[0], colour);
        xml.add("color", {{"id", "Palette." + row[0]}, {"rgba", row[1]}});
        xml.add("pen", {{"id", "Pen." + row[0]}, {"rgba", row[1]}, {"width", row[2]}});
        xml.add("linear_gradient", {{"id", "Fill." + row[0]}},
                {{{"rgba", row[1]}, {"at", "0"}}, {{"rgba", row[1]}, {"at", "1"}}});
    }
    return palette;
}

/// The palette as one picture sees it: "ink" is the colour of the picture's lines, and any name
/// may stand for another one.
Colours coloursOf(const QString& column, const Colours& palette)
{
    Colours colours = palette;
    const auto named = [&](const QString& name) {
        if (!palette.contains(name)) throw Error("no colour \"" + name + "\" in the palette");
        return palette.value(name);
    };
    for (const QString& word : column.split(' ', Qt::SkipEmptyParts)) {
        const qsizetype equals = word.indexOf('=');
        colours.insert(equals < 0 ? "ink" : word.left(equals), named(word.mid(equals + 1)));
    }
    return colours;
}

/// Icons of the theme carry a small style sheet for their colours, our drawings write "@NAME".
QByteArray coloured(QString svg, const Colours& colours)
{
    static const QHash<QString, QString> roles{{"Highlight", "focus"},
                                               {"Background", "window"},
                                               {"PositiveText", "positive"},
                                               {"NegativeText", "negative"},
                                               {"NeutralText", "mark"}};
    static const QRegularExpression rule(R"(\.ColorScheme-(\w+)\s*\{\s*color:\s*([^;}\s]+))");
    static const QRegularExpression name("@(\\w+)");

    QString result;
    qsizetype end = 0;
    const auto replaceAll = [&](const QRegularExpression& expression, int group, auto colourName) {
        result.clear();
        end = 0;
        for (auto matches = expression.globalMatch(svg); matches.hasNext();) {
            const QRegularExpressionMatch match = matches.next();
            const QString wanted = colourName(match.captured(1));
            if (!colours.contains(wanted))
                throw Error("no colour \"" + wanted + "\" in the palette");
            result += svg.mid(end, match.capturedStart(group) - end) + colours.value(wanted).name();
            end = match.capturedEnd(group);
        }
        svg = result + svg.mid(end);
    };
    replaceAll(rule, 2, [](const QString& role) { return roles.value(role, "ink"); });
    replaceAll(name, 0, [](const QString& colour) { return colour; });
    return svg.toUtf8();
}

QStringList layersOf(const QString& column)
{
    return column == "-" ? QStringList() : column.split(' ', Qt::SkipEmptyParts);
}

/// Paints one layer, "SOURCE:CHANGE:CHANGE...", in the middle of the picture.
void paintLayer(QPainter& painter, QSize size, const QString& layer, const Colours& colours,
                const QString& drawings, const QString& icons)
{
    const QStringList words = layer.split(':');
    const QString& source = words.first();
    const QString path = (source.contains('/') ? icons : drawings) + '/' + source + ".svg";
    QSvgRenderer renderer(coloured(QString::fromUtf8(contentsOf(path)), colours));
    if (!renderer.isValid()) throw Error(path + " is no drawing");

    QSizeF extent = renderer.viewBoxF().size();
    QPointF shift;
    QTransform turn;
    qreal opacity = 1;
    for (const QString& word : words.mid(1)) {
        static const QRegularExpression offset("^([+-][\\d.]+)([+-][\\d.]+)$");
        const QRegularExpressionMatch match = offset.match(word);
        if (match.hasMatch())
            shift = QPointF(match.captured(1).toDouble(), match.captured(2).toDouble());
        else if (word == "x" || word == "y")
            turn.scale(word == "x" ? -1 : 1, word == "x" ? 1 : -1);
        else if (word.startsWith('='))
            extent.scale(word.mid(1).toDouble(), word.mid(1).toDouble(), Qt::KeepAspectRatio);
        else if (word.endsWith('%'))
            opacity = word.chopped(1).toDouble() / 100;
        else if (word.toInt() != 0)
            turn.rotate(word.toInt());
        else
            throw Error("unknown change \"" + word + '"');
    }

    // Whole pixels keep the drawing's grid.
    const QPointF corner(std::ceil((size.width() - extent.width()) / 2),
                         std::ceil((size.height() - extent.height()) / 2));
    const QPointF middle = QPointF(extent.width(), extent.height()) / 2;
    painter.save();
    painter.setOpacity(opacity);
    painter.translate(corner + shift + middle);
    painter.setTransform(turn, true);
    renderer.render(&painter, QRectF(-middle, extent));
    painter.restore();
}

/// The picture with a line of one pixel around all that it shows, so that it is seen on any ground.
QImage rimmed(const QImage& picture, const QColor& colour)
{
    QImage rim(picture.size(), picture.format());
    const auto alphaAt = [&](int x, int y) {
        return picture.valid(x, y) ? qAlpha(picture.pixel(x, y)) : 0;
    };
    for (int y = 0; y < rim.height(); ++y) {
        for (int x = 0; x < rim.width(); ++x) {
            const int beside = std::max({alphaAt(x - 1, y), alphaAt(x + 1, y), alphaAt(x, y - 1),
                                         alphaAt(x, y + 1), alphaAt(x, y)});
            const int across = std::max({alphaAt(x - 1, y - 1), alphaAt(x + 1, y - 1),
                                         alphaAt(x - 1, y + 1), alphaAt(x + 1, y + 1)});
            QColor pixel = colour;
            pixel.setAlpha(std::min(255, std::max(beside, across * 6 / 10) * 3 / 2));
            rim.setPixel(x, y, qPremultiply(pixel.rgba()));
        }
    }
    QPainter(&rim).drawImage(0, 0, picture);
    return rim;
}

QImage pictureOf(const QStringList& row, const Colours& colours, const QString& drawings,
                 const QString& icons, int zoom)
{
    const QStringList sides = row[1].split('x');
    const QSize size(sides.first().toInt(), sides.last().toInt());
    QImage picture(size * zoom, QImage::Format_ARGB32_Premultiplied);
    if (picture.isNull()) throw Error("\"" + row[1] + "\" is no size");
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    painter.scale(zoom, zoom);
    for (const QString& layer : layersOf(row[3]))
        paintLayer(painter, size, layer, colours, drawings, icons);
    painter.end();
    for (int line = 0; line < zoom && colours.contains("rim"); ++line)
        picture = rimmed(picture, colours.value("rim"));
    return picture;
}

/// Leaves a file alone that is the same already, so that programs are not linked anew.
void save(const QImage& picture, const QString& path)
{
    QByteArray bytes;
    QBuffer buffer(&bytes);
    buffer.open(QIODevice::WriteOnly);
    picture.save(&buffer, "PNG");
    QFile file(path);
    if (file.open(QIODevice::ReadOnly) && file.readAll() == bytes) return;
    file.close();
    if (!file.open(QIODevice::WriteOnly) || file.write(bytes) != bytes.size())
        throw Error("cannot write its file");
}

QList<SheetPicture> makePictures(const QString& resources, const QString& icons,
                                 const QString& target, const QString& compiled,
                                 const Colours& palette)
{
    QDir(target + "/pictures").removeRecursively();
    for (const QString& folder : {target + "/pictures", compiled}) QDir().mkpath(folder);
    StyleWriter xml(target + "/pictures.xml");
    xml.add("prefix", {{"id", "Pictures.folder"}, {"path", "pictures/"}});

    QList<SheetPicture> pictures;
    for (const QStringList& row : rowsOf(resources + "/pictures.tsv", 4)) {
        const QString& key = row[0];
        try {
            const Colours colours = coloursOf(row[2], palette);
            const auto drawn = [&](int zoom) {
                return pictureOf(row, colours, resources + "/drawings", icons, zoom);
            };
            const QImage picture = drawn(1);
            const bool partOfProgram = key.startsWith(":/");
            const QString path =
                partOfProgram ? compiled + key.mid(1) : target + "/pictures/" + key;
            save(picture, path + ".png");
            if (!partOfProgram) {
                save(drawn(2), path + "@2x.png"); // for doubled screens
                xml.add("image",
                        {{"id", key}, {"prefix", "Pictures.folder"}, {"name", key + ".png"}});
            }
            pictures.append({key, picture, colours.value("on", palette.value("window")),
                             colours.contains("rim")});
        } catch (const Error& error) {
            throw Error("picture " + key + ": " + error.what());
        }
    }
    return pictures;
}

} // namespace

int main(int argc, char* argv[])
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_LOGGING_RULES", "default.warning=false");
    const QGuiApplication application(argc, argv);
    const QStringList arguments = application.arguments();
    if (arguments.size() < 5) {
        std::fputs("usage: make_pictures RESOURCES ICONS TARGET COMPILED [SHEET.png [ZOOM]]\n",
                   stderr);
        return 2;
    }
    try {
        const QString &resources = arguments[1], &icons = arguments[2], &target = arguments[3];
        const Colours palette = makePalette(resources + "/palette.tsv", target + "/palette.xml");
        const QList<SheetPicture> pictures =
            makePictures(resources, icons, target, arguments[4], palette);
        if (arguments.size() > 5) {
            const int zoom = std::max(1, arguments.value(6).toInt());
            if (!sheetOf(pictures, zoom).save(arguments[5]))
                throw Error("cannot write " + arguments[5]);
        }
    } catch (const Error& error) {
        std::fprintf(stderr, "make_pictures: error: %s\n", error.what());
        return 1;
    }
    return 0;
}
