/*
 * Checks that parameters keep their values on the way through XML and that a file cannot push bad
 * ones in. A Fixture holds a container with one list of six parameters; stored writes it and
 * parses the text again, and loadState, mostly of a second Fixture, reads the section. Sections
 * written by hand stand for files that are damaged, out of range or unknown to the container.
 * Single parameters are also made straight from an element by createParameter, and parsedXml is
 * tried on texts it has to refuse.
 */
#include "TestCase.h"

#include "hv_utils/hvu_paramcontainer.h"
#include "hv_utils/hvu_xml.h"

using namespace HVUtils;

namespace {

QDomElement parsed(const QByteArray& xml)
{
    static QDomDocument document; // elements live as long as their document
    // Text that does not parse gives a null element. Each call replaces the document, so an
    // element of an earlier call must not be used after the next one.
    document = parsedXml(xml).value_or(QDomDocument());
    return document.documentElement();
}

std::unique_ptr<Parameter> created(const QByteArray& attributes)
{
    return std::unique_ptr<Parameter>(createParameter(parsed("<param " + attributes + "/>")));
}

struct Fixture
{
    // Members are made in the order of their declaration: the container first, as the parameters
    // take its address. This body runs last, when all the pointers are set.
    Fixture()
    {
        container.paramLists().append({"basic", true, {number, three, color, list, text, picture}});
    }

    /// The container's section, written and parsed again.
    QDomElement stored(bool embed = false)
    {
        // Going through bytes shows what a file would hold, escapes and rounded numbers included.
        QDomDocument document;
        QDomElement root = document.createElement("root");
        document.appendChild(root);
        container.storeState(document, root, false, embed);
        return parsed(document.toByteArray()).firstChildElement();
    }

    ParameterContainer container{"node.type", "Node"};
    NumGroupParameter<float>* number =
        new NumGroupParameter<float>("number", "", &container, nullptr, 1, 0, 1, 0.5f, false, 1);
    // Three values from 0 to 9, each 1 at first.
    NumGroupParameter<int>* three =
        new NumGroupParameter<int>("three", "", &container, nullptr, 3, 0, 9, 1, false, 1);
    ColorParameter* color = new ColorParameter("color", "", &container, nullptr, 1);
    const ListItem items[2] = {{3, "Three"}, {7, "Seven"}};
    ListParameter* list = new ListParameter("list", "", &container, nullptr, items, 2, 7, 1);
    StringParameter* text = new StringParameter("text", "", &container, nullptr, false, 1);
    QImage image;
    ImageParameter* picture = new ImageParameter("picture", "", &container, &image);
};

} // namespace

class ParamXmlTest : public QObject
{
    Q_OBJECT

private slots:
    void valuesAndKeysComeBack()
    {
        Fixture a;
        a.number->setValue(0.1234567f, 0);
        a.three->setValue(8, 2);
        a.container.setKeyframeAt(0);
        a.container.setKeyframeAt(9);
        a.container.setCurrentFrame(9);
        a.color->setValue(Color{0.25f, 0.5f, 2, 0.75f});
        a.list->setValue(3);
        a.text->setValue("Größe <&> 🎨");
        a.text->setUserDescription("Wofür?");
        a.container.paramLists().first().active = false;
        const QDomElement section = a.stored();
        // Six digits are written, so 0.1234567 comes back as 0.123457.
        QCOMPARE(firstDescendant(section, "param").attribute("value"), "0.123457");

        Fixture b;
        for (int i = 0; i < 2; ++i) { // panels load the same section again at every undo
            QCOMPARE(b.container.loadState(section), 0);
            // Values are read at the current frame, so the frame has to come back along with the
            // keys.
            QCOMPARE(b.container.currentFrame(), 9);
            QCOMPARE(b.number->value(0), 0.123457f);
            QCOMPARE(b.three->value(2), 8);
            // Still two keys after the second load: loading replaces them and adds none.
            for (Parameter* keyed :
                 {(Parameter*)b.number, (Parameter*)b.three, (Parameter*)b.color})
                QCOMPARE(keyed->keyframes(), QList<int>({0, 9}));
            QCOMPARE(b.color->value(), (Color{0.25f, 0.5f, 2, 0.75f}));
            QCOMPARE(b.list->currentItem()->name, "Three");
            QCOMPARE(b.text->value(), "Größe <&> 🎨");
            QCOMPARE(b.text->userDescription(), "Wofür?");
            QVERIFY(!b.container.paramLists().first().active);
        }
    }

    /// XML cannot hold them, not even escaped.
    void controlCharactersSpoilNothing()
    {
        Fixture a;
        a.number->setValue(0.75f, 0);
        // The description loses U+0001 and U+FFFF and keeps the line break, while the value of the
        // text comes back whole.
        a.number->setUserDescription(QString("a\x01\n") + QChar(0xffff) + "b");
        a.text->setValue("a\x01");
        Fixture b;
        b.container.loadState(a.stored());
        QCOMPARE(b.number->value(0), 0.75f);
        QCOMPARE(b.number->userDescription(), "a\nb");
        QCOMPARE(b.text->value(), "a\x01");
    }

    void callbacksHearOnceOfALoad()
    {
        struct Counter
        {
            // A null parameter stands for a change of the whole container.
            void paramChanged(Parameter* parameter) { (parameter ? single : all)++; }
            int single = 0;
            int all = 0;
        } counter;
        Fixture f;
        const QDomElement section = f.stored();
        // Added after the section is stored, so only the load is counted.
        f.container.paramCallbacks().append({paramChangeCallback<Counter>, &counter});
        f.container.loadState(section);
        QCOMPARE(counter.all, 1);
        QCOMPARE(counter.single, 0);
    }

    /// Files never bring in what the setters refuse.
    void valuesStayInRange()
    {
        Fixture f;
        f.container.loadState(parsed(R"(<node.type><paramset name="basic">
            <param name="number" min="5" max="9" value="nan"/>
            <param name="three" value0="1000000000" value1="-4">
              <keyframe frame_num="7" value0="77"/><keyframe frame_num="2" value0="3"/>
              <keyframe frame_num="7" value0="4"/><keyframe frame_num="-1"/></param>
            <param name="color" r="-1" g="nan" a="5"/>
            <param name="list" value="4"/>
        </paramset></node.type>)"));
        // nan is refused and the default stays. The min and max of the file do not take the place
        // of the parameter's own 0 and 1.
        QCOMPARE(f.number->value(0), 0.5f);
        QCOMPARE(f.three->value(0), 3); // the frame is 0, the first key is at 2
        QCOMPARE(f.three->value(1), 0);
        // The key at -1 is dropped and the others are sorted. Of the two at 7 the later one holds,
        // as the 4 below shows.
        QCOMPARE(f.three->keyframes(), QList<int>({2, 7}));
        f.three->setCurrentFrame(7);
        QCOMPARE(f.three->value(0), 4);
        // -1 and nan end at 0, and an alpha of 5 ends at 1.
        QCOMPARE(f.color->value(), (Color{0, 0, 0, 1}));
        // No item has the id 4, so the default 7 stays.
        QCOMPARE(f.list->currentItem()->id, 7);
    }

    void unknownElementsReachTheHooks()
    {
        struct Container : ParameterContainer
        {
            using ParameterContainer::ParameterContainer;
            // Reached for a param whose name is not in a list that the container does have.
            int unknownParam(const QDomElement& e) override
            {
                return note("p" + e.attribute("name"));
            }
            int unknownParamList(const QDomElement& e) override
            {
                return note("l" + e.attribute("name"));
            }
            int note(const QString& text)
            {
                seen.append(text);
                return 0;
            }
            QStringList seen;
        } container("x", "");
        const QDomElement section = parsed(
            R"(<x><paramset name="a"><param/><param name="q"/></paramset><paramset name="b"/></x>)");
        container.loadState(section);
        // Without lists of its own the container asks neither hook, not even for whole lists.
        QVERIFY(container.seen.isEmpty());
        auto* known = new GroupBoxParameter("k", "", &container, 1);
        container.paramLists().append({"a", true, {known}});
        container.loadState(section);
        // The nameless param comes as "p". The hooks run in the order of the elements.
        QCOMPARE(container.seen, QStringList({"p", "pq", "lb"}));
    }

    void picturesAndFilesTravelAlong()
    {
        QTemporaryDir folder;
        const QString fileName = folder.filePath("data.bin");
        QFile file(fileName);
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write(QByteArray(5000, 'x'));
        // Closed first, so that the bytes are in the file when it is embedded.
        file.close();
        Fixture a;
        // 13 * 3 = 39 bytes a row, which QImage pads to 40, so a copy that mistakes the padding
        // for pixels shows up.
        a.image = QImage(13, 7, QImage::Format_RGB888);
        a.image.fill(QColor(10, 20, 30));
        // The flag true lets a string parameter carry the contents of the file it names; the
        // parameter text has false.
        auto* name = new StringParameter("file", "", &a.container, nullptr, true, 1);
        name->setValue(fileName);
        a.container.paramLists().first().parameters.append(name);

        Fixture b;
        auto* name2 = new StringParameter("file", "", &b.container, nullptr, true, 1);
        b.container.paramLists().first().parameters.append(name2);
        b.container.loadState(a.stored(true));
        QCOMPARE(b.image, a.image);
        QCOMPARE(*name2->embeddedData(), QByteArray(5000, 'x'));
        // Without embedding the section brings no picture, and loading it clears the one from
        // before.
        b.container.loadState(a.stored(false));
        QVERIFY(b.image.isNull());
    }

    void textsTakeNoFiles()
    {
        Fixture f;
        // The data is sound and names a parameter that exists, so only the missing file flag keeps
        // it out.
        f.container.loadState(parsed("<x><data owner=\"text\">" +
                                     qCompress(QByteArray(5000, 'x')).toBase64() + "</data></x>"));
        QVERIFY(f.text->embeddedData()->isEmpty());
    }

    void damagedPicturesAreRefused_data()
    {
        QTest::addColumn<QByteArray>("size");
        QTest::newRow("format too high") << QByteArray(R"(width="2" height="2" format="999")");
        QTest::newRow("huge") << QByteArray(R"(width="30000" height="30000" format="4")");
        QTest::newRow("beyond int") << QByteArray(R"(width="2147483647" height="2" format="4")");
        QTest::newRow("none") << QByteArray();
    }

    void damagedPicturesAreRefused()
    {
        QFETCH(QByteArray, size);
        Fixture f;
        // 16 bytes would fill 2 * 2 pixels of four bytes, so in the first row only the format is
        // wrong.
        const QByteArray data = qCompress(QByteArray(16, 'x')).toBase64();
        f.container.loadState(parsed("<x><paramset name=\"basic\"><param name=\"picture\" " + size +
                                     "/></paramset><data owner=\"picture\">" + data +
                                     "</data></x>"));
        QVERIFY(f.image.isNull());
    }

    void freeParametersDescribeThemselves()
    {
        // value1 is missing, so the second number takes the def of 1.
        const auto number = created(R"(type="2" name="n" ui_text="N:" num_vals="2" min="0" max="4"
            def="1" value0="3" flags="5")");
        QVERIFY(number);
        const auto* group = static_cast<NumGroupParameter<float>*>(*number);
        QCOMPARE(group->value(0), 3.0f);
        QCOMPARE(group->value(1), 1.0f);
        QCOMPARE(number->displayFlags(), 5);
        // A type 3 with a single value from 0 to 1 turns into a bool parameter.
        QCOMPARE(created(R"(type="3" num_vals="1" min="0" max="1")")->type(), BoolParamType);
        const auto list = created(
            R"(type="7" num_items="2" item_id0="4" item_name0="A" item_id1="5" item_name1="B" value="5")");
        QCOMPARE(static_cast<ListParameter*>(*list)->currentItem()->name, "B");

        // store has to write the items along with the value, as createParameter has nothing but
        // the element to go by.
        QDomDocument document;
        QDomElement element = document.createElement("param");
        list->store(element, document);
        const std::unique_ptr<Parameter> again(createParameter(element));
        QCOMPARE(static_cast<ListParameter*>(*again)->currentItem()->name, "B");
    }

    void unusableTypesAreRefused_data()
    {
        QTest::addColumn<QByteArray>("attributes");
        // Some counts are missing, negative or huge, and the lists lack their items. The
        // attributes also serve as names of the rows.
        for (const char* attributes :
             {"", R"(type="9")", R"(type="1")", R"(type="7")", R"(type="7" num_items="1000")",
              R"(type="2")", R"(type="3" num_vals="-5")", R"(type="2" num_vals="262145")",
              R"(type="5" num_vals="2147483647")"})
            QTest::newRow(attributes) << QByteArray(attributes);
    }

    void unusableTypesAreRefused()
    {
        QFETCH(QByteArray, attributes);
        QVERIFY(!created(attributes));
    }

    void deepXmlIsRefused()
    {
        // Code that goes down such a tree by recursion can run out of stack, so the depth has to
        // be noticed before. The first text is well formed, and only its depth speaks against it.
        const int depth = 200000;
        QVERIFY(!parsedXml(QByteArray("<a>").repeated(depth) + QByteArray("</a>").repeated(depth)));
        QVERIFY(!parsedXml(QByteArray("<a>").repeated(depth))); // damaged too
        QVERIFY(!parsedXml("<a><b></a>"));
        // A document type alone is no reason to refuse.
        QVERIFY(parsedXml("<!DOCTYPE x><a><b/></a>"));
    }
};

static const TestCase<ParamXmlTest> paramXmlTest("ParamXmlTest");
#include "ParamXmlTest.moc"
