#pragma once

#include "graph_editor/HVScriptHighlighter.h"

#include <QPlainTextEdit>

/// Edits the text of a script: with coloured words, line numbers, and keys that close brackets and
/// indent new lines. Lines and columns count from 1.
class HVScriptEditor : public QPlainTextEdit
{
    Q_OBJECT
    Q_PROPERTY(int cursorColumnNumber READ cursorColumnNumber WRITE setCursorColumnNumber)
    Q_PROPERTY(int cursorLineNumber READ cursorLineNumber WRITE setCursorLineNumber)
    Q_PROPERTY(bool lineNumbersVisible READ areLineNumbersVisible WRITE setLineNumbersVisible)
    Q_PROPERTY(
        bool currentLineHighlighted READ isCurrentLineHighlighted WRITE setCurrentLineHighlighted)
    Q_PROPERTY(QColor lineHighlightColor READ lineHighlightColor WRITE setLineHighlightColor)
    Q_PROPERTY(
        QPalette lineNumberAreaPalette READ lineNumberAreaPalette WRITE setLineNumberAreaPalette)
    Q_PROPERTY(
        bool autoIndentationEnabled READ isAutoIndentationEnabled WRITE setAutoIndentationEnabled)
    Q_PROPERTY(int indentationWidth READ indentationWidth WRITE setIndentationWidth)

public:
    explicit HVScriptEditor(QWidget* parent = nullptr);

    HVScriptHighlighter* highlighter() const { return m_highlighter; }
    /// Copies the looks of another highlighter.
    void setHighlighter(const HVScriptHighlighter* other);
    QString name() const { return m_name; }

    int indentationWidth() const { return m_indentationWidth; }
    void setIndentationWidth(int columns) { m_indentationWidth = columns; }
    bool isAutoIndentationEnabled() const { return m_autoIndentationEnabled; }
    void setAutoIndentationEnabled(bool enabled) { m_autoIndentationEnabled = enabled; }

    QColor lineHighlightColor() const { return m_lineHighlightColor; }
    void setLineHighlightColor(const QColor& color);
    bool isCurrentLineHighlighted() const { return m_currentLineHighlighted; }
    bool areLineNumbersVisible() const { return !m_lineNumberArea->isHidden(); }
    QPalette lineNumberAreaPalette() const { return m_lineNumberArea->palette(); }
    void setLineNumberAreaPalette(const QPalette& palette)
    {
        m_lineNumberArea->setPalette(palette);
    }
    /// In pixels; 0 while the numbers are hidden.
    int lineNumberAreaWidth() const;

    int cursorLineNumber() const { return textCursor().blockNumber() + 1; }
    int cursorColumnNumber() const { return textCursor().positionInBlock() + 1; }

public slots:
    // They do nothing when there is no such line, or when the last one is too short. On other lines
    // that are too short the cursor goes to the end.
    void setCursorPosition(int line, int column);
    void setCursorColumnNumber(int column);
    void setCursorLineNumber(int line);
    void setLineNumbersVisible(bool visible);
    void setCurrentLineHighlighted(bool highlighted);

signals:
    void cursorPositionChanged(int line, int column);

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void changeEvent(QEvent* event) override;

private:
    class LineNumberArea;

    void applyLooks();
    void updateLineNumberAreaWidth();
    void updateLineNumberArea(const QRect& rect, int dy);
    void highlightCurrentLine();
    void paintLineNumbers(const QRect& rect);
    void closeBracket(QChar closing);
    void insertTab();
    void insertIndentedLine(QKeyEvent* event);

    QWidget* m_lineNumberArea;
    HVScriptHighlighter* m_highlighter;
    QString m_name;
    QColor m_lineHighlightColor;
    bool m_currentLineHighlighted = true;
    bool m_autoIndentationEnabled = true;
    int m_indentationWidth = 4;
};
