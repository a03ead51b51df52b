// Shows photos with graph filters, to judge them by:
// build/dev/catalogue-sheet PICTURE [--ends] FILTER... PHOTO...
//
// Each cell has the whole photo, the preview that the filter's dialog shows of it, and its middle
// at full size; with --ends the previews at both ends of each setting. Printed lines say
// how long each photo and its preview took, in milliseconds of all cores together.

#include "graphfilters/GraphFilter.h"
#include "graphfilters/GraphSource.h"

#include <QApplication>
#include <QDomDocument>
#include <QImageReader>
#include <QPainter>

#include <cstdio>
#include <ctime>

namespace {

constexpr QSize WHOLE(300, 220);
constexpr int TITLE = 16;
constexpr int GAP = 4;
constexpr QSize PREVIEW(320, 320);

// Both steps report failure by a negative number, and the second runs only if the first went well.
// A failure gives a null image, which leaves its place in the sheet empty. The graph is the
// filter's own, so parameters changed through settingsOf() take effect here.
QImage filtered(const GraphFilter& filter, const QImage& photo)
{
    HVKYXNodes::KYXNodeGraph* graph = filter.graph();
    return graph->setUp(GraphSource(photo).pixels()) < 0 || graph->filter(nullptr) < 0
               ? QImage()
               : graph->resultImage();
}

// Collects what is flagged as important, in the order of the graph's nodes. The pointers lead into
// the filter's graph, so they must not outlive it.
QList<HVUtils::Parameter*> settingsOf(const GraphFilter& filter)
{
    QList<HVUtils::Parameter*> found;
    for (HVNodes::Node* node : filter.graph()->nodes())
        for (const HVUtils::ParameterList& list : node->paramContainer()->paramLists())
            for (HVUtils::Parameter* parameter : list.parameters)
                if (parameter->displayFlags() & HVUtils::ParamImportant) found.append(parameter);
    return found;
}

// The actions hold the bare pointer and copies of the range's ends; nothing changes until one is
// called, and the parameter must still exist then.
template <class T>
QList<std::function<void()>> endsOf(HVUtils::NumGroupParameter<T>* parameter)
{
    T low = 0;
    T high = 0;
    parameter->getRange(&low, &high, nullptr);
    return {[=] { parameter->setValue(low, 0); }, [=] { parameter->setValue(high, 0); }};
}
// A number has two ends, a list offers each of its items, and any other parameter gives an empty
// list, for which settingsRow() makes no cell. The conversion to a pointer chooses the case: null
// goes on to the next one.
QList<std::function<void()>> endsOf(HVUtils::Parameter* parameter)
{
    // The template is the closer match for this pointer, so the call goes to it and not back to
    // this function.
    if (HVUtils::NumGroupParameter<int>* number = *parameter) return endsOf(number);
    if (HVUtils::NumGroupParameter<float>* number = *parameter) return endsOf(number);
    QList<std::function<void()>> ends;
    if (HVUtils::ListParameter* list = *parameter)
        for (int i = 0; i < list->items().size(); ++i)
            ends.append([=] { list->setValueByIndex(i); });
    return ends;
}

// One title over pictures that stand side by side; the cell is as wide as their number demands.
struct Cell
{
    QString title;
    QList<QImage> pictures;
};

/// Milliseconds of all cores.
long spent(std::clock_t start)
{
    // std::clock() counts the processor time of the whole process, so threads that work at once
    // add up and the number can exceed the time on the wall.
    return long(std::clock() - start) * 1000 / CLOCKS_PER_SEC;
}

// Goes through the rows twice, first to find the size, then to paint. The sheet is as wide as its
// widest row: two cells of three pictures need 6 * 304 = 1824 pixels. Each row is 220 + 16 = 236
// high.
QImage drawn(const QList<QList<Cell>>& rows)
{
    QSize size(0, 0);
    for (const QList<Cell>& row : rows) {
        int width = 0;
        for (const Cell& cell : row) width += int(cell.pictures.size()) * (WHOLE.width() + GAP);
        size = {std::max(size.width(), width), size.height() + WHOLE.height() + TITLE};
    }
    QImage sheet(size, QImage::Format_RGB32);
    sheet.fill(QColor(40, 40, 44));
    QPainter painter(&sheet);
    painter.setPen(Qt::white);
    QPoint corner;
    for (const QList<Cell>& row : rows) {
        corner.setX(0);
        for (const Cell& cell : row) {
            // The y of drawText() is the baseline, so the 4 pixels below it are for letters that
            // reach down.
            painter.drawText(corner + QPoint(2, TITLE - 4), cell.title);
            for (const QImage& picture : cell.pictures) {
                painter.drawImage(
                    corner + QPoint(0, TITLE),
                    picture.scaled(WHOLE, Qt::KeepAspectRatio, Qt::SmoothTransformation));
                // Moves on by the full width even if the picture is narrower or null, which keeps
                // the columns of all rows in line.
                corner.rx() += WHOLE.width() + GAP;
            }
        }
        corner.ry() += WHOLE.height() + TITLE;
    }
    return sheet;
}

/// The photo, its preview and its middle, and a line about the time.
Cell photoCell(const GraphFilter& filter, const QImage& photo)
{
    // Fits the photo into the square: 4000 x 3000 becomes 320 x 240. This happens before the clock
    // starts, so the scaling is not counted.
    const QImage small = photo.scaled(PREVIEW, Qt::KeepAspectRatio);
    const std::clock_t start = std::clock();
    const QImage result = filtered(filter, photo);
    const long whole = spent(start);
    const QImage preview = filtered(filter, small);
    std::printf("%6ld %5ld  %s\n", whole, spent(start) - whole, qPrintable(filter.info().name));
    // This piece has the size of a place in the sheet, so drawn() does not shrink it and single
    // pixels can be judged. Where a photo is smaller than the piece, copy() leaves the rest
    // transparent.
    QRect middle({}, WHOLE);
    middle.moveCenter(photo.rect().center());
    return {filter.info().name, {result, preview, result.copy(middle)}};
}

/// The photo without and with the filter, then what each setting does to it.
QList<Cell> settingsRow(const GraphFilter& filter, const QImage& photo)
{
    const QImage small = photo.scaled(PREVIEW, Qt::KeepAspectRatio);
    QList<Cell> row{{filter.info().name, {small, filtered(filter, small)}}};
    for (HVUtils::Parameter* parameter : settingsOf(filter)) {
        // The element keeps the parameter's value while its ends are tried.
        QDomDocument document;
        QDomElement before = document.createElement("param");
        parameter->store(before, document);
        Cell cell{parameter->userDescription(), {}};
        for (const auto& goToEnd : endsOf(parameter)) {
            goToEnd();
            cell.pictures.append(filtered(filter, small));
        }
        // Without this the next setting would be shown on top of this one's last end.
        parameter->load(before);
        parameter->notifyUpdate();
        if (!cell.pictures.isEmpty()) row.append(cell);
    }
    return row;
}

} // namespace

int main(int argc, char** argv)
{
    // The platform is chosen when the application object is made, so this has to come first;
    // offscreen needs no display.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    // Skips the program and the picture to write, which would otherwise be taken for a photo if it
    // exists from an earlier run.
    const QStringList arguments = application.arguments().mid(2);
    const bool showsEnds = arguments.contains("--ends");
    QList<QImage> photos;
    QList<std::shared_ptr<GraphFilter>> filters;
    for (const QString& argument : arguments) {
        // Whatever can be read as a picture is a photo, and the rest are names of filters. Photos
        // and filters may therefore come in any order.
        const QImage photo = QImageReader(argument).read();
        if (!photo.isNull())
            photos.append(photo.convertToFormat(QImage::Format_ARGB32));
        else if (argument != "--ends")
            filters.append(GraphFilter::fromTemplate(argument));
    }
    // A single filter that could not be made stops the run before any work is done.
    if (photos.isEmpty() || filters.isEmpty() || filters.contains(nullptr)) {
        std::fputs("usage: catalogue-sheet PICTURE [--ends] FILTER... PHOTO...\n", stderr);
        return 2;
    }

    QList<QList<Cell>> rows;
    for (const auto& filter : filters) {
        // Two filters and three photos make two rows of three cells here, but six rows with
        // --ends, one for each pair.
        if (!showsEnds) rows.append(QList<Cell>());
        for (const QImage& photo : photos) {
            if (showsEnds)
                rows.append(settingsRow(*filter, photo));
            else
                rows.last().append(photoCell(*filter, photo));
        }
    }
    return drawn(rows).save(application.arguments().at(1)) ? 0 : 1;
}
