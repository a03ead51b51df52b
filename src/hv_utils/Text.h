#pragma once

#include <QColor>
#include <QFont>
#include <QImage>
#include <QPoint>
#include <QRect>
#include <QString>

/// The content of a text layer: characters, font, alignment, colour and place in the document.
/// A plain value; copies are independent.
class Text
{
public:
    bool operator==(const Text&) const = default;

    QString text() const { return m_text; }
    void setText(const QString& text) { m_text = text; }
    void clear() { m_text.clear(); }
    void remove(int position, int count) { m_text.remove(position, count); }
    void insert(int position, const QString& text) { m_text.insert(position, text); }
    void insert(int position, const QChar& character) { m_text.insert(position, character); }

    QFont font() const { return m_font; }
    void setFont(const QFont& font) { m_font = font; }
    Qt::Alignment alignment() const { return m_alignment; }
    void setAlignment(Qt::Alignment alignment) { m_alignment = alignment; }
    QColor color() const { return m_color; }
    void setColor(const QColor& color) { m_color = color; }
    void setPosition(const QPoint& topLeft) { m_position = topLeft; }

    /// The text's box in the document; an empty text is as large as "_".
    QRect rect() const;
    /// The part of the box in which the lines are laid out. Beside it is room for letters that lean
    /// out of their cells, as those of italics do.
    QRect linesRect() const;
    /// The text drawn on transparent ground, to be placed at the top left of rect(); a null image
    /// for an empty text.
    QImage toImage() const;

private:
    QSize linesSize() const;
    int overhang() const;

    QString m_text;
    QFont m_font;
    Qt::Alignment m_alignment = Qt::AlignLeft;
    QPoint m_position{-1, -1};
    QColor m_color{0, 0, 0, 255};
};
