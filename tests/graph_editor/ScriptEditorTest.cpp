#include "TestCase.h"

#include "graph_editor/HVScriptEditor.h"

#include <QSettings>
#include <QTextBlock>
#include <QTextLayout>

class ScriptEditorTest : public QObject
{
    Q_OBJECT

private slots:
    void keys_data();
    void keys();
    void leavesReadOnlyTextsAlone();
    void placesTheCursor_data();
    void placesTheCursor();
    void makesRoomForLineNumbers();
    void highlightsTheLineOfTheCursor();
    void coloursWords_data();
    void coloursWords();
    void keepsLooksInTheSettings();
    void coloursLongScriptsSoon();
};

static TestCase<ScriptEditorTest> test("ScriptEditorTest");

/// Shows the cursor as '|'.
static QString withCursor(const QPlainTextEdit& editor)
{
    return editor.toPlainText().insert(editor.textCursor().position(), '|');
}

static void setText(QPlainTextEdit* editor, const QString& text)
{
    editor->setPlainText(QString(text).remove('|'));
    QTextCursor cursor = editor->textCursor();
    cursor.setPosition(int(text.indexOf('|')));
    editor->setTextCursor(cursor);
}

void ScriptEditorTest::keys_data()
{
    QTest::addColumn<QString>("before");
    QTest::addColumn<int>("key");
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("after");
    const auto row = [](const char* name, const char* before, int key, const char* text,
                        const char* after) {
        QTest::newRow(name) << before << key << text << after;
    };
    row("parentheses", "f|", Qt::Key_ParenLeft, "(", "f(|)");
    row("brackets", "|", Qt::Key_BracketLeft, "[", "[|]");
    row("braces", "|;", Qt::Key_BraceLeft, "{", "{|};");
    row("closing only", "|", Qt::Key_ParenRight, ")", ")|");
    row("tab at the start", "|", Qt::Key_Tab, "\t", "    |");
    row("tab to the next stop", "12345|", Qt::Key_Tab, "\t", "12345   |");
    row("same indentation", "  a|b", Qt::Key_Return, "\r", "  a\n  |b");
    row("after an open brace", "    if {|", Qt::Key_Return, "\r", "    if {\n        |");
    row("between braces", "  {|}", Qt::Key_Return, "\r", "  {\n      |\n  }");
    row("after spaces only", "    |", Qt::Key_Enter, "\r", "    \n|");
    row("within leading spaces", "  |  a", Qt::Key_Return, "\r", "  \n    |  a");
    row("after a tab", "\ta|", Qt::Key_Return, "\r", "\ta\n |");
}

void ScriptEditorTest::keys()
{
    QFETCH(QString, before);
    QFETCH(int, key);
    QFETCH(QString, text);
    HVScriptEditor editor;
    setText(&editor, before);
    QKeyEvent event(QEvent::KeyPress, key, Qt::ShiftModifier, text);
    QCoreApplication::sendEvent(&editor, &event);
    QTEST(withCursor(editor), "after");
    // One step back takes all of it.
    editor.undo();
    QCOMPARE(editor.toPlainText(), before.remove('|'));
}

void ScriptEditorTest::leavesReadOnlyTextsAlone()
{
    HVScriptEditor editor;
    setText(&editor, "  {|}");
    editor.setReadOnly(true);
    QTest::keyClicks(&editor, "({[");
    QTest::keyClick(&editor, Qt::Key_Tab);
    QTest::keyClick(&editor, Qt::Key_Return);
    QCOMPARE(editor.toPlainText(), "  {}");

    editor.setReadOnly(false);
    editor.setIndentationWidth(0);
    QTest::keyClick(&editor, Qt::Key_Tab);
    QCOMPARE(editor.toPlainText(), "  { }");
}

void ScriptEditorTest::placesTheCursor_data()
{
    QTest::addColumn<int>("line");
    QTest::addColumn<int>("column");
    QTest::addColumn<QString>("after");
    QTest::newRow("inside") << 1 << 3 << "ab|cd\nef\nghi";
    QTest::newRow("end of a short line") << 2 << 100 << "abcd\nef|\nghi";
    QTest::newRow("last line too short") << 3 << 5 << "a|bcd\nef\nghi";
    QTest::newRow("end of the last line") << 3 << 4 << "abcd\nef\nghi|";
    QTest::newRow("no such line") << 4 << 1 << "a|bcd\nef\nghi";
    QTest::newRow("below the first column") << 2 << -7 << "abcd\n|ef\nghi";
}

void ScriptEditorTest::placesTheCursor()
{
    QFETCH(int, line);
    QFETCH(int, column);
    HVScriptEditor editor;
    setText(&editor, "a|bcd\nef\nghi");
    editor.setCursorPosition(line, column);
    QTEST(withCursor(editor), "after");
}

void ScriptEditorTest::makesRoomForLineNumbers()
{
    HVScriptEditor editor;
    const auto width = [&](const char* text) {
        return editor.fontMetrics().horizontalAdvance(text);
    };
    editor.resize(300, 200);
    editor.show();
    QCOMPARE(editor.lineNumberAreaWidth(), width("1000"));
    editor.setPlainText(QString("\n").repeated(999));
    QCOMPARE(editor.lineNumberAreaWidth(), width("10000"));
    QCOMPARE(editor.viewport()->x(), editor.contentsRect().x() + width("10000"));
    editor.setLineNumbersVisible(false);
    QCOMPARE(editor.lineNumberAreaWidth(), 0);
    QCOMPARE(editor.viewport()->x(), editor.contentsRect().x());
}

void ScriptEditorTest::highlightsTheLineOfTheCursor()
{
    HVScriptEditor editor;
    editor.setPlainText("a\nb");
    const QSignalSpy moves(&editor,
                           QOverload<int, int>::of(&HVScriptEditor::cursorPositionChanged));
    editor.setCursorPosition(2, 2);
    QCOMPARE(moves.last(), QVariantList({2, 2}));
    QCOMPARE(editor.extraSelections().size(), 1);
    QCOMPARE(editor.extraSelections().first().cursor.blockNumber(), 1);
    editor.setCurrentLineHighlighted(false);
    QVERIFY(editor.extraSelections().isEmpty());
    editor.setCursorLineNumber(1);
    QCOMPARE(moves.last(), QVariantList({1, 2}));
}

void ScriptEditorTest::coloursWords_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("formats"); // of the last line
    const auto row = [](const char* text, const char* formats) {
        QTest::newRow(text) << text << formats;
    };
    // k keyword, q quotation, c class, / comment, f function, blank none
    row("int x = 1; if", "kkk          ");
    row("a \"b\" c \"d\" e", "  qqqqqqqqq  ");
    row("\"an int\"", "qqqqkkkq");
    row("max (f(1))", "     f    ");
    row("// f() int", "///////kkk");
    row("NXNode NX aNXb", "cccccc        ");
    row("class A : public B", "kkkkkfffffkkkkkkff");
    row("a /* int \"b\" */ c", "  /////////////  ");
    row("/*/ int", "/// kkk");
    row("/* a\nint */ int", "////// kkk");
    row("/* a */ b /* c\nd", "/");
}

void ScriptEditorTest::coloursWords()
{
    QFETCH(QString, text);
    QFETCH(QString, formats);
    HVScriptEditor editor;
    editor.setPlainText(text);
    const HVScriptHighlighter& looks = *editor.highlighter();
    const QList<std::pair<QChar, QTextCharFormat>> names{{'k', looks.keywordFormat},
                                                         {'q', looks.quotationFormat},
                                                         {'c', looks.classFormat},
                                                         {'/', looks.commentFormat},
                                                         {'f', looks.functionFormat}};
    const QTextBlock block = editor.document()->lastBlock();
    QString found(block.text().size(), ' ');
    for (const QTextLayout::FormatRange& range : block.layout()->formats())
        for (const auto& [name, format] : names)
            if (range.format.foreground() == format.foreground())
                found.replace(range.start, range.length, QString(range.length, name));
    QCOMPARE(found, formats);
}

void ScriptEditorTest::keepsLooksInTheSettings()
{
    QTextDocument document;
    HVScriptHighlighter first(&document);
    first.keywordFormat.setForeground(Qt::red);
    first.keywordFormat.setBackground(QColor(1, 2, 3));
    first.keywordFormat.setFontWeight(QFont::Bold);
    first.keywordFormat.setFontItalic(true);
    first.font = QFont("Courier", 17);
    first.saveToSettings();
    QSettings().sync();
    QSettings().remove("HVScriptHighlighter::classFormat");

    QTextDocument other;
    const HVScriptHighlighter second(&other);
    QCOMPARE(second.keywordFormat.foreground().color(), QColor(Qt::red));
    QCOMPARE(second.keywordFormat.background().color(), QColor(1, 2, 3));
    QCOMPARE(second.keywordFormat.fontWeight(), int(QFont::Bold));
    QVERIFY(second.keywordFormat.fontItalic());
    QCOMPARE(second.font.pointSize(), 17);
    QCOMPARE(second.classFormat.foreground(), QBrush());
    QCOMPARE(second.classFormat.fontWeight(), int(QFont::Normal));

    QSettings().remove("HVScriptHighlighter::font");
    HVScriptEditor editor;
    QCOMPARE(editor.highlighter()->font.pointSize(), 11);
    editor.setHighlighter(&second);
    QCOMPARE(editor.highlighter()->keywordFormat, second.keywordFormat);
    QCOMPARE(editor.font().pixelSize(), 17);
}

void ScriptEditorTest::coloursLongScriptsSoon()
{
    const QString line =
        "    int value = instance.getSourcePixel(x, y).red; // \"the\" red /* part */\n";
    HVScriptEditor editor;
    QElapsedTimer timer;
    timer.start();
    editor.setPlainText(line.repeated(10'000));
    qInfo("10,000 lines: %d ms", int(timer.elapsed()));
    QVERIFY(timer.elapsed() < ENDLESS);
    QVERIFY(!editor.document()->lastBlock().previous().layout()->formats().isEmpty());
}

#include "ScriptEditorTest.moc"
