#include "tools/select/AIFile.h"

#include "hv_utils/hvu_file.h"

#include <QFileInfo>
#include <QRegularExpression>
#include <QSaveFile>
#include <QTextStream>

#include <array>

namespace {

/// Six significant digits, never with an exponent: readers would not know it for a number.
QString number(double value)
{
    constexpr int DIGITS = 6;
    constexpr double NOTHING = 0.0001;
    if (std::abs(value) < NOTHING) return "0";
    const int whole = int(std::floor(std::log10(std::abs(value)))) + 1;
    QString text = QString::number(value, 'f', std::max(0, DIGITS - whole));
    if (text.contains('.')) {
        while (text.endsWith('0')) text.chop(1);
        if (text.endsWith('.')) text.chop(1);
    }
    return text;
}

QString fileText(const QString& title, const QRectF& rect, const QString& body)
{
    const QString box = QStringList({number(rect.x()), number(rect.y()), number(rect.right()),
                                     number(rect.bottom())})
                            .join(' ');
    return QStringList({"%!PS-Adobe-3.0", "%%Creator: Halvorn", "%%Title: (" + title + ")",
                        "%%+ procset Adobe_IllustratorA_AI3 1.0 1", "%%BoundingBox: " + box,
                        "%%HiResBoundingBox: " + box, "%AI3_Cropmarks: " + box, "%%EndComments",
                        "%%BeginProlog", "%%EndProlog", "%%BeginSetup", "%%EndSetup"})
               .join('\n') +
           '\n' + body + "%%Trailer\n%%EOF\n";
}

/// The operators by how many points stand before them.
struct Operator
{
    int points;
    QRegularExpression pattern;
    void (*append)(QPainterPath& path, const std::array<QPointF, 3>& points);
};

const QList<Operator>& operators()
{
    const auto pattern = [](int numbers, const QString& letters) {
        return QRegularExpression(
            QString("(?:-?\\d+(?:\\.\\d+)?\\s+){%1}%2").arg(numbers).arg(letters));
    };
    static const QList<Operator> all = {
        {1, pattern(2, "m"), [](QPainterPath& path, const auto& at) { path.moveTo(at[0]); }},
        {1, pattern(2, "[lL]"), [](QPainterPath& path, const auto& at) { path.lineTo(at[0]); }},
        {2, pattern(4, "[vVyY]"),
         [](QPainterPath& path, const auto& at) { path.quadTo(at[0], at[1]); }},
        {3, pattern(6, "[cC]"),
         [](QPainterPath& path, const auto& at) { path.cubicTo(at[0], at[1], at[2]); }},
    };
    return all;
}

/// `height` is where the canvas's top lies in the file, seen from y = 0.
void readOperator(const QString& line, double height, QPainterPath& path)
{
    for (const Operator& candidate : operators()) {
        if (!candidate.pattern.match(line).hasMatch()) continue;
        QString copy = line;
        QTextStream numbers(&copy, QIODevice::ReadOnly);
        std::array<QPointF, 3> points;
        for (int i = 0; i < candidate.points; ++i) {
            double x = 0, y = 0;
            numbers >> x >> y;
            points[size_t(i)] = {x, height - y};
        }
        candidate.append(path, points);
        return;
    }
}

} // namespace

QString AIFile::pathToAIFormat(const QPainterPath& path, double height)
{
    if (path.isEmpty() || !path.elementAt(0).isMoveTo()) return {};
    const auto point = [height](const QPainterPath::Element& element) {
        return number(element.x) + ' ' + number(height - element.y);
    };
    QString text = "1 XR\n";
    for (int i = 0; i < path.elementCount(); ++i) {
        const QPainterPath::Element element = path.elementAt(i);
        if (element.isMoveTo()) {
            text += (i > 0 ? "n\n" : "") + point(element) + " m\n";
        } else if (element.isLineTo()) {
            text += point(element) + " l\n";
        } else if (element.isCurveTo() && i + 2 < path.elementCount()) {
            for (int last = i + 2; i <= last; ++i) text += point(path.elementAt(i)) + ' ';
            --i;
            text += " c\n";
        }
    }
    return text + "n\n";
}

bool AIFile::savePath(const QString& fileName, const QRectF& rect, const QPainterPath& path)
{
    QSaveFile file(fileName);
    if (!file.open(QIODevice::WriteOnly)) return false;
    const QString title = QFileInfo(fileName).fileName();
    file.write(fileText(title, rect, pathToAIFormat(path, rect.height())).toUtf8());
    return HVUtils::commit(&file);
}

bool AIFile::loadPath(const QString& fileName, QPainterPath& path)
{
    const QByteArray content = HVUtils::contentOf(fileName, HVUtils::MOST_TEXT);
    if (content.isEmpty()) return false;
    path = QPainterPath();
    static const QRegularExpression box(
        "%%BoundingBox\\s*:\\s*-?[\\d.]+\\s+(-?[\\d.]+)\\s+-?[\\d.]+\\s+(-?[\\d.]+)");
    std::optional<double> height;
    QTextStream text(content);
    for (QString line; text.readLineInto(&line);) {
        if (height) {
            readOperator(line, *height, path);
        } else if (const QRegularExpressionMatch match = box.match(line); match.hasMatch()) {
            height = match.captured(1).toDouble() + match.captured(2).toDouble();
        }
    }
    return true;
}
