// Paints with every brush shape and every falloff shape, to judge the tips by:
// build/dev/brush-sheet PICTURE [SIZE [FALLOFF]]

#include "PaintHost.h"
#include "app/Startup.h"
#include "options/editors/ImagesOption.h"
#include "tools/paint/BrushTool.h"

#include <QSpinBox>

namespace {

// The offsets in paintSample() are made for this size: the click sits at x 70, the stroke runs
// from 150 to 342, and its wave stays between y 45 and 145.
constexpr QSize CELL(400, 190);
constexpr int COLUMNS = 4;

/// A click, and a stroke of several directions beside it.
void paintSample(PaintHost* host, const QPoint& cell)
{
    host->click(cell + QPoint(70, 95));
    // The angle ends at 60 * 0.13 = 7.8, about one and a quarter waves, so the tip is seen going
    // up, down and along.
    QList<QPointF> way;
    for (int i = 0; i <= 60; ++i)
        way.append(cell + QPointF(150 + i * 3.2, 95 + 50 * std::sin(i * 0.13)));
    host->drag(way);
}

} // namespace

int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    const Startup startup;
    const QStringList arguments = application.arguments();
    if (!startup.isReady() || arguments.size() < 2) return 1;

    // Room for 4 * 7 = 28 samples of both kinds together; more shapes than that need more rows.
    PaintHost host(QSize(CELL.width() * COLUMNS, CELL.height() * 7));
    auto* brush = host->tool<BrushTool>();
    brush->activate();
    QWidget* panel = brush->toolSettings();
    option<QSpinBox>(panel, "Size")->setValue(arguments.value(2, "60").toInt());
    option<QSpinBox>(panel, "Falloff")->setValue(arguments.value(3, "50").toInt());
    int cell = 0;
    for (const char* kind : {"Brush Shapes", "Falloff Shapes"}) {
        for (ImagesOption* shapes : brush->findChildren<ImagesOption*>()) {
            if (shapes->name() != kind) continue;
            for (int i = 0; i < shapes->imagesCount(); ++i, ++cell) {
                shapes->updateItem(i);
                // The cell number runs on from one list to the next. Cell 6 is in column 2 of row
                // 1, so its corner is at (800, 190).
                paintSample(&host, {cell % COLUMNS * CELL.width(), cell / COLUMNS * CELL.height()});
            }
            // Back to the first item, so that the next list is painted with this one in a fixed
            // state.
            shapes->updateItem(0);
        }
    }
    QImage sheet(host.document()->size(), QImage::Format_RGB32);
    sheet.fill(Qt::white);
    QPainter(&sheet).drawImage(0, 0, host->merged(host->currentDocumentId()));
    return sheet.save(arguments.at(1)) ? 0 : 1;
}
