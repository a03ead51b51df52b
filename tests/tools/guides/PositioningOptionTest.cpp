/*
 * Checks two option panels by driving them as a user would, through menu actions and child
 * widgets, and reading the outcome from signals, getters and serialized bytes. The positioning
 * panel must switch showing and snapping together from the menu, yet store them apart. The rulers
 * panel must report the unit whose entry was triggered.
 */
#include "TestCase.h"

#include "OptionStreams.h"
#include "hv_utils/UnitsOperation.h"
#include "tools/guides/PositioningOption.h"

#include <QSignalSpy>

class PositioningOptionTest : public QObject
{
    Q_OBJECT

private slots:
    void menuEntriesSwitchSnappingAlong()
    {
        PositioningOption option("Positioning");
        QSignalSpy showGuides(&option, &PositioningOption::showGuides);
        QSignalSpy snapToGuides(&option, &PositioningOption::snapToGuides);
        QSignalSpy showGrid(&option, &PositioningOption::showGrid);
        QSignalSpy snapToGrid(&option, &PositioningOption::snapToGrid);
        QCOMPARE(option.actions().size(), 7);
        // One trigger must send two signals. Entry 1 starts out on, so both guide signals carry
        // false; entry 3 starts out off, so both grid signals carry true.
        option.actions().at(1)->trigger();
        option.actions().at(3)->trigger();
        QCOMPARE(showGuides.first().first().toBool(), false);
        QCOMPARE(snapToGuides.first().first().toBool(), false);
        QCOMPARE(showGrid.first().first().toBool(), true);
        QCOMPARE(snapToGrid.first().first().toBool(), true);
        QCOMPARE(option.gridUnits(), "Pixels");
    }

    void snappingComesBackApartFromShowing()
    {
        PositioningOption option("Positioning");
        // Guides are shown, but attract nothing.
        auto* snapping = option.findChild<SnappingOption*>();
        snapping->setSnapToGuides(false);
        snapping->setSnapToBoundaries(true);
        option.saveGuides("guides");
        option.saveRulerV("ruler");

        PositioningOption copy("Copy");
        QSignalSpy guides(&copy, &PositioningOption::deserializeGuides);
        read(copy, bytesOf(option));
        auto* copied = copy.findChild<SnappingOption*>();
        QVERIFY(!copied->isSnapToGuides());
        QVERIFY(copied->isSnapToBoundaries());
        // Entry 1 stands for showing, so it stays checked although snapping to guides came back
        // off.
        QVERIFY(copy.actions().at(1)->isChecked());
        QCOMPARE(guides.first().first().toByteArray(), "guides");
        QCOMPARE(bytesOf(copy), bytesOf(option));

        // Nine missing bytes cut the stream short. The count of guide signals stays at 1, so an
        // incomplete stream must not announce guides.
        read(copy, bytesOf(option).chopped(9));
        QCOMPARE(guides.size(), 1);
    }

    void rulerUnitsFollowTheMenu()
    {
        RulersOption option("Units");
        QSignalSpy units(&option, &RulersOption::unitsChanged);
        for (QAction* unit : option.menu()->actions()) {
            unit->trigger();
            QCOMPARE(option.units(), unit->text());
        }
        QCOMPARE(units.last().first().toString(), "Percents");
    }
};

static const TestCase<PositioningOptionTest> positioningOptionTest("PositioningOptionTest");
#include "PositioningOptionTest.moc"
