// Shows photos with every filter of the filters browser at its default settings, to judge them by:
// build/dev/filter-sheet PICTURE PHOTO... Each cell has the whole photo and its middle at full
// size.

#include "PaintHost.h"
#include "app/Startup.h"
#include "filters/FiltersPackPreviewTarget.h"
#include "tools/FiltersPackPreviewTool.h"
#include "tools/PaintChain.h"

#include <QPainter>

namespace {

constexpr QSize WHOLE(330, 220);
constexpr QSize MIDDLE(220, 220);
constexpr int TITLE = 16;
constexpr QSize CELL(WHOLE.width() + MIDDLE.width() + 8, WHOLE.height() + TITLE + 4);

void drawCell(QPainter* painter, const QPoint& corner, const QString& title, const QImage& photo)
{
    painter->drawText(corner + QPoint(2, TITLE - 4), title);
    const QImage whole = photo.scaled(WHOLE, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    painter->drawImage(corner + QPoint(0, TITLE), whole);
    QRect middle(QPoint(0, 0), MIDDLE);
    middle.moveCenter(photo.rect().center());
    painter->drawImage(corner + QPoint(WHOLE.width() + 4, TITLE), photo, middle);
}

} // namespace

int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    const Startup startup;
    const QStringList arguments = application.arguments();
    if (!startup.isReady() || arguments.size() < 3) return 1;

    PaintHost host;
    FiltersPackPreviewTarget target;
    PaintChain chain;
    chain.addTarget(&target);
    QList<QAction*> filters;
    for (Tool* tool : host->toolPlainList()) {
        auto* filterTool = dynamic_cast<FiltersPackPreviewTool*>(tool);
        if (!filterTool) continue;
        filterTool->setPreviewCanvas(&chain);
        filters += tool->toolActions().actions();
    }

    const int photos = int(arguments.size()) - 2;
    QImage sheet(CELL.width() * photos, CELL.height() * int(filters.size() + 1),
                 QImage::Format_RGB32);
    sheet.fill(Qt::white);
    QPainter painter(&sheet);
    for (int i = 0; i < photos; ++i) {
        const QImage photo(arguments[i + 2]);
        if (photo.isNull()) return 1;
        const int x = i * CELL.width();
        drawCell(&painter, {x, 0}, arguments[i + 2], photo);
        for (int f = 0; f < filters.size(); ++f) {
            target.setImage(photo.convertToFormat(QImage::Format_ARGB32_Premultiplied));
            FiltersPackPreviewTool::preview(filters[f]);
            drawCell(&painter, {x, (f + 1) * CELL.height()}, filters[f]->text(), target.input());
        }
    }
    painter.end();
    return sheet.save(arguments[1]) ? 0 : 1;
}
