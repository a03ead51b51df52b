#pragma once

#include <QBasicTimer>
#include <QImage>
#include <QObject>
#include <QRect>

class QKeyEvent;
class Text;

/// The blinking caret in a text that somebody else owns. It turns keys into edits of that text and
/// asks its owner to draw it.
class TextCursor : public QObject
{
    Q_OBJECT

public:
    explicit TextCursor(QObject* parent = nullptr);

    int pos() const { return m_position; }
    Text* text() const { return m_text; }
    bool isActivated() const { return m_activated; }

    /// A caret that stands before the end of the new text moves to its end.
    void setText(Text* text);
    /// Erases the caret at its old place; it shows at the new one with the next blink.
    int setPos(int position);
    int moveRight(int count) { return setPos(m_position + count); }
    int moveLeft(int count) { return setPos(m_position - count); }
    /// Moves between the characters of the line there, to the place nearest to the document point.
    void moveCursor(const QPoint& point);
    void setActivated(bool on);
    /// Puts characters in at the caret, which moves behind them.
    void insert(const QString& characters);

    /// As large as the last character before `index`; the caret stands at its right edge.
    QRect lastCharserRect(int index) const;
    void redrawCursor();
    void keyPressEvent(QKeyEvent* event);

signals:
    void drawCursor(QImage image, QRect rect);

protected:
    void timerEvent(QTimerEvent* event) override;

private:
    void typeText(const QKeyEvent& event);
    int lineStart(int position) const;
    int lineEnd(int position) const;
    void moveToLine(int start);

    Text* m_text = nullptr;
    int m_position = 0;
    bool m_activated = false;
    QBasicTimer m_timer;
    bool m_blinkPhase = false;
};
