// Shows photos with graph filters, to judge them by:
// build/dev/catalogue-sheet PICTURE [--ends] FILTER... PHOTO...
//
// Each cell has the whole photo, the preview that the filter's dialog shows of it, and its middle
// at full size; with --ends the previews at both ends of each setting. A line for each filter says
// how long it took: for the first photo and for its preview, in milliseconds of all cores together.

#include "graphui/HVTemplate.h"
#include "kyx_nodes/hvkn_nodegraph.h"

#include <QApplication>
#include <QDomDocument>
#include <QImageReader>
#include <QPainter>

#include <cstdio>
#include <ctime>

using HVKYXNodes::KYXNodeGraph;

namespace {

constexpr QSize WHOLE(300, 220);
constexpr int TITLE = 16;
constexpr int GAP = 4;
constexpr int PREVIEW = 320;

struct Filter
{
    explicit Filter(const QString& path)
        : file(path)
        , graph(dynamic_cast<KYXNodeGraph*>(file.loadNodeGraphFromFile(&outer, true, false, true)))
    {
    }

    QImage applied(const QImage& photo)
    {
        if (graph->setUp(photo) < 0 || graph->filter(nullptr) < 0) return {};
        return graph->resultImage();
    }
    QList<HVUtils::Parameter*> settings() const
    {
        QList<HVUtils::Parameter*> found;
        for (HVNodes::Node* node : graph->nodes())
            for (const HVUtils::ParameterList& list : node->paramContainer()->paramLists())
                for (HVUtils::Parameter* parameter : list.parameters)
                    if (parameter->displayFlags() & HVUtils::ParamImportant) found << parameter;
        return found;
    }

    KYXNodeGraph outer;
    HVTemplate file;
    KYXNodeGraph* graph;
};

template <class T>
QList<std::function<void()>> endsOf(HVUtils::NumGroupParameter<T>* parameter)
{
    T low = 0;
    T high = 0;
    parameter->getRange(&low, &high, nullptr);
    return {[=] { parameter->setValue(low, 0); }, [=] { parameter->setValue(high, 0); }};
}
QList<std::function<void()>> endsOf(HVUtils::Parameter* parameter)
{
    if (HVUtils::NumGroupParameter<int>* number = *parameter) return endsOf(number);
    if (HVUtils::NumGroupParameter<float>* number = *parameter) return endsOf(number);
    QList<std::function<void()>> ends;
    if (HVUtils::ListParameter* list = *parameter)
        for (int i = 0; i < list->items().size(); ++i)
            ends.append([=] { list->setValueByIndex(i); });
    return ends;
}

struct Cell
{
    QString title;
    QList<QImage> pictures;
};

QImage scaled(const QImage& picture, const QSize& size)
{
    return picture.scaled(size, Qt::KeepAspectRatio, Qt::SmoothTransformation);
}

/// Milliseconds of all cores.
long spent(std::clock_t start)
{
    return long(std::clock() - start) * 1000 / CLOCKS_PER_SEC;
}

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
            painter.drawText(corner + QPoint(2, TITLE - 4), cell.title);
            for (const QImage& picture : cell.pictures) {
                painter.drawImage(corner + QPoint(0, TITLE), scaled(picture, WHOLE));
                corner.rx() += WHOLE.width() + GAP;
            }
        }
        corner.ry() += WHOLE.height() + TITLE;
    }
    return sheet;
}

} // namespace

int main(int argc, char** argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    const QStringList arguments = application.arguments().mid(2);
    QList<QImage> photos;
    QStringList filters;
    for (const QString& argument : arguments) {
        const QImage photo = QImageReader(argument).read();
        if (!photo.isNull())
            photos.append(photo.convertToFormat(QImage::Format_ARGB32));
        else if (argument != "--ends")
            filters.append(argument);
    }
    if (photos.isEmpty() || filters.isEmpty()) {
        std::fputs("usage: catalogue-sheet PICTURE [--ends] FILTER... PHOTO...\n", stderr);
        return 2;
    }

    QList<QList<Cell>> rows;
    for (const QString& path : filters) {
        Filter filter(path);
        if (!filter.graph) {
            std::fprintf(stderr, "%s is no filter\n", qPrintable(path));
            return 1;
        }
        if (!arguments.contains("--ends")) {
            QList<Cell> row;
            for (const QImage& photo : photos) {
                const QImage small = photo.scaled(PREVIEW, PREVIEW, Qt::KeepAspectRatio);
                const std::clock_t start = std::clock();
                const QImage result = filter.applied(photo);
                const long whole = spent(start);
                const QImage preview = filter.applied(small);
                if (row.isEmpty())
                    std::printf("%6ld %5ld  %s\n", whole, spent(start) - whole,
                                qPrintable(filter.file.name));
                QRect middle({}, WHOLE);
                middle.moveCenter(photo.rect().center());
                row.append({filter.file.name, {result, preview, result.copy(middle)}});
            }
            rows.append(row);
            continue;
        }
        for (const QImage& photo : photos) {
            const QImage small = photo.scaled(PREVIEW, PREVIEW, Qt::KeepAspectRatio);
            QList<Cell> row{{filter.file.name, {small, filter.applied(small)}}};
            for (HVUtils::Parameter* parameter : filter.settings()) {
                const QList<std::function<void()>> ends = endsOf(parameter);
                if (ends.isEmpty()) continue;
                Cell cell{parameter->userDescription(), {}};
                const std::unique_ptr<HVUtils::Parameter> before(parameter->clone());
                for (const auto& goToEnd : ends) {
                    goToEnd();
                    cell.pictures.append(filter.applied(small));
                }
                QDomDocument document;
                QDomElement state = document.createElement("param");
                before->store(state, document);
                parameter->load(state);
                parameter->notifyUpdate();
                row.append(cell);
            }
            rows.append(row);
        }
    }
    return drawn(rows).save(application.arguments().at(1)) ? 0 : 1;
}
