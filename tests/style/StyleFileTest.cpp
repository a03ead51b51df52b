#include "TestCase.h"

#include "hv_utils/hvu_resources.h"
#include "style/ConnectingLine.h"
#include "style/HVStyleConfig.h"
#include "style/HVStyleParser.h"

/// Style files of a few lines, read into a table of their own.
class StyleFileTest : public QObject
{
    Q_OBJECT

private slots:
    void keysAreMadeOfNestedIds_data();
    void keysAreMadeOfNestedIds();
    void valueElements_data();
    void valueElements();
    void pensAndFonts();
    void gradients();
    void connectors();
    void images();
    void linksCopyTheValueOfTheMoment();
    void errors_data();
    void errors();
    void ignoredErrorsSkipOnlyTheEntry();
    void includesKeepTheirOwnKeys();
    void includeCyclesAreRefused();
    void missingKeysAndOtherTypesAreLogged();

private:
    /// Reads `entries` as the content of a style file that lies in the resources folder.
    bool read(const QString& entries, bool ignoreErrors = false)
    {
        return readDocument("<hvstyle>" + entries + "</hvstyle>", ignoreErrors);
    }
    bool readDocument(const QString& document, bool ignoreErrors = false)
    {
        m_config.clear();
        m_error.clear();
        const QString name = writeFile(document);
        HVStyleParser parser;
        const bool good = parser.load(name, m_config, ignoreErrors);
        m_error = parser.errorString();
        return good;
    }
    QString writeFile(const QString& document)
    {
        auto* file = new QTemporaryFile(HVUtils::resourcesFolder() + "test-XXXXXX.xml", this);
        if (!file->open()) return {};
        file->write(document.toUtf8());
        file->close();
        return QFileInfo(file->fileName()).fileName();
    }

    HVStyleConfig m_config;
    QString m_error;
};

void StyleFileTest::keysAreMadeOfNestedIds_data()
{
    QTest::addColumn<QString>("entries");
    QTest::addColumn<QString>("key");
    QTest::newRow("top level") << "<bool id='a.b' value='yes'/>"
                               << "a.b";
    QTest::newRow("groups") << "<g id='a'><h id='b'><bool id='c' value='yes'/></h></g>"
                            << "a.b.c";
    QTest::newRow("group without id") << "<g id='a'><h><bool id='b.c' value='yes'/></h></g>"
                                      << "a.b.c";
    QTest::newRow("value without id") << "<g id='a'>text<bool value='yes'/></g>"
                                      << "a";
    QTest::newRow("later wins") << "<bool id='a' value='no'/><bool id='a' value='yes'/>"
                                << "a";
}

void StyleFileTest::keysAreMadeOfNestedIds()
{
    QFETCH(QString, entries);
    QFETCH(QString, key);
    QVERIFY2(read(entries), qPrintable(m_error));
    QVERIFY(m_config.value<bool>(key));
}

void StyleFileTest::valueElements_data()
{
    QTest::addColumn<QString>("element");
    QTest::addColumn<QVariant>("expected"); // invalid: refused
    const auto row = [](const char* element, const QVariant& expected = {}) {
        QTest::newRow(element) << element << expected;
    };
    row("<prefix id='x' path='images/'/>", "images/");
    row("<prefix id='x'/>");
    row("<size id='x' width='0' height='1'/>", QSize(0, 1));
    row("<size id='x' width='0' height='0'/>");
    row("<size id='x' width='3'/>");
    row("<color id='x' rgb='#102030'/>", QColor(16, 32, 48));
    row("<color id='x' type='name' rgb='red'/>", QColor(Qt::red));
    row("<color id='x' type='dec' rgba='255, 0,0;128' rgb='1,2,3'/>", QColor(255, 0, 0, 128));
    row("<color id='x' type='dec' rgb='1 2 3'/>", QColor(1, 2, 3));
    row("<color id='x' type='dec' rgb='256,0,0'/>", QColor());
    row("<color id='x' rgba='no colour'/>", QColor());
    row("<color id='x' type='rgb' rgb='#102030'/>");
    row("<color id='x'/>");
    row("<pen id='x' rgb='#102030' style='Dash'/>");
    row("<pen id='x' rgb='#102030' width='thick'/>");
    row("<bool id='x' value='YES'/>", true);
    row("<bool id='x' value='disabled'/>", false);
    row("<bool id='x' value='maybe'/>");
    row("<bool id='x'/>");
    row("<linear_gradient id='x'><colour rgb='red' at='0'/></linear_gradient>");
    row("<linear_gradient id='x'><color rgb='red'/></linear_gradient>");
}

void StyleFileTest::valueElements()
{
    QFETCH(QString, element);
    QFETCH(QVariant, expected);
    const bool good = read(element);
    QCOMPARE(good, expected.isValid());
    QCOMPARE(m_config.contains("x"), good);
    if (!good) QVERIFY(m_error.startsWith("Error parsing tag '"));
    if (good) QCOMPARE(m_config.value<QVariant>("x"), expected);
}

void StyleFileTest::pensAndFonts()
{
    QVERIFY(read("<pen id='plain' rgb='#102030'/>"
                 "<pen id='dots' rgb='#102030' style='dashdotdot' width='3'/>"
                 "<font id='default'/><font id='big' name='Monaco' size='20' type='ub'/>"));
    QCOMPARE(m_config.value<QPen>("plain"), QPen(QColor(16, 32, 48), 0));
    QCOMPARE(m_config.value<QPen>("dots"), QPen(QColor(16, 32, 48), 3, Qt::DashDotDotLine));
    QCOMPARE(m_config.value<QFont>("default"), QFont());
    const QFont big = m_config.value<QFont>("big");
    QCOMPARE(big.family(), "Monaco");
    QCOMPARE(big.pixelSize(), 20);
    QCOMPARE(big.weight(), int(QFont::Bold));
    QVERIFY(big.underline() && !big.italic());
}

void StyleFileTest::gradients()
{
    QVERIFY(read("<color id='light' rgb='white'/>"
                 "<linear_gradient id='x'><color defined='light' at='0'/>"
                 "<color rgb='black' at='0.5'/></linear_gradient><linear_gradient id='none'/>"));
    const QGradientStops expected{{0, Qt::white}, {0.5, Qt::black}};
    QCOMPARE(m_config.value<QLinearGradient>("x").stops(), expected);
    QVERIFY(m_config.contains("none"));
}

void StyleFileTest::connectors()
{
    QVERIFY(read("<connect_line id='x' arrow_size='8' arc_radius='5' topbottom='Yes'>"
                 "<pen name='pen_line' rgb='red'/></connect_line>"));
    ConnectingLine line = m_config.value<ConnectingLine>("x");
    line.setLinePosition({0, 0}, {30, 100});
    // Down, across at the middle height, down again.
    QCOMPARE(line.path().elementAt(1), QPointF(0, 45));
}

void StyleFileTest::images()
{
    QImage picture(3, 2, QImage::Format_RGB32);
    picture.fill(Qt::red);
    QTemporaryDir folder(HVUtils::resourcesFolder() + "test-images-XXXXXX");
    QVERIFY(picture.save(folder.filePath("a.png")));
    const QString prefix = QFileInfo(folder.path()).fileName();

    const QString image = "<image id='x' prefix='folder' name='a.png'/>";
    QVERIFY2(read("<prefix id='folder' path='" + prefix + "/'/>" + image), qPrintable(m_error));
    QCOMPARE(m_config.value<QPixmap>("x").size(), QSize(3, 2));
    QCOMPARE(m_config.value<QImage>("x").pixelColor(2, 1), QColor(Qt::red));

    QTest::ignoreMessage(QtDebugMsg, QRegularExpression("^file not found: "));
    QVERIFY(!read("<prefix id='folder' path='" + prefix + "'/>" + image));
    QTest::ignoreMessage(QtDebugMsg, "\"Key 'folder' not found\"");
    QTest::ignoreMessage(QtDebugMsg, "Parsing image  \"a.png\"  prefix is empty");
    QVERIFY(!read(image));
    QVERIFY(!read("<image id='x' name='not there.png'/>"));
}

void StyleFileTest::linksCopyTheValueOfTheMoment()
{
    QVERIFY(read("<bool id='a' value='yes'/><anything id='b' defined='a' value='no'/>"
                 "<bool id='a' value='no'/>"));
    QVERIFY(m_config.value<bool>("b"));
    QVERIFY(!m_config.value<bool>("a"));
}

void StyleFileTest::errors_data()
{
    QTest::addColumn<QString>("entries");
    QTest::addColumn<QString>("error");
    QTest::addColumn<bool>("canBeIgnored");
    QTest::newRow("link to a later key")
        << "<a id='a' defined='b'/><bool id='b' value='yes'/>"
        << "Link to predefined variable 'b', but not found" << false;
    QTest::newRow("include") << "<include/>"
                             << "Tag 'include' required an attribute 'filepath'." << true;
    QTest::newRow("included file") << "<include filepath='none.xml'/>"
                                   << "" << false;
    QTest::newRow("value") << "<size/>"
                           << "Error parsing tag 'size'" << true;
    QTest::newRow("not closed") << "\n<group>"
                                << "Fatal error [line 2, column 17]: Opening and ending tag "
                                   "mismatch."
                                << false;
}

void StyleFileTest::errors()
{
    QFETCH(QString, entries);
    QFETCH(QString, error);
    QFETCH(bool, canBeIgnored);
    QVERIFY(!read(entries));
    QCOMPARE(m_error, error);
    QCOMPARE(read(entries, true), canBeIgnored);
}

void StyleFileTest::ignoredErrorsSkipOnlyTheEntry()
{
    QVERIFY(read("<size id='a'/><bool id='b' value='yes'/>", true));
    QVERIFY(!m_config.contains("a"));
    QVERIFY(m_config.value<bool>("b"));
}

void StyleFileTest::includesKeepTheirOwnKeys()
{
    const QString included = writeFile("<hvstyle><bool id='a' value='yes'/></hvstyle>");
    const QString folder = QDir::currentPath();
    // A file that cannot exist there shows that the path's folder does not choose the file.
    QVERIFY(read("<g id='group'><include id='x' filepath='some/where/" + included +
                 "'/></g>"
                 "<b id='b' defined='a'/>"));
    QVERIFY(m_config.value<bool>("b"));
    QCOMPARE(QDir::currentPath(), folder);
}

void StyleFileTest::includeCyclesAreRefused()
{
    const QString first = writeFile("");
    const QString second = writeFile("<hvstyle><include filepath='" + first + "'/></hvstyle>");
    QFile file(HVUtils::resourcesFolder() + first);
    QVERIFY(file.open(QIODevice::WriteOnly));
    file.write("<hvstyle><include filepath='" + second.toUtf8() + "'/></hvstyle>");
    file.close();

    HVStyleParser parser;
    QVERIFY(!parser.load(first, m_config, false));
    QVERIFY2(parser.errorString().contains(first), qPrintable(parser.errorString()));
}

void StyleFileTest::missingKeysAndOtherTypesAreLogged()
{
    QVERIFY(read("<color id='a' rgb='#102030'/>"));
    QTest::ignoreMessage(QtDebugMsg, "\"Key 'none' not found\"");
    QVERIFY(!m_config.value<QColor>("none").isValid());
    QTest::ignoreMessage(QtDebugMsg, "\"Can't convert 'QColor::a' to requested type\"");
    QCOMPARE(m_config.value<QPen>("a"), QPen());
    QCOMPARE(m_config.value<QString>("a"), "#102030");
}

static const TestCase<StyleFileTest> styleFileTest("StyleFileTest");
#include "StyleFileTest.moc"
