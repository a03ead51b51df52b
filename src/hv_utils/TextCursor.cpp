#include "hv_utils/TextCursor.h"

#include "hv_utils/Text.h"

#include <QFontMetrics>
#include <QKeyEvent>
#include <QTimerEvent>

namespace {

constexpr int BLINK_INTERVAL = 1000;

/// Measures parts of a text as they are laid out in its box.
struct Layout
{
    QFontMetrics metrics;
    int alignment;
    QRect box;

    QRect place(const QString& part) const { return metrics.boundingRect(box, alignment, part); }
};

/// Characters outside the basic plane take two places, which the caret never parts.
bool isPairAt(const QString& text, int position)
{
    return position >= 0 && position + 1 < text.size() && text.at(position).isHighSurrogate() &&
           text.at(position + 1).isLowSurrogate();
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
    if (!m_text) return;
    const int length = int(m_text->text().size());
    for (int i = 0; i < length; ++i) {
        if (lastCharserRect(i).contains(point)) {
            setPos(i);
            return;
        }
    }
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
    const QString before = m_text->text().left(index);
    const QFontMetrics metrics(m_text->font());
    const int alignment = int(m_text->alignment());

    Layout layout{metrics, alignment, m_text->linesRect()};
    layout.box.setHeight(metrics.boundingRect(QRect(), alignment, before).height());

    const qsizetype line = before.count('\n');
    const QRect cells = layout.place(before);
    const QRect wholeLine = layout.place(m_text->text().section('\n', line, line) + '\n');
    const int right = wholeLine.left() + metrics.horizontalAdvance(before.section('\n', -1));

    const bool atLineStart = before.endsWith('\n');
    const QRect cell = layout.place(atLineStart ? QStringLiteral("1") : before.right(1));
    const int left = atLineStart ? right : right - (cell.right() - cell.left());
    return QRect(QPoint(left, cells.bottom() - (cell.bottom() - cell.top())),
                 QPoint(right, cells.bottom()));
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
    case Qt::Key_Backspace:
        if (m_position > 0) {
            const int count = isPairAt(content, m_position - 2) ? 2 : 1;
            moveLeft(count);
            m_text->remove(m_position, count);
        }
        break;
    case Qt::Key_Delete:
        m_text->remove(m_position, isPairAt(content, m_position) ? 2 : 1);
        break;
    case Qt::Key_Return:
    case Qt::Key_Enter:
        insert("\n");
        break;
    case Qt::Key_Left:
        moveLeft(isPairAt(content, m_position - 2) ? 2 : 1);
        break;
    case Qt::Key_Right:
        moveRight(isPairAt(content, m_position) ? 2 : 1);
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
    const int x = lastCharserRect(m_position).right();
    const auto distance = [&](int position) {
        return std::abs(lastCharserRect(position).right() - x);
    };
    int nearest = start;
    for (int i = start; i <= lineEnd(start); ++i)
        if (!isPairAt(content, i - 1) && distance(i) < distance(nearest)) nearest = i;
    setPos(nearest);
}
