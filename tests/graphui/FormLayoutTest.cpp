#include "TestCase.h"

#include "graphui/KDLayoutStruct.h"
#include "graphui/KDSynchronizedFormLayout.h"

#include <QtWidgets>

using Form = KDSynchronizedFormLayout;

class FormLayoutTest : public QObject
{
    Q_OBJECT

private slots:
    void sharesSpace_data();
    void sharesSpace();
    void spreadsWhatNobodyTakes();
    void fieldsOfAGroupLineUp();
    void groupComesToRest();
    void hiddenRowsTakeNoRoom();
    void headingSpansTheForm();
    void longRowsWrap();
    void rowsKeepTheirItems();
    void wrongUseIsRefused();
    void goesBeforeOthersOfItsGroup();
};

namespace {

struct Wish
{
    int stretch, minimum, hint, maximum;
};

QLabel* label(const QString& text)
{
    return new QLabel(text);
}

/// A form in a widget of its own with one row.
struct Section : QWidget
{
    explicit Section(const QString& text, QWidget* parent = nullptr)
        : QWidget(parent)
        , form(new Form)
        , title(label(text))
        , field(new QLineEdit)
    {
        setLayout(form);
        form->addRow(title, field);
    }
    int fieldX() const { return field->x(); }

    Form* form;
    QLabel* title;
    QLineEdit* field;
};

} // namespace

void FormLayoutTest::sharesSpace_data()
{
    QTest::addColumn<QList<Wish>>("wishes");
    QTest::addColumn<int>("space");
    QTest::addColumn<QList<int>>("sizes");
    constexpr int ANY = KDLayoutStruct::MAXIMUM;
    const auto row = [](const char* name, const QList<Wish>& wishes, int space,
                        const QList<int>& sizes) {
        QTest::newRow(name) << wishes << space << sizes;
    };
    row("below the minima", {{0, 10, 10, ANY}, {0, 20, 20, ANY}, {0, 30, 30, ANY}}, 30,
        {10, 10, 10});
    row("the largest give way", {{0, 10, 10, ANY}, {0, 20, 20, ANY}, {0, 30, 30, ANY}}, 45,
        {10, 17, 18});
    row("no room at all", {{0, 10, 10, ANY}, {0, 20, 20, ANY}}, 0, {0, 0});
    row("below the hints", {{0, 0, 50, ANY}, {0, 0, 50, ANY}}, 60, {30, 30});
    row("down to a minimum", {{0, 45, 50, ANY}, {0, 0, 50, ANY}}, 60, {45, 15});
    row("by stretch", {{1, 0, 10, ANY}, {2, 0, 10, ANY}}, 90, {30, 60});
    row("up to a maximum", {{1, 0, 10, 20}, {1, 0, 10, ANY}}, 100, {20, 80});
    row("rounded shares add up", {{1, 0, 0, ANY}, {1, 0, 0, ANY}, {1, 0, 0, ANY}}, 100,
        {33, 34, 33});
    row("only who stretches grows", {{0, 0, 10, ANY}, {1, 0, 10, ANY}}, 100, {10, 90});
}

void FormLayoutTest::sharesSpace()
{
    QFETCH(const QList<Wish>, wishes);
    QFETCH(const int, space);
    QFETCH(const QList<int>, sizes);
    QList<KDLayoutStruct> chain;
    for (const Wish& wish : wishes) {
        KDLayoutStruct slot;
        slot.init(wish.stretch, wish.minimum);
        slot.sizeHint = wish.hint;
        slot.maximumSize = wish.maximum;
        slot.empty = false;
        chain.append(slot);
    }
    kdGeomCalc(chain, 0, int(chain.size()), 5, space, -1);
    int next = 5;
    for (int i = 0; i < chain.size(); ++i) {
        QCOMPARE(chain[i].size, sizes[i]);
        QCOMPARE(chain[i].pos, next);
        next += sizes[i];
    }
}

void FormLayoutTest::spreadsWhatNobodyTakes()
{
    KDLayoutStruct fixed;
    fixed.init(0, 10);
    fixed.maximumSize = 10;
    fixed.empty = false;
    fixed.spacing = 2;
    QList<KDLayoutStruct> chain{fixed, fixed};
    kdGeomCalc(chain, 0, 2, 0, 52, -1); // 30 more than needed: three gaps
    QCOMPARE(chain[0].pos, 10);
    QCOMPARE(chain[1].pos, 32);
    kdGeomCalc(chain, 0, 2, 0, 24, 4);
    QCOMPARE(chain[1].pos, 14);

    KDLayoutStruct nothing;
    chain = {nothing, nothing};
    kdGeomCalc(chain, 0, 2, 0, -5, 4); // smaller than its margins
    QCOMPARE(chain[1].pos, chain[0].pos + chain[0].size);
}

void FormLayoutTest::fieldsOfAGroupLineUp()
{
    QWidget window;
    auto* layout = new QVBoxLayout(&window);
    auto* first = new Section("Size");
    auto* second = new Section("A rather long label");
    for (Section* section : {first, second}) {
        layout->addWidget(section);
        section->form->setSynchronizedLayouts({first->form, second->form});
    }
    window.resize(400, 200);
    window.show();
    const int x = first->fieldX();
    QCOMPARE(second->fieldX(), x);
    QVERIFY(x > second->title->sizeHint().width());

    second->title->hide();
    QCoreApplication::processEvents();
    QCOMPARE(first->fieldX(), x);
    second->title->setText("An even longer label than before");
    second->title->show();
    QTRY_VERIFY(first->fieldX() > x);
    QCOMPARE(second->fieldX(), first->fieldX());
}

/// Each layout tells the others that it changed: that must end.
void FormLayoutTest::groupComesToRest()
{
    struct Counter : QObject
    {
        bool eventFilter(QObject*, QEvent* event) override
        {
            count += event->type() == QEvent::LayoutRequest;
            return false;
        }
        int count = 0;
    } counter;
    QWidget window;
    auto* layout = new QVBoxLayout(&window);
    QList<Form*> forms;
    for (const char* name : {"One", "Another one", "A third"}) {
        auto* section = new Section(name);
        layout->addWidget(section);
        forms.append(section->form);
    }
    for (Form* form : std::as_const(forms)) form->setSynchronizedLayouts(forms);
    window.show();
    qApp->installEventFilter(&counter);
    forms[1]->addRow("One more", new QSpinBox);
    for (int i = 0; i < 50; ++i) QCoreApplication::processEvents();
    QVERIFY(counter.count > 0);
    counter.count = 0;
    for (int i = 0; i < 50; ++i) QCoreApplication::processEvents();
    QCOMPARE(counter.count, 0);
}

void FormLayoutTest::hiddenRowsTakeNoRoom()
{
    Section section("First");
    const int height = section.form->sizeHint().height();
    auto* other = new QLineEdit;
    auto* title = label("Second");
    section.form->addRow(title, other);
    QVERIFY(section.form->sizeHint().height() > height);
    title->hide();
    other->hide();
    section.form->invalidate();
    QCOMPARE(section.form->sizeHint().height(), height);
}

void FormLayoutTest::headingSpansTheForm()
{
    Section section("Label");
    auto* heading = new QGroupBox("Heading");
    section.form->insertRow(0, heading);
    section.resize(300, 200);
    section.show();
    const QMargins margins = section.form->contentsMargins();
    QCOMPARE(heading->x(), margins.left());
    QCOMPARE(heading->width(), 300 - margins.left() - margins.right());
    QVERIFY(section.field->y() > heading->geometry().bottom());
}

void FormLayoutTest::longRowsWrap()
{
    Section section("A label that takes much room");
    section.form->setRowWrapPolicy(Form::WrapLongRows);
    QVERIFY(section.form->hasHeightForWidth());
    const int wide = section.form->heightForWidth(1000);
    const int narrow = section.form->heightForWidth(section.title->sizeHint().width() + 40);
    QVERIFY(narrow > wide);
    section.resize(1000, wide);
    section.show();
    QVERIFY(section.field->x() > 0);
    QVERIFY(section.field->y() < section.title->geometry().bottom());

    section.form->setRowWrapPolicy(Form::WrapAllRows);
    section.resize(1000, 200);
    section.form->activate();
    QVERIFY(section.field->y() > section.title->geometry().bottom());
    QCOMPARE(section.field->x(), section.form->contentsMargins().left());
}

void FormLayoutTest::rowsKeepTheirItems()
{
    QWidget window;
    auto* form = new Form(&window);
    auto* name = new QLineEdit;
    form->addRow("Name", name);
    auto* row = new QHBoxLayout;
    form->insertRow(0, label("Size"), row);
    form->setWidget(4, Form::SpanningRole, new QPushButton);
    QCOMPARE(form->rowCount(), 5);
    QCOMPARE(form->count(), 5);
    QCOMPARE(qobject_cast<QLabel*>(form->labelForField(name))->text(), "Name");
    QCOMPARE(qobject_cast<QLabel*>(form->labelForField(row))->text(), "Size");

    int at = 0;
    Form::ItemRole role = Form::LabelRole;
    form->getWidgetPosition(name, &at, &role);
    QCOMPARE(at, 1);
    QCOMPARE(role, Form::FieldRole);
    QVERIFY(!form->itemAt(1, Form::SpanningRole));
    QVERIFY(form->itemAt(4, Form::SpanningRole));

    const std::unique_ptr<QLayoutItem> taken(form->takeAt(form->indexOf(name)));
    QCOMPARE(taken->widget(), name);
    QVERIFY(!form->itemAt(1, Form::FieldRole));
    QCOMPARE(form->count(), 4);
}

void FormLayoutTest::wrongUseIsRefused()
{
    Section section("Label");
    QTest::ignoreMessage(QtWarningMsg, "KDSynchronizedFormLayout::Private::setItem: Cell (0, 1) "
                                       "already occupied");
    section.form->setWidget(0, Form::FieldRole, new QLineEdit(&section));
    QTest::ignoreMessage(QtWarningMsg, "KDSynchronizedFormLayout::takeAt: Invalid index 7");
    QVERIFY(!section.form->takeAt(7));
    QTest::ignoreMessage(QtWarningMsg, "KDSynchronizedFormLayout: Cannot add null field to ");
    section.form->addRow(static_cast<QWidget*>(nullptr));
    QCOMPARE(section.form->rowCount(), 1);
}

void FormLayoutTest::goesBeforeOthersOfItsGroup()
{
    Section first("First");
    {
        Section second("A much longer second label");
        for (Section* section : {&first, &second})
            section->form->setSynchronizedLayouts({first.form, second.form});
        first.show();
    }
    first.form->addRow("More", new QLineEdit);
    first.form->activate();
    QCOMPARE(first.form->synchronizedLayouts().size(), 2);
}

static TestCase<FormLayoutTest> registration("FormLayoutTest");
#include "FormLayoutTest.moc"
