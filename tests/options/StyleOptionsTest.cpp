#include "TestCase.h"

#include "OptionStreams.h"
#include "options/ColorOption.h"
#include "options/GroupBoxOption.h"
#include "options/LineJoinOption.h"
#include "options/LineStyleOption.h"
#include "options/RefinedCurveOption.h"
#include "options/SizeOption.h"
#include "tools/text/TextOption.h"

#include <QComboBox>
#include <QGroupBox>
#include <QSignalSpy>
#include <QSpinBox>

namespace {

SizeOptionConfig sizeConfig(const QSize& value, SizeOptionSyncPolicy sync)
{
    return {value, {1, 1}, {10000, 10000}, sync};
}

QStringList entriesOf(const QComboBox* box)
{
    QStringList entries;
    for (int i = 0; i < box->count(); ++i) entries.append(box->itemText(i));
    return entries;
}

} // namespace

class StyleOptionsTest : public QObject
{
    Q_OBJECT

private slots:
    void pensAreEdited()
    {
        LineStyleOption option("Line");
        option.initialize(7);
        const QList<QComboBox*> boxes = option.widget()->findChildren<QComboBox*>();
        QCOMPARE(entriesOf(boxes.at(0)), (QStringList{"Solid", "Dash", "Dot"}));
        QCOMPARE(entriesOf(boxes.at(1)), (QStringList{"Square", "Round"}));

        Model<QPen> model(QPen(Qt::red, 5, Qt::DotLine, Qt::RoundCap));
        QSignalSpy changes(&option, &LineStyleOption::changed);
        model.addItem(&option);
        QCOMPARE(changes.size(), 0);
        QCOMPARE(boxes.at(0)->currentText(), "Dot");
        QCOMPARE(boxes.at(1)->currentText(), "Round");
        QCOMPARE(option.widget()->findChild<QSpinBox*>()->value(), 5);

        boxes.at(0)->setCurrentIndex(1);
        QCOMPARE(changes.size(), 1);
        QCOMPARE(model.value().style(), Qt::DashLine);
        QCOMPARE(model.value().color(), QColor(Qt::red));

        LineStyleOption copy("Copy");
        copy.initialize(7);
        Model<QPen> copied;
        copied.addItem(&copy);
        read(copy, bytesOf(option));
        QCOMPARE(copied.value().width(), 5);
        QCOMPARE(copied.value().style(), Qt::DashLine);
        QCOMPARE(copied.value().capStyle(), Qt::RoundCap);
    }

    void joinsAreChosen()
    {
        LineJoinOption option("Join");
        QCOMPARE(option.joinStyle(), Qt::RoundJoin);
        option.widget()->findChild<QComboBox*>()->setCurrentIndex(0);
        QCOMPARE(option.joinStyle(), Qt::MiterJoin);
    }

    void aFrameStreamsWhatItHolds()
    {
        ColorOption color("Color");
        color.setColor(Qt::red);
        GroupBoxOption frame(&color, "Frame");
        QCOMPARE(bytesOf(frame), bytesOf(color));
        QCOMPARE(qobject_cast<QGroupBox*>(frame.widget())->title(), "Frame");
        QSignalSpy changes(&color, &ColorOption::changed);
        read(frame, bytesOf(color));
        QCOMPARE(changes.size(), 0);
        frame.setDisabled(true);
        QVERIFY(!color.widget()->isEnabled());
    }

    void sidesMoveTogether_data()
    {
        QTest::addColumn<QSize>("before");
        QTest::addColumn<int>("sync");
        QTest::addColumn<QSize>("after");
        QTest::newRow("linked") << QSize(100, 100) << 1 << QSize(150, 150);
        QTest::newRow("in proportion") << QSize(200, 100) << 1 << QSize(150, 75);
        QTest::newRow("free") << QSize(100, 100) << 2 << QSize(150, 100);
    }
    void sidesMoveTogether()
    {
        QFETCH(QSize, before);
        QFETCH(int, sync);
        SizeOption option("Size");
        Model<SizeOptionConfig> model(sizeConfig(before, SizeOptionSyncPolicy(sync)));
        model.addItem(&option);
        QSignalSpy changes(&option, &SizeOption::changed);
        option.widget()->findChildren<QSpinBox*>().first()->setValue(150);
        QTEST(option.value(), "after");
        QCOMPARE(model.value().value, option.value());
        QCOMPARE(changes.size(), 1);
    }

    /// Also by way of sizes that can't be shown, and by many small steps.
    void proportionsLast()
    {
        SizeOption option("Size");
        option.setConfig(sizeConfig({100, 33}, SyncOn));
        const QList<QSpinBox*> sides = option.widget()->findChildren<QSpinBox*>();
        for (int width = 99; width > 0; --width) sides.first()->setValue(width);
        QCOMPARE(option.value(), QSize(1, 1));
        sides.first()->setValue(50);
        QCOMPARE(option.value(), QSize(50, 17));
        sides.last()->setValue(66);
        QCOMPARE(option.value(), QSize(200, 66));
        option.setValue({100, 200});
        sides.last()->setValue(20);
        QCOMPARE(option.value(), QSize(10, 20));
    }

    void equalLimitsHoldTheOtherSide()
    {
        SizeOption option("Size");
        option.setConfig({{50, 20}, {1, 20}, {100, 20}, SyncOn});
        option.widget()->findChildren<QSpinBox*>().first()->setValue(60);
        QCOMPARE(option.value(), QSize(60, 20));
    }

    void limitsHoldTheSize()
    {
        SizeOption option("Size");
        option.setValue({50, 60});
        QCOMPARE(option.value(), QSize(50, 60));
        option.setConfig(sizeConfig({20000, 5}, SyncOff));
        QCOMPARE(option.value(), QSize(10000, 5));
        option.setSyncPolicy(SyncOn);
        option.setLabels("W", "");

        const std::unique_ptr<SizeOption> copy(option.duplicate());
        QCOMPARE(bytesOf(*copy), bytesOf(option));
        QSignalSpy changes(copy.get(), &SizeOption::changed);
        read(*copy, bytesOf(option));
        QCOMPARE(changes.size(), 0);
        delete copy->widget();
        QCOMPARE(bytesOf(*copy), bytesOf(option));
    }

    void textsStartLeft()
    {
        TextOption option(QFont("Sans", 13), "Text");
        QCOMPARE(option.alignment(), Qt::AlignLeft);
        QSignalSpy changes(&option, &TextOption::changed);
        option.widget()->findChild<QComboBox*>()->setCurrentIndex(1);
        QCOMPARE(option.alignment(), Qt::AlignCenter);
        option.setColor(option.color());
        option.setAlignment(Qt::AlignRight);
        QCOMPARE(changes.size(), 1);
        TextOption copy(QFont(), "Copy");
        read(copy, bytesOf(option));
        QCOMPARE(copy.font(), option.font());
    }

    void refinementGoesByLevels()
    {
        RefinedCurveOption option(Option::Form);
        QCOMPARE(option.config(), (RefinedCurveOptionConfig{0.125, false}));
        QCOMPARE(bytesOf(option), QByteArray("\0\0\0\0\x0a", 5));
        Model<RefinedCurveOptionConfig> model({0.625, true});
        QSignalSpy changes(&option, &RefinedCurveOption::changed);
        model.addItem(&option);
        QCOMPARE(option.config(), model.value());
        QCOMPARE(changes.size(), 1);
        option.widget()->findChild<QSpinBox*>()->setValue(90);
        QCOMPARE(model.value(), (RefinedCurveOptionConfig{1.125, true}));
    }
};

static const TestCase<StyleOptionsTest> styleOptionsTest("StyleOptionsTest");
#include "StyleOptionsTest.moc"
