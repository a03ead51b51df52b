#include "hv_utils/TextCursor.h"

#include "hv_utils/Text.h"
#include "hv_utils/hvu_characters.h"
#include "hv_utils/hvu_rounding.h"

#include <QFontMetrics>
#include <QKeyEvent>
#include <QTextBoundaryFinder>
#include <QTextLayout>
#include <QTimerEvent>

namespace {

constexpr int BLINK_INTERVAL = 1000;

/// A text laid out as it is drawn. It tells where the caret stands between the characters.
class CaretPlaces
{
public:
    explicit CaretPlaces(const Text& text)
        : m_corner(text.linesRect().topLeft())
        , m_layout(text.text().replace('\n', QChar::LineSeparator), text.font())
    {
        const int width = text.linesRect().width();
        const double leading = QFontMetricsF(text.font()).leading();
        double top = 0;
        m_layout.beginLayout();
        for (QTextLine line = m_layout.createLine(); line.isValid(); line = m_layout.createLine()) {
            line.setLineWidth(ENDLESS);
            line.setPosition({indent(line, text.alignment(), width), top});
            // Drawn lines are as high as rect() says. height() rounds that up.
            top = std::ceil(line.rect().bottom() + leading);
        }
        m_layout.endLayout();
    }

    /// As wide as the character before the place, which is at its right edge.
    QRect cell(int place) const
    {
        const QTextLine line = m_layout.lineForTextPosition(place);
        const int before = std::max(m_layout.previousCursorPosition(place), line.textStart());
        const double x = line.cursorToX(place);
        const int width = HVUtils::roundHalfUp(std::abs(x - line.cursorToX(before)));
        const QPoint end = HVUtils::toPoint4({x, line.y()});
        return {m_corner + end - QPoint(width, 0),
                QSize(width + 1, HVUtils::roundHalfUp(line.height()))};
    }

    int placeAt(const QPoint& point) const
    {
        return nearestIn(lineAt(point.y()), point.x() - m_corner.x() + 0.5);
    }

    /// In the line that begins at `start`, the place above or below another one.
    int placeBeside(int place, int start) const
    {
        const double x = m_layout.lineForTextPosition(place).cursorToX(place);
        return nearestIn(m_layout.lineForTextPosition(start), x);
    }

private:
    static double indent(const QTextLine& line, Qt::Alignment alignment, int width)
    {
        if (alignment & Qt::AlignHCenter) return (width - line.horizontalAdvance()) / 2;
        if (!(alignment & Qt::AlignRight)) return 0;
        // Blanks at the end of a Hebrew line hang out to the left.
        return width - std::max(line.horizontalAdvance(), line.cursorToX(line.textStart()));
    }

    QTextLine lineAt(int y) const
    {
        int line = m_layout.lineCount() - 1;
        while (line > 0 && m_corner.y() + m_layout.lineAt(line).y() > y) --line;
        return m_layout.lineAt(line);
    }

    /// Before or behind the letter there. Qt's own nearest place is the text's end at letters with
    /// marks, and in another line beside a Hebrew one.
    int nearestIn(const QTextLine& line, double x) const
    {
        const bool isLast = line.lineNumber() == m_layout.lineCount() - 1;
        const int end = line.textStart() + line.textLength() - (isLast ? 0 : 1);
        int before =
            std::clamp(line.xToCursor(x, QTextLine::CursorOnCharacter), line.textStart(), end);
        if (!m_layout.isValidCursorPosition(before))
            before = m_layout.previousCursorPosition(before);
        const int behind = std::min(m_layout.nextCursorPosition(before), end);
        const auto distance = [&](int place) { return std::abs(line.cursorToX(place) - x); };
        return distance(behind) < distance(before) ? behind : before;
    }

    static constexpr int ENDLESS = 1 << 24;

    QPoint m_corner;
    QTextLayout m_layout;
};

/// What is seen as one character, such as a letter with its accent, may take several places, which
/// the caret never parts.
QTextBoundaryFinder charactersFrom(const QString& text, int position)
{
    QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, text);
    finder.setPosition(position);
    return finder;
}

int lengthBefore(const QString& text, int position)
{
    return position > 0 ? position - int(charactersFrom(text, position).toPreviousBoundary()) : 0;
}

int lengthAfter(const QString& text, int position)
{
    return position < text.size() ? int(charactersFrom(text, position).toNextBoundary()) - position
                                  : 0;
}

/// A letter's marks go one by one, as they were typed. Emoji go as a whole.
int lengthToErase(const QString& text, int position)
{
    const int whole = lengthBefore(text, position);
    const QList<uint> signs = text.sliced(position - whole, whole).toUcs4();
    const bool isLetter = !signs.isEmpty() && QChar::isLetter(signs.first()) &&
                          !HVUtils::isVariationSelector(signs.last());
    if (!isLetter) return whole;
    return QChar::requiresSurrogates(signs.last()) ? 2 : 1;
}

bool isPrintable(const QString& typed)
{
    return !typed.isEmpty() && std::all_of(typed.begin(), typed.end(), [](QChar character) {
        return character.isPrint() || character.isSurrogate() ||
               character.category() == QChar::Other_Format;
    });
}

} // namespace

TextCursor::TextCursor(QObject* parent)
    : QObject(parent)
{
}

void TextCursor::setText(Text* text)
{
    m_text = text;
    if (m_text) m_position = std::max(m_position, int(m_text->text().size()));
}

int TextCursor::setPos(int position)
{
    m_blinkPhase = false;
    redrawCursor();
    m_position = std::max(position, 0);
    if (m_text) m_position = std::min(m_position, int(m_text->text().size()));
    return m_position;
}

void TextCursor::moveCursor(const QPoint& point)
{
    if (m_text) setPos(CaretPlaces(*m_text).placeAt(point));
}

void TextCursor::setActivated(bool on)
{
    m_timer.stop();
    m_activated = on;
    if (on) m_timer.start(BLINK_INTERVAL, this);
}

QRect TextCursor::lastCharserRect(int index) const
{
    if (!m_text) return {};
    // Its owner may have made the text shorter.
    return CaretPlaces(*m_text).cell(std::min(index, int(m_text->text().size())));
}

void TextCursor::redrawCursor()
{
    const QRect cell = lastCharserRect(m_position);
    if (cell.height() > 0) {
        QImage image(1, cell.height(), QImage::Format_ARGB32_Premultiplied);
        image.fill(m_blinkPhase ? Qt::black : Qt::transparent);
        emit drawCursor(image, QRect(cell.right() - 1, cell.top(), 1, cell.height()));
    }
    m_blinkPhase = !m_blinkPhase;
}

void TextCursor::timerEvent(QTimerEvent* event)
{
    if (event->timerId() == m_timer.timerId()) redrawCursor();
}

void TextCursor::keyPressEvent(QKeyEvent* event)
{
    if (!event || !m_text) return;
    const QString content = m_text->text();
    // Its owner may have made the text shorter.
    m_position = std::min(m_position, int(content.size()));
    switch (event->key()) {
    case Qt::Key_Backspace: {
        const int count = lengthToErase(content, m_position);
        moveLeft(count);
        m_text->remove(m_position, count);
        break;
    }
    case Qt::Key_Delete:
        m_text->remove(m_position, lengthAfter(content, m_position));
        break;
    case Qt::Key_Return:
    case Qt::Key_Enter:
        insert("\n");
        break;
    case Qt::Key_Left:
    case Qt::Key_Right:
        // Hebrew and Arabic go on to the left.
        if ((event->key() == Qt::Key_Right) != content.isRightToLeft()) {
            moveRight(lengthAfter(content, m_position));
        } else {
            moveLeft(lengthBefore(content, m_position));
        }
        break;
    case Qt::Key_Home:
        setPos(event->modifiers() & Qt::ControlModifier ? 0 : lineStart(m_position));
        break;
    case Qt::Key_End:
        setPos(event->modifiers() & Qt::ControlModifier ? int(content.size())
                                                        : lineEnd(m_position));
        break;
    case Qt::Key_Up:
        moveToLine(lineStart(lineStart(m_position) - 1));
        break;
    case Qt::Key_Down:
        moveToLine(lineEnd(m_position) + 1);
        break;
    default:
        typeText(*event);
    }
}

void TextCursor::typeText(const QKeyEvent& event)
{
    const Qt::KeyboardModifiers harmless =
        Qt::ShiftModifier | Qt::KeypadModifier | Qt::GroupSwitchModifier;
    if (event.modifiers() & ~harmless || !isPrintable(event.text())) return;
    insert(event.text());
}

void TextCursor::insert(const QString& characters)
{
    if (!m_text) return;
    m_position = std::min(m_position, int(m_text->text().size()));
    m_text->insert(m_position, characters);
    moveRight(int(characters.size()));
}

int TextCursor::lineStart(int position) const
{
    return position > 0 ? int(m_text->text().lastIndexOf('\n', position - 1)) + 1 : 0;
}

int TextCursor::lineEnd(int position) const
{
    const qsizetype end = m_text->text().indexOf('\n', position);
    return int(end < 0 ? m_text->text().size() : end);
}

/// To the place there that is nearest to being above or below this one. From the first line up and
/// from the last one down the way ends at the text's ends.
void TextCursor::moveToLine(int start)
{
    const QString content = m_text->text();
    if (start > content.size() || lineStart(m_position) == start) {
        setPos(start > content.size() ? int(content.size()) : 0);
        return;
    }
    setPos(CaretPlaces(*m_text).placeBeside(m_position, start));
}
