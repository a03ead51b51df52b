#include "TestCase.h"

#include "OptionStreams.h"
#include "options/BoolOption.h"
#include "options/DiscretValueComboBoxOption.h"
#include "options/IntOption.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QSignalSpy>

namespace {

/// The labels of a form's rows, "-" for a row without one.
QStringList labelsOf(const Option& group)
{
    QStringList labels;
    auto* form = qobject_cast<QFormLayout*>(group.widget()->layout());
    for (int row = 0; row < form->rowCount(); ++row) {
        const QLayoutItem* label = form->itemAt(row, QFormLayout::LabelRole);
        labels.append(label ? qobject_cast<QLabel*>(label->widget())->text() : "-");
    }
    return labels;
}

} // namespace

class OptionTest : public QObject
{
    Q_OBJECT

private slots:
    void groupsHoldLeaves()
    {
        Option panel(Option::Form, "Panel", nullptr);
        Option group(Option::Form, "Group", nullptr);
        BoolOption first(true, "First");
        IntOption second(42, "Second");
        BoolOption late(false, "Late");
        group.addSuboption(&first);
        group.addSuboption(&second);
        panel.addSuboption(&group);
        group.addSuboption(&late);

        QCOMPARE(panel.suboptions(), (QList<Option*>{&first, &second}));
        QCOMPARE(qobject_cast<QCheckBox*>(first.widget())->text(), "First");
        QCOMPARE(labelsOf(panel), (QStringList{"-", "Second"}));
        QCOMPARE(bytesOf(panel), QByteArray("\1\0\0\0\x2a", 5));
        read(panel, QByteArray("\0\0\0\0\x07", 5));
        QVERIFY(!first.value());
        QCOMPARE(second.value(), 7);

        QTest::ignoreMessage(QtDebugMsg, "Detected circular dependencies: Option ` \"Panel\" ` "
                                         "already contains option ` \"First\" `");
        first.addSuboption(&panel);
        QCOMPARE(first.suboptions(), QList<Option*>{&first});
    }

    void aGroupOutlivesItsLeaves()
    {
        Option group;
        auto leaf = std::make_unique<BoolOption>(true, "Leaf");
        group.addSuboption(leaf.get());
        leaf.reset();
        group.setEnabled(false);
        QVERIFY(bytesOf(group).isEmpty());

        BoolOption orphan(true, "Orphan");
        delete orphan.widget();
        QVERIFY(!orphan.value());
        QVERIFY(bytesOf(orphan).isEmpty());
    }

    void aCheckBoxEnablesOptions()
    {
        BoolOption enabler(false, "Enabler");
        IntOption when(1, "When");
        IntOption unless(1, "Unless");
        Option group;
        group.addSuboption(&when, &enabler, true);
        group.addSuboption(&unless, &enabler, false);
        QVERIFY(!when.widget()->isEnabled());
        QVERIFY(unless.widget()->isEnabled());
        qobject_cast<QCheckBox*>(enabler.widget())->click();
        QVERIFY(when.widget()->isEnabled());
        QVERIFY(!unless.widget()->isEnabled());
    }

    void rowsHideWithTheirLabels()
    {
        for (Option::Layout layout : {Option::Form, Option::Horizontal}) {
            Option group(layout, "Group", nullptr);
            IntOption hidden(1, "Hidden");
            IntOption shown(1, "Shown");
            group.addSuboption(&hidden);
            group.addSuboption(&shown);
            group.setSuboptionVisible(&hidden, false);
            int visibleLabels = 0;
            for (const QLabel* label : group.widget()->findChildren<QLabel*>())
                visibleLabels += !label->isHidden();
            QCOMPARE(visibleLabels, 1);
            QVERIFY(hidden.widget()->isHidden());
            QVERIFY(!shown.widget()->isHidden());
        }
    }

    void modelsAndItemsShareAValue()
    {
        Model<int> model(500);
        IntOption first(1, "First");
        IntOption second(1, "Second");
        model.addItem(&first);
        QCOMPARE(first.value(), 100);
        QCOMPARE(model.value(), 500);
        model.addItem(&second);
        first.setValue(30);
        QCOMPARE(model.value(), 30);
        QCOMPARE(second.value(), 30);
        {
            IntOption gone(1, "Gone");
            model.addItem(&gone);
        }
        model.setValue(31);
        QCOMPARE(first.value(), 31);

        auto other = std::make_unique<Model<int>>(5);
        other->addItem(&first);
        other.reset();
        first.setValue(6);
        QCOMPARE(model.value(), 31);
    }

    void readingASwitchAnnouncesIt()
    {
        BoolOption option(true, "Option");
        QSignalSpy changes(&option, &BoolOption::changed);
        read(option, "\1");
        QCOMPARE(changes.size(), 1);
        read(option, "");
        QVERIFY(option.value());
        option.setValue(true);
        QCOMPARE(changes.size(), 1);
    }

    void listsComeBackWithTheirChoice()
    {
        ComboBoxOption option("Option");
        option.addValue("One", 1);
        option.addValue("Two", "two");
        option.addValue("Three", QVariant(), true);
        Model<int> model(0);
        ComboBoxOption copy("Copy");
        model.addItem(&copy);
        read(copy, bytesOf(option));
        QCOMPARE(copy.comboBox()->count(), 3);
        QCOMPARE(copy.itemData(1).toString(), "two");
        QCOMPARE(model.value(), 2);

        const std::unique_ptr<ComboBoxOption> twin(copy.duplicate());
        QCOMPARE(bytesOf(*twin), bytesOf(option));

        // A damaged count or a cut leaves the list alone.
        QByteArray damaged = bytesOf(option);
        damaged[0] = 0x7f;
        read(copy, damaged);
        read(copy, bytesOf(option).chopped(1));
        QCOMPARE(bytesOf(copy), bytesOf(option));
    }

    void choicesTellWhoMadeThem()
    {
        ComboBoxOption option("Option");
        option.addValue("One");
        option.addValue("Two");
        QSignalSpy changed(&option, qOverload<QString>(&ComboBoxOption::valueChanged));
        QSignalSpy byUser(&option, qOverload<int>(&ComboBoxOption::valueChangedByUser));
        option.setCurrentValue("two");
        QCOMPARE(changed.size(), 0);
        option.setCurrentValue("Two");
        QCOMPARE(changed.size(), 1);
        QCOMPARE(changed.first().first().toString(), "Two");
        QCOMPARE(byUser.size(), 0);
        option.updateItem(0);
        QCOMPARE(byUser.size(), 1);
    }

    void numbersThatAreNotListedAreCustom()
    {
        DiscretValueComboBoxOption option("Zoom", nullptr, {});
        QVERIFY(!option.isDiscretValuesInit());
        option.setDiscretValues({100, 200});
        Model<int> model(200);
        model.addItem(&option);
        QCOMPARE(option.comboBox()->currentText(), "200");
        model.setValue(150);
        QCOMPARE(option.comboBox()->currentText(), "Custom");
        QCOMPARE(model.value(), 150);
        QSignalSpy changed(&option, qOverload<QString>(&ComboBoxOption::valueChanged));
        option.comboBox()->setCurrentIndex(1);
        QCOMPARE(model.value(), 100);
        QCOMPARE(changed.first().first().toString(), "100");
        read(option, bytesOf(option));
        QCOMPARE(model.value(), 100);
    }
};

static const TestCase<OptionTest> optionTest("OptionTest");
#include "OptionTest.moc"
