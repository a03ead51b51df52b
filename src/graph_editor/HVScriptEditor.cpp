#include "graph_editor/HVScriptEditor.h"

#include "style/HVStyleValues.h"

#include <QPaintEvent>
#include <QTextBlock>

using namespace HVStyleValues;

/// The strip with the line numbers.
class HVScriptEditor::LineNumberArea : public QWidget
{
public:
    explicit LineNumberArea(HVScriptEditor* editor)
        : QWidget(editor)
        , m_editor(editor)
    {
    }
    QSize sizeHint() const override { return {m_editor->lineNumberAreaWidth(), 0}; }

protected:
    void paintEvent(QPaintEvent* event) override { m_editor->paintLineNumbers(event->rect()); }

private:
    HVScriptEditor* m_editor;
};

HVScriptEditor::HVScriptEditor(QWidget* parent)
    : QPlainTextEdit(parent)
    , m_lineNumberArea(new LineNumberArea(this))
    , m_highlighter(new HVScriptHighlighter(document()))
    , m_name(tr("Untitled.js"))
    , m_lineHighlightColor(color("HVScriptEditor.lineHighlightColor"))
{
    setAccessibleName(tr("Script"));
    // The widget style sets colours and font of its own when it first sees a widget.
    ensurePolished();
    m_lineNumberArea->ensurePolished();
    applyLooks();
    QPalette palette = m_lineNumberArea->palette();
    palette.setColor(QPalette::Window, color("HVScriptEditor.windowColor"));
    palette.setColor(QPalette::Text, color("HVScriptEditor.textColor"));
    palette.setColor(QPalette::HighlightedText, color("HVScriptEditor.highlightedTextColor"));
    m_lineNumberArea->setPalette(palette);
    setTabStopDistance(20);

    connect(this, &QPlainTextEdit::blockCountChanged, this,
            &HVScriptEditor::updateLineNumberAreaWidth);
    connect(this, &QPlainTextEdit::updateRequest, this, &HVScriptEditor::updateLineNumberArea);
    connect(this, &QPlainTextEdit::cursorPositionChanged, this,
            &HVScriptEditor::highlightCurrentLine);
    updateLineNumberAreaWidth();
    highlightCurrentLine();
}

void HVScriptEditor::setHighlighter(const HVScriptHighlighter* other)
{
    *m_highlighter = *other;
    applyLooks();
}

void HVScriptEditor::applyLooks()
{
    QPalette palette = this->palette();
    palette.setBrush(QPalette::Base, m_highlighter->textFormat.background());
    palette.setBrush(QPalette::Text, m_highlighter->textFormat.foreground());
    setPalette(palette);
    // All texts of the program are measured in pixels.
    QFont font = m_highlighter->font;
    if (font.pointSize() > 0) font.setPixelSize(font.pointSize());
    font.setLetterSpacing(QFont::AbsoluteSpacing, 0);
    setFont(font);
}

// Line numbers.

int HVScriptEditor::lineNumberAreaWidth() const
{
    if (!areLineNumbersVisible()) return 0;
    return fontMetrics().horizontalAdvance(QString::number(std::max(1000, 10 * blockCount())));
}

void HVScriptEditor::updateLineNumberAreaWidth()
{
    const int width = lineNumberAreaWidth();
    if (viewportMargins().left() != width) setViewportMargins(width, 0, 0, 0);
    const QRect contents = contentsRect();
    m_lineNumberArea->setGeometry(contents.left(), contents.top(), width, contents.height());
}

void HVScriptEditor::updateLineNumberArea(const QRect& rect, int dy)
{
    if (dy != 0)
        m_lineNumberArea->scroll(0, dy);
    else
        m_lineNumberArea->update(0, rect.y(), m_lineNumberArea->width(), rect.height());
}

void HVScriptEditor::resizeEvent(QResizeEvent* event)
{
    QPlainTextEdit::resizeEvent(event);
    updateLineNumberAreaWidth();
}

void HVScriptEditor::changeEvent(QEvent* event)
{
    QPlainTextEdit::changeEvent(event);
    if (event->type() == QEvent::FontChange) updateLineNumberAreaWidth();
}

void HVScriptEditor::paintLineNumbers(const QRect& rect)
{
    QPainter painter(m_lineNumberArea);
    const QPalette colors = m_lineNumberArea->palette();
    const int width = m_lineNumberArea->width();
    painter.fillRect(m_lineNumberArea->rect(), colors.window());
    painter.setPen(palette().color(QPalette::Text));
    painter.drawLine(width - 1, 0, width - 1, m_lineNumberArea->height() - 1);
    painter.setFont(font());

    constexpr int GAP = 4; // between numbers and line: there is room for a digit more
    const int cursorLine = m_currentLineHighlighted ? textCursor().blockNumber() : -1;
    for (QTextBlock block = firstVisibleBlock(); block.isValid(); block = block.next()) {
        const QRectF place = blockBoundingGeometry(block).translated(contentOffset());
        if (place.top() > rect.bottom()) break;
        if (!block.isVisible() || place.bottom() < rect.top()) continue;
        const bool isCurrent = block.blockNumber() == cursorLine;
        painter.setPen(colors.color(isCurrent ? QPalette::HighlightedText : QPalette::Text));
        painter.drawText(QRectF(0, place.top() + 1, width - GAP, place.height()), Qt::AlignRight,
                         QString::number(block.blockNumber() + 1));
    }
}

void HVScriptEditor::setLineNumbersVisible(bool visible)
{
    m_lineNumberArea->setVisible(visible);
    updateLineNumberAreaWidth();
}

// The line of the cursor.

void HVScriptEditor::highlightCurrentLine()
{
    QList<QTextEdit::ExtraSelection> selections;
    if (!isReadOnly() && m_currentLineHighlighted) {
        QTextEdit::ExtraSelection line;
        line.format.setBackground(m_lineHighlightColor);
        line.format.setProperty(QTextFormat::FullWidthSelection, true);
        line.cursor = textCursor();
        line.cursor.clearSelection();
        selections.append(line);
    }
    setExtraSelections(selections);
    m_lineNumberArea->update();
    emit cursorPositionChanged(cursorLineNumber(), cursorColumnNumber());
}

void HVScriptEditor::setLineHighlightColor(const QColor& color)
{
    if (color == m_lineHighlightColor) return;
    m_lineHighlightColor = color;
    highlightCurrentLine();
}

void HVScriptEditor::setCurrentLineHighlighted(bool highlighted)
{
    if (highlighted == m_currentLineHighlighted) return;
    m_currentLineHighlighted = highlighted;
    highlightCurrentLine();
}

void HVScriptEditor::setCursorPosition(int line, int column)
{
    const QTextBlock block = document()->findBlockByNumber(std::max(line, 1) - 1);
    if (!block.isValid()) return;
    const int wanted = std::max(column, 1) - 1;
    const int last = block.length() - 1;
    if (wanted > last && !block.next().isValid()) return;
    QTextCursor cursor = textCursor();
    cursor.setPosition(block.position() + std::min(wanted, last));
    setTextCursor(cursor);
}

void HVScriptEditor::setCursorColumnNumber(int column)
{
    setCursorPosition(cursorLineNumber(), column);
}

void HVScriptEditor::setCursorLineNumber(int line)
{
    setCursorPosition(line, cursorColumnNumber());
}

// Keys. What a key adds beyond its letter goes with it when the user takes it back.

void HVScriptEditor::keyPressEvent(QKeyEvent* event)
{
    const QString text = event->text();
    const qsizetype bracket = text.size() == 1 ? QString("{[(").indexOf(text) : -1;
    const bool isTab = event->key() == Qt::Key_Tab;
    const bool isReturn = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    const bool isOurs = bracket >= 0 || isTab || (isReturn && m_autoIndentationEnabled);
    if (!isOurs || text.isEmpty() || isReadOnly()) {
        QPlainTextEdit::keyPressEvent(event);
        return;
    }
    QTextCursor step = textCursor();
    step.beginEditBlock();
    if (bracket >= 0) {
        QPlainTextEdit::keyPressEvent(event);
        closeBracket(QLatin1String("}])").at(bracket));
    } else if (isTab) {
        insertTab();
    } else {
        insertIndentedLine(event);
    }
    step.endEditBlock();
    event->accept();
}

void HVScriptEditor::closeBracket(QChar closing)
{
    QTextCursor cursor = textCursor();
    cursor.insertText(closing);
    cursor.movePosition(QTextCursor::Left);
    setTextCursor(cursor);
}

void HVScriptEditor::insertTab()
{
    const int width = std::max(1, m_indentationWidth);
    QTextCursor cursor = textCursor();
    cursor.insertText(QString(width - cursor.positionInBlock() % width, ' '));
    setTextCursor(cursor);
}

void HVScriptEditor::insertIndentedLine(QKeyEvent* event)
{
    const QString line = textCursor().block().text();
    const int column = textCursor().positionInBlock();
    const bool isOpened = column > 0 && line[column - 1] == '{';
    const bool isClosed = column < line.size() && line[column] == '}';
    // Without modifiers, which would make it a break within the line.
    QKeyEvent plain(event->type(), event->key(), Qt::NoModifier, event->text(),
                    event->isAutoRepeat(), ushort(event->count()));
    QPlainTextEdit::keyPressEvent(&plain);

    int indentation = int(line.indexOf(QRegularExpression("[^\\s]")));
    QTextCursor cursor = textCursor();
    if (isOpened && isClosed) {
        const int middle = cursor.position();
        cursor.insertText('\n' + QString(indentation, ' '));
        cursor.setPosition(middle);
    }
    if (isOpened) indentation += m_indentationWidth;
    if (indentation > 0) cursor.insertText(QString(indentation, ' '));
    setTextCursor(cursor);
}
