#include "TestCase.h"

#include "hv_utils/Text.h"
#include "hv_utils/TextCursor.h"

#include <QFontMetrics>
#include <QKeyEvent>
#include <QSignalSpy>

namespace {

Text textOf(const QString& content, Qt::Alignment alignment = Qt::AlignLeft)
{
    Text text;
    text.setText(content);
    text.setAlignment(alignment);
    text.setPosition({100, 50});
    return text;
}

void press(TextCursor& cursor, int key, const QString& typed = QString(),
           Qt::KeyboardModifiers modifiers = Qt::NoModifier)
{
    QKeyEvent event(QEvent::KeyPress, key, modifiers, typed);
    cursor.keyPressEvent(&event);
}

/// The first and last column of a row of the picture that hold anything.
QPair<int, int> inkIn(const QImage& image, int top, int bottom)
{
    QPair<int, int> ink(image.width(), -1);
    for (int y = top; y < bottom; ++y)
        for (int x = 0; x < image.width(); ++x)
            if (qAlpha(image.pixel(x, y)) > 0)
                ink = {std::min(ink.first, x), std::max(ink.second, x)};
    return ink;
}

} // namespace

class TextTest : public QObject
{
    Q_OBJECT

private slots:
    void anEmptyTextHasASizeButNoPicture()
    {
        const Text text;
        QCOMPARE(text.rect().topLeft(), QPoint(-1, -1));
        QCOMPARE(text.rect().size(), textOf("_").rect().size());
        QVERIFY(text.rect().height() > 5);
        QVERIFY(text.toImage().isNull());
    }

    void linesAreAligned()
    {
        const Text text = textOf("MM\nMMMM", Qt::AlignRight);
        const QImage image = text.toImage();
        QCOMPARE(image.size(), text.rect().size());
        const int half = image.height() / 2;
        const auto upper = inkIn(image, 0, half);
        const auto lower = inkIn(image, half, image.height());
        QVERIFY(upper.second >= 0);
        QCOMPARE(upper.second, lower.second);
        QVERIFY(upper.first > lower.first + 5);
    }

    void keysEditTheText_data()
    {
        QTest::addColumn<int>("key");
        QTest::addColumn<QString>("typed");
        QTest::addColumn<int>("modifiers");
        QTest::addColumn<QString>("result");
        QTest::addColumn<int>("caret");
        const int none = Qt::NoModifier;
        // The text is "ab😀c", the caret stands after the face.
        const QString face = QString::fromUcs4(U"\U0001F600");
        QTest::newRow("letter") << int(Qt::Key_X) << "x" << none << "ab" + face + "xc" << 5;
        QTest::newRow("capital") << int(Qt::Key_X) << "X" << int(Qt::ShiftModifier)
                                 << "ab" + face + "Xc" << 5;
        QTest::newRow("keypad") << int(Qt::Key_1) << "1" << int(Qt::KeypadModifier)
                                << "ab" + face + "1c" << 5;
        QTest::newRow("pair") << 0 << face << none << "ab" + face + face + "c" << 6;
        QTest::newRow("shortcut") << int(Qt::Key_A) << "\1" << int(Qt::ControlModifier)
                                  << "ab" + face + "c" << 4;
        QTest::newRow("shift alone")
            << int(Qt::Key_Shift) << "" << int(Qt::ShiftModifier) << "ab" + face + "c" << 4;
        QTest::newRow("escape") << int(Qt::Key_Escape) << "\x1b" << none << "ab" + face + "c" << 4;
        QTest::newRow("return") << int(Qt::Key_Return) << "\r" << none << "ab" + face + "\nc" << 5;
        QTest::newRow("backspace") << int(Qt::Key_Backspace) << "\b" << none << "abc" << 2;
        QTest::newRow("delete") << int(Qt::Key_Delete) << "\x7f" << none << "ab" + face << 4;
        QTest::newRow("left") << int(Qt::Key_Left) << "" << none << "ab" + face + "c" << 2;
        QTest::newRow("right") << int(Qt::Key_Right) << "" << none << "ab" + face + "c" << 5;
    }
    void keysEditTheText()
    {
        QFETCH(int, key);
        QFETCH(QString, typed);
        QFETCH(int, modifiers);
        Text text = textOf("ab" + QString::fromUcs4(U"\U0001F600") + "c");
        TextCursor cursor;
        cursor.setText(&text);
        QCOMPARE(cursor.pos(), 5);
        cursor.setPos(4);
        press(cursor, key, typed, Qt::KeyboardModifiers(modifiers));
        QTEST(text.text(), "result");
        QTEST(cursor.pos(), "caret");
    }

    void whatIsSeenAsOneCharacterIsOne_data()
    {
        QTest::addColumn<QString>("character");
        QTest::addColumn<QString>("erased");
        QTest::newRow("accent") << "e\u0301"
                                << "e";
        QTest::newRow("Hindi") << "\u0928\u093f"
                               << "\u0928";
        QTest::newRow("Thai") << "\u0e17\u0e35\u0e48"
                              << "\u0e17\u0e35";
        QTest::newRow("Hebrew") << "\u05e9\u05c1\u05b8"
                                << "\u05e9\u05c1";
        QTest::newRow("chosen form of a letter") << "\u2139\ufe0f" << QString();
        QTest::newRow("family") << "👨‍👩‍👧" << QString();
        QTest::newRow("skin tone") << "👍🏽" << QString();
        QTest::newRow("flag") << "🇩🇪" << QString();
        QTest::newRow("keycap") << "1\ufe0f\u20e3" << QString();
    }
    void whatIsSeenAsOneCharacterIsOne()
    {
        QFETCH(QString, character);
        QFETCH(QString, erased);
        const int end = int(character.size()) + 1;
        Text text = textOf("a" + character + "b");
        TextCursor cursor;
        cursor.setText(&text);
        for (int place : {end, 1}) {
            press(cursor, Qt::Key_Left);
            QCOMPARE(cursor.pos(), place);
        }
        press(cursor, Qt::Key_Right);
        QCOMPARE(cursor.pos(), end);
        press(cursor, Qt::Key_Backspace);
        QCOMPARE(text.text(), "a" + erased + "b");
        QCOMPARE(cursor.pos(), 1 + erased.size());
        text.setText("a" + character + "b");
        cursor.setPos(1);
        press(cursor, Qt::Key_Delete);
        QCOMPARE(text.text(), "ab");
    }

    void arrowsGoWhereTheyPoint()
    {
        for (const char* content : {"abc", "שלום"}) {
            Text text = textOf(content);
            TextCursor cursor;
            cursor.setText(&text);
            cursor.setPos(1);
            const int before = cursor.lastCharserRect(1).right();
            press(cursor, Qt::Key_Left);
            QVERIFY2(cursor.lastCharserRect(cursor.pos()).right() < before, content);
            press(cursor, Qt::Key_Right);
            QCOMPARE(cursor.pos(), 1);
        }
    }

    void keysMoveBetweenLines()
    {
        Text text = textOf("first\nx\nthird one");
        TextCursor cursor;
        cursor.setText(&text);
        cursor.setPos(4);
        const std::pair<int, int> moves[] = {
            {Qt::Key_Up, 0},    {Qt::Key_End, 5},  {Qt::Key_Down, 7}, {Qt::Key_Home, 6},
            {Qt::Key_Down, 8},  {Qt::Key_End, 17}, {Qt::Key_Up, 7},   {Qt::Key_Down, 9},
            {Qt::Key_Down, 17}, {Qt::Key_Home, 8},
        };
        for (const auto& [key, place] : moves) {
            press(cursor, key);
            QCOMPARE(cursor.pos(), place);
        }
        press(cursor, Qt::Key_Home, QString(), Qt::ControlModifier);
        QCOMPARE(cursor.pos(), 0);
        QCOMPARE(text.text(), "first\nx\nthird one");
    }

    void lettersThatLeanOutAreWhole()
    {
        for (const char* letters : {"f", "j", "gjf"}) {
            Text text = textOf(letters);
            QFont font("Times", 80);
            font.setItalic(true);
            text.setFont(font);
            const QImage image = text.toImage();
            const auto ink = inkIn(image, 0, image.height());
            QVERIFY2(ink.first > 0 && ink.second < image.width() - 1, letters);
        }
    }

    void theCaretStaysInsideTheText()
    {
        Text text = textOf("ab");
        TextCursor cursor;
        cursor.setText(&text);
        press(cursor, Qt::Key_Right);
        QCOMPARE(cursor.pos(), 2);
        cursor.setPos(-4);
        press(cursor, Qt::Key_Backspace);
        QCOMPARE(cursor.pos(), 0);
        QCOMPARE(text.text(), "ab");

        cursor.setPos(2);
        text.clear();
        cursor.redrawCursor();
        cursor.insert("x");
        QCOMPARE(text.text(), "x");
        text.setText("a longer one");
        cursor.setPos(9);
        text.setText("ab");
        press(cursor, Qt::Key_Backspace);
        QCOMPARE(text.text(), "a");
    }

    void theCaretStandsBehindItsCharacter_data()
    {
        QTest::addColumn<QString>("content");
        QTest::addColumn<int>("alignment");
        for (const auto& [name, content] :
             {std::pair("Latin", "one\ntwenty\n\nfour "), {"Hebrew", "אחת\nעשרים\n\nארבע "}}) {
            QTest::addRow("%s, left", name) << content << int(Qt::AlignLeft);
            QTest::addRow("%s, centre", name) << content << int(Qt::AlignCenter);
            QTest::addRow("%s, right", name) << content << int(Qt::AlignRight);
        }
    }
    void theCaretStandsBehindItsCharacter()
    {
        QFETCH(QString, content);
        QFETCH(int, alignment);
        const QStringList lines = content.split('\n');
        Text text = textOf(lines.join('\n'), Qt::Alignment(alignment));
        // It has the letters of both: lines with another font's are higher.
        text.setFont(QFont("DejaVu Sans"));
        TextCursor cursor;
        cursor.setText(&text);
        const QFontMetrics metrics(text.font());
        int index = 0;
        for (int line = 0; line < lines.size(); ++line) {
            const int width = metrics.horizontalAdvance(lines.at(line));
            const int room = text.linesRect().width() - width;
            const int start = text.linesRect().left() + (alignment & Qt::AlignRight     ? room
                                                         : alignment & Qt::AlignHCenter ? room / 2
                                                                                        : 0);
            for (int i = 0; i <= lines.at(line).size(); ++i, ++index) {
                const QRect cell = cursor.lastCharserRect(index);
                const int way = metrics.horizontalAdvance(lines.at(line).left(i));
                const int expected = start + (content.isRightToLeft() ? width - way : way);
                QVERIFY2(std::abs(cell.right() - expected) <= 1,
                         qPrintable(QString("line %1, place %2: %3 instead of %4")
                                        .arg(line)
                                        .arg(i)
                                        .arg(cell.right())
                                        .arg(expected)));
                const int bottom = 50 + (line + 1) * metrics.lineSpacing();
                QVERIFY2(std::abs(cell.bottom() - bottom) <= 2,
                         qPrintable(QString("line %1, place %2: bottom %3 instead of %4")
                                        .arg(line)
                                        .arg(i)
                                        .arg(cell.bottom())
                                        .arg(bottom)));
                QVERIFY(cell.height() > metrics.height() / 2);
            }
        }
    }

    void longTextsKeepTheCaretInItsLine_data()
    {
        QTest::addColumn<QString>("letter");
        QTest::newRow("Latin") << "M";
        QTest::newRow("Hebrew") << "ש";
    }
    void longTextsKeepTheCaretInItsLine()
    {
        QFETCH(QString, letter);
        // With Qt 6.4 these leave room between their lines, where rounded heights add up.
        for (const char* family : {"C059", "Liberation Sans"})
            for (int size = 8; size <= 16; ++size) {
                Text text = textOf((letter + '\n').repeated(30) + letter);
                text.setFont(QFont(family, size));
                const QRect lines = text.linesRect();
                TextCursor cursor;
                cursor.setText(&text);
                const QRect last = cursor.lastCharserRect(cursor.pos());
                QVERIFY2(std::abs(last.bottom() - lines.bottom()) <= 1,
                         qPrintable(text.font().toString()));
                // Before the middle one.
                const int x = letter.isRightToLeft() ? lines.right() + 5 : lines.left() - 5;
                cursor.moveCursor({x, lines.center().y()});
                QCOMPARE(cursor.pos(), 30);
            }
    }

    void clicksMoveTheCaret()
    {
        // Also beside a letter with a mark, and at both ends of a Hebrew line.
        for (const QString content : {"ab\u0301c", "שמשם\nab"}) {
            Text text = textOf(content);
            TextCursor cursor;
            cursor.setText(&text);
            for (const int place : {0, 1, 3, 4}) {
                const QRect before = cursor.lastCharserRect(place);
                for (const int beside : {-2, 2}) {
                    cursor.moveCursor({before.right() + beside, before.center().y()});
                    QCOMPARE(cursor.pos(), place);
                }
            }
        }
    }

    void clicksBesideALineMeanIt_data()
    {
        QTest::addColumn<QPoint>("point");
        QTest::addColumn<int>("caret");
        // The lines begin at 0, 10, 13 and 14.
        const Text text = textOf("the first\nab\n\nthe last");
        const QRect box = text.linesRect();
        const int line = box.height() / 4;
        const auto middle = [&](int number) { return box.top() + line * number + line / 2; };
        QTest::newRow("behind a short line") << QPoint(box.right(), middle(1)) << 12;
        QTest::newRow("on an empty line") << QPoint(box.center().x(), middle(2)) << 13;
        QTest::newRow("before a letter") << QPoint(box.left() - 5, middle(3)) << 14;
        QTest::newRow("above") << QPoint(box.left() - 5, box.top() - 9) << 0;
        QTest::newRow("below") << QPoint(box.right() + 5, box.bottom() + 9) << 22;
    }
    void clicksBesideALineMeanIt()
    {
        QFETCH(QPoint, point);
        Text text = textOf("the first\nab\n\nthe last");
        TextCursor cursor;
        cursor.setText(&text);
        cursor.moveCursor(point);
        QTEST(cursor.pos(), "caret");
    }

    void aLongTextIsNoTrouble()
    {
        Text text = textOf(QString("some words ").repeated(9000));
        TextCursor cursor;
        cursor.setText(&text);
        QElapsedTimer timer;
        timer.start();
        cursor.moveCursor(text.rect().center());
        press(cursor, Qt::Key_Up);
        QVERIFY(timer.elapsed() < ENDLESS);
    }

    void theCaretBlinks()
    {
        Text text = textOf("ab");
        TextCursor cursor;
        cursor.setText(&text);
        QSignalSpy drawn(&cursor, &TextCursor::drawCursor);
        cursor.redrawCursor();
        cursor.redrawCursor();
        const auto isPainted = [&drawn](int i) {
            return qAlpha(drawn.at(i).first().value<QImage>().pixel(0, 0)) == 255;
        };
        QVERIFY(!isPainted(0));
        QVERIFY(isPainted(1));
        QCOMPARE(drawn.at(1).at(1).toRect().width(), 1);
        cursor.setActivated(true);
        QVERIFY(drawn.wait(2000));
    }
};

static const TestCase<TextTest> textTest("TextTest");
#include "TextTest.moc"
