#include "tools/text/ComposedLetters.h"

#include "hv_utils/Text.h"
#include "hv_utils/TextCursor.h"

#include <QFontMetrics>
#include <QPainter>
#include <QTextFormat>

static QRect cell(Text text, int place)
{
    TextCursor caret;
    caret.setText(&text);
    return caret.lastCharserRect(std::max(place, 0));
}

Text ComposedLetters::in(const Text& text, int place) const
{
    Text result = text;
    result.insert(place, m_letters);
    return result;
}

QRect ComposedLetters::caretCell(const Text& text, int place) const
{
    for (const QInputMethodEvent::Attribute& part : m_look)
        if (part.type == QInputMethodEvent::Cursor) return cell(text, place + part.start);
    return cell(text, place + int(m_letters.size()));
}

void ComposedLetters::underline(QPainter* painter, const Text& text, int place,
                                int leastWidth) const
{
    const QFontMetrics metrics(text.font());
    const int fromBottom = metrics.descent() - metrics.underlinePos();
    const auto underlinePart = [&](int start, int length, int thickness) {
        const int end = std::min(start + length, int(m_letters.size()));
        for (int i = start + 1; i <= end; ++i) {
            const QRect letter = cell(text, place + i);
            painter->fillRect(letter.left(), letter.bottom() - fromBottom, letter.width(),
                              thickness, text.color());
        }
    };
    const int width = std::max(metrics.lineWidth(), leastWidth);
    underlinePart(0, int(m_letters.size()), width);
    for (const QInputMethodEvent::Attribute& part : m_look) {
        const bool isNext =
            part.type == QInputMethodEvent::TextFormat &&
            part.value.value<QTextFormat>().hasProperty(QTextFormat::BackgroundBrush);
        if (isNext) underlinePart(part.start, part.length, 2 * width);
    }
}
