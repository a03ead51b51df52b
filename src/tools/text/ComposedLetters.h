#pragma once

#include <QInputMethodEvent>

class QPainter;
class Text;

/// Letters that an input method shows while somebody types them, such as the sounds of a Chinese
/// word, until it writes what was chosen. They are seen in a text, and belong to none.
class ComposedLetters
{
public:
    using Look = QList<QInputMethodEvent::Attribute>;

    ComposedLetters() = default;
    ComposedLetters(const QString& letters, const Look& look)
        : m_letters(letters)
        , m_look(look)
    {
    }

    bool isEmpty() const { return m_letters.isEmpty(); }
    QString letters() const { return m_letters; }
    /// The text with them at a place.
    Text in(const Text& text, int place) const;
    /// The cell in that text at whose right edge the caret stands: the input method moves it among
    /// the letters.
    QRect caretCell(const Text& text, int place) const;
    /// Underlines them in that text, and twice as strongly those that are to be chosen next.
    void underline(QPainter* painter, const Text& text, int place, int leastWidth) const;

private:
    QString m_letters;
    Look m_look;
};
