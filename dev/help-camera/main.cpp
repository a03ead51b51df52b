// Takes the pictures of the help pages from the running program:
// build/dev/help-camera PICTURE FOLDER [NAME...], where PICTURE is the one that is worked on.
// dev/help-pictures does it all.
#include "Studio.h"
#include "adjustments/CurvesFilterWidget.h"
#include "adjustments/MultiSlider.h"
#include "app/CreateDocument.h"
#include "app/Startup.h"
#include "app/WellcomeScreen.h"
#include "filters/FiltersPackTool.h"
#include "graphfilters/GraphPreview.h"
#include "graphfilters/KyxLibrary.h"
#include "options/editors/GradientBuilderWidget.h"
#include "webapi/ApiSettings.h"
#include "widgets/HVColorField.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDialog>
#include <QDir>
#include <QFontComboBox>
#include <QLabel>
#include <QListWidget>
#include <QPainter>

namespace {

constexpr QSize PAPER(620, 330);

/// The whole width of the picture that was named, without its signature when it has to be cut.
QImage landscape(const QSize& size)
{
    static const QImage painting(QApplication::arguments().at(1));
    if (painting.isNull()) qFatal("There is no picture to work on");
    const QImage scaled = painting.scaledToWidth(size.width(), Qt::SmoothTransformation)
                              .convertToFormat(QImage::Format_ARGB32_Premultiplied);
    return scaled.copy(QRect(QPoint(0, (scaled.height() - size.height()) / 2), size));
}

QImage plain(const QColor& colour)
{
    QImage image(PAPER, QImage::Format_ARGB32_Premultiplied);
    image.fill(colour);
    return image;
}

QList<QPointF> wave(const QPointF& start, double length, double height, double turns = 1)
{
    QList<QPointF> way;
    for (double x = 0; x <= length; x += 4)
        way.append(start + QPointF(x, -height * std::sin(x / length * turns * 2 * M_PI)));
    return way;
}

struct Scene
{
    const char* name;
    QPixmap (*take)(Studio& studio);
};

constexpr QSize SMALL_WINDOW(1000, 560);

void layOutLandscape(Studio& studio, const QSize& window = SMALL_WINDOW)
{
    studio.open(landscape(PAPER), "Evening lake", window);
}

void layOutPaper(Studio& studio)
{
    studio.open(plain(QColor(0xf4f1ea)), "Sketch", SMALL_WINDOW);
}

void drawCurve(Studio& studio)
{
    Tool* curve = studio.activate("Curve");
    for (QCheckBox* box : curve->toolSettings()->findChildren<QCheckBox*>()) box->setChecked(true);
    studio.drag(wave({60, 170}, 500, 90, 1.5));
}

void addLayer(Studio& studio, const QString& name)
{
    studio.host()->createNewLayer();
    TEDocument* document = studio.host()->layerManager()->currentDocument();
    document->layer(document->layersCount() - 1).setName(name);
}

/// A small photo on a layer of its own.
void placePhoto(Studio& studio)
{
    addLayer(studio, "Photo");
    const QImage photo = landscape({360, 200});
    TEDocument* document = studio.host()->layerManager()->currentDocument();
    document->setChecked({1});
    document->layer(1).update(photo, {{130, 60}, photo.size()});
}

/// The picture before a change on the left, after it on the right.
QPixmap beforeAndAfter(Studio& studio, const std::function<void()>& change)
{
    QPixmap picture = studio.picture();
    change();
    QApplication::processEvents();
    const int middle = picture.width() / 2;
    QPainter painter(&picture);
    painter.drawPixmap(middle, 0, studio.picture(), middle, 0, -1, -1);
    painter.fillRect(middle - 1, 0, 2, picture.height(), Qt::white);
    return picture;
}

/// Has the dialog of a menu entry filled in and accepted, and gives its picture.
QPixmap answer(Studio& studio, const QString& entry, const std::function<void(QDialog*)>& fillIn)
{
    constexpr int OPENING = 300;
    QPixmap picture;
    QTimer::singleShot(OPENING, qApp, [&] {
        auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
        if (!dialog) qFatal("\"%s\" opens no dialog", qPrintable(entry));
        fillIn(dialog);
        picture = dialog->grab();
        dialog->accept();
    });
    studio.trigger(entry);
    while (picture.isNull()) QApplication::processEvents(QEventLoop::WaitForMoreEvents);
    return picture;
}

/// A photo that was taken in fog.
void layOutPalePicture(Studio& studio)
{
    QImage picture = landscape(PAPER);
    QPainter painter(&picture);
    painter.fillRect(picture.rect(), QColor(120, 125, 130, 150));
    painter.end();
    studio.open(picture, "Evening lake", SMALL_WINDOW);
}

void spreadLevels(QDialog* dialog)
{
    auto* input = dialog->findChild<MultiSlider*>();
    input->setValues(0.27, 0.5, 0.68);
    emit input->changed();
}

void bendCurve(QDialog* dialog)
{
    auto* editor = dialog->findChild<CurvesFilterWidget*>();
    const auto drag = [editor](const QPointF& from, const QPointF& to) {
        const auto at = [editor](const QPointF& place) {
            return QPointF(place.x() * editor->width(), (1 - place.y()) * editor->height());
        };
        Mouse().drag(editor, {at(from), at(to)});
    };
    drag({0.25, 0.25}, {0.25, 0.42});
    drag({0.7, 0.75}, {0.7, 0.84});
}

/// Two eyes as a flash leaves them.
QImage flashedEyes()
{
    QImage picture = plain(QColor(0xe3b99b));
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    const auto fill = [&](const QPointF& middle, double size, const QColor& inside,
                          const QColor& outside) {
        QRadialGradient colours(middle, size);
        colours.setColorAt(0.75, inside);
        colours.setColorAt(1, outside);
        painter.setBrush(colours);
        painter.drawEllipse(middle, size, size);
    };
    for (const double x : {160.0, 460.0}) {
        const QPointF middle(x, 170);
        QPainterPath lids(middle - QPointF(110, -8));
        lids.quadTo(middle - QPointF(0, 130), middle + QPointF(110, 8));
        lids.quadTo(middle + QPointF(0, 105), middle - QPointF(110, -8));
        painter.setClipPath(lids);
        painter.setPen(Qt::NoPen);
        painter.fillPath(lids, QColor(0xf2efec));
        fill(middle, 52, QColor(0x6f8fa0), QColor(0x33474f));
        fill(middle, 27, QColor(0xc8261c), QColor(0x7a1410));
        painter.setBrush(Qt::white);
        painter.drawEllipse(middle + QPointF(24, -24), 7, 7);
        painter.setClipping(false);
        painter.setBrush(Qt::NoBrush);
        painter.setPen(QPen(QColor(0x5b3a2c), 5, Qt::SolidLine, Qt::RoundCap));
        painter.drawPath(lids);
    }
    return picture;
}

/// The canvas size's dialog with more room below and beside the picture.
QPixmap growCanvas(Studio& studio)
{
    studio.open(landscape({420, 230}), "Evening lake", SMALL_WINDOW);
    return answer(studio, "Canvas Size...", [](QDialog* dialog) {
        dialog->findChild<QCheckBox*>("cbProportional")->setChecked(false);
        dialog->findChild<QDoubleSpinBox*>("sbWidth")->setValue(460);
        dialog->findChild<QDoubleSpinBox*>("sbHeight")->setValue(290);
        for (auto* place : dialog->findChildren<QToolButton*>())
            if (place->accessibleName() == "Top") place->click();
    });
}

/// Small pictures of one size, with their names below.
QPixmap sheetOf(const QList<std::pair<QString, QPixmap>>& samples, int columns)
{
    constexpr int CAPTION = 24;
    constexpr int GAP = 10;
    const QSize cell = samples.first().second.size() + QSize(GAP, CAPTION);
    const int rows = int(samples.size() + columns - 1) / columns;
    QPixmap sheet(cell.width() * columns - GAP, cell.height() * rows);
    sheet.fill(QColor(0x1c1c1c));
    QPainter painter(&sheet);
    painter.setPen(QColor(0xc8c8c8));
    QLabel label;
    label.ensurePolished();
    painter.setFont(label.font());
    for (int i = 0; i < samples.size(); ++i) {
        const QPoint corner(i % columns * cell.width(), i / columns * cell.height());
        painter.drawPixmap(corner, samples[i].second);
        painter.drawText(corner + QPoint(1, cell.height() - CAPTION + 14), samples[i].first);
    }
    return sheet;
}

/// The landscape as it is, and what the filters browser makes of it.
QPixmap filterSamples(Studio& studio)
{
    layOutLandscape(studio);
    const QWidget* browser = studio.host()->tool<FiltersPackTool>()->toolWidgets().first().second;
    auto* filters = browser->findChild<QComboBox*>("filtersList");
    const auto* preview = browser->findChild<QLabel*>("label_Preview");
    const QPixmap before = studio.picture().scaledToWidth(
        preview->pixmap(Qt::ReturnByValue).width(), Qt::SmoothTransformation);
    QList<std::pair<QString, QPixmap>> samples = {{"No filter", before}};
    for (int i = 0; i < filters->count(); ++i) {
        filters->setCurrentIndex(i);
        samples.append({filters->itemText(i), preview->pixmap(Qt::ReturnByValue)});
    }
    filters->setCurrentIndex(0);

    return sheetOf(samples, 6);
}

/// What the graph filters of a type that ship with the program make of the landscape. The left half
/// of each picture stays as it was.
QPixmap graphFilterSamples(const char* type)
{
    constexpr int WIDTH = 200;
    constexpr int COLUMNS = 4;
    const QImage before = landscape(PAPER);
    QMap<QString, QPixmap> samples;
    for (const QFileInfo& file : QDir(ApiSettings::catalogueFolder()).entryInfoList(QDir::Files)) {
        const GraphFilterPtr filter = GraphFilter::fromTemplate(file.filePath());
        if (!filter || filter->info().type != type) continue;
        QImage after = GraphPreview::filtered(filter->graph(), before);
        QPainter painter(&after);
        painter.drawImage(QPoint(), before, QRect(0, 0, after.width() / 2, after.height()));
        painter.fillRect(after.width() / 2 - 1, 0, 3, after.height(), Qt::white);
        painter.end();
        samples.insert(filter->info().name,
                       QPixmap::fromImage(after.scaledToWidth(WIDTH, Qt::SmoothTransformation)));
    }
    QList<std::pair<QString, QPixmap>> all;
    for (auto sample = samples.begin(); sample != samples.end(); ++sample)
        all.append({sample.key(), sample.value()});
    return sheetOf(all, COLUMNS);
}

/// The dialog of the shipped graph filters, with one of them on the landscape.
QPixmap graphFilterDialog(Studio& studio)
{
    const QString installed = KyxLibrary::templatesLocation();
    QDir().mkpath(installed);
    for (const QFileInfo& file : QDir(ApiSettings::catalogueFolder()).entryInfoList(QDir::Files))
        QFile::copy(file.filePath(), installed + '/' + file.fileName());
    layOutLandscape(studio);
    return answer(studio, "KYX Filters...", [](QDialog* dialog) {
        auto* list = dialog->findChild<QListWidget*>();
        list->setCurrentItem(list->findItems("Duotone", Qt::MatchExactly).value(0));
        QApplication::processEvents();
    });
}

const Scene SCENES[] = {
    {"window",
     [](Studio& studio) {
         studio.open(landscape({720, 480}), "Evening lake", {1200, 800});
         addLayer(studio, "Birds");
         Tool* brush = studio.activate("Brush Tool");
         studio.setColours(QColor(0xf5d9c0), Qt::white);
         Studio::setNumber(brush, "Size", 14);
         studio.drag(wave({430, 90}, 130, 18));
         return studio.window().scaledToWidth(860, Qt::SmoothTransformation);
     }},
    {"welcome",
     [](Studio&) {
         WellcomeScreen dialog;
         dialog.show();
         return dialog.grab();
     }},
    {"new-document",
     [](Studio&) {
         CreateDocument dialog;
         dialog.show();
         return dialog.grab();
     }},
    {"brush",
     [](Studio& studio) {
         layOutPaper(studio);
         Tool* brush = studio.activate("Brush Tool");
         const struct
         {
             int size;
             int falloff;
             QColor colour;
         } strokes[] = {{12, 1, 0x2f6ea5}, {34, 50, 0xc9746c}, {60, 100, 0x3c3464}};
         double y = 70;
         for (const auto& stroke : strokes) {
             studio.setColours(stroke.colour, Qt::white);
             Studio::setNumber(brush, "Size", stroke.size);
             Studio::setNumber(brush, "Falloff", stroke.falloff);
             studio.drag(wave({70, y}, 480, 22, 2));
             y += 90;
         }
         return studio.canvas();
     }},
    {"brush-settings",
     [](Studio& studio) {
         layOutPaper(studio);
         studio.activate("Brush Tool");
         return studio.settings();
     }},
    {"eraser",
     [](Studio& studio) {
         layOutLandscape(studio);
         Studio::setNumber(studio.activate("Eraser Tool"), "Size", 70);
         studio.drag(wave({80, 120}, 460, 40, 1.5));
         return studio.canvas();
     }},
    {"clone",
     [](Studio& studio) {
         layOutLandscape(studio);
         Studio::setNumber(studio.activate("Clone Tool"), "Size", 100);
         studio.controlClick({330, 236});
         studio.drag({{530, 236}, {530, 240}, {530, 244}});
         return studio.canvas();
     }},
    {"pen",
     [](Studio& studio) {
         layOutPaper(studio);
         Tool* pen = studio.activate("Pen");
         const struct
         {
             int width;
             const char* style;
             QColor colour;
         } lines[] = {{2, "Solid", 0x2f6ea5}, {6, "Dot", 0xc9746c}, {16, "Solid", 0x3c3464}};
         double y = 80;
         for (const auto& line : lines) {
             studio.setColours(line.colour, Qt::white);
             Studio::setNumber(pen, "Width", line.width);
             Studio::choose(pen, line.style);
             studio.drag(wave({70, y}, 480, 24, 2));
             y += 90;
         }
         return studio.canvas();
     }},
    {"paint-bucket",
     [](Studio& studio) {
         layOutPaper(studio);
         Studio::setNumber(studio.activate("Pen"), "Width", 5);
         studio.setColours(QColor(0x3c3464), Qt::white);
         studio.drag(wave({-10, 120}, 640, 50));
         studio.drag(wave({-10, 210}, 640, -40));
         Studio::setNumber(studio.activate("Paint Bucket"), "Sensitivity", 30);
         studio.setColours(QColor(0xf0b48c), Qt::white);
         studio.drag({{300, 20}});
         studio.setColours(QColor(0x6aa0c8), Qt::white);
         studio.drag({{300, 300}});
         return studio.canvas();
     }},
    {"selection",
     [](Studio& studio) {
         layOutLandscape(studio);
         studio.activate("Elliptic Selection");
         studio.drag({{150, 60}, {300, 200}, {450, 280}});
         Studio::setNumber(studio.activate("Brush Tool"), "Size", 60);
         studio.setColours(QColor(0xf5d9c0), Qt::white);
         studio.drag(wave({60, 170}, 500, 40, 2));
         return studio.canvas();
     }},
    {"magic-wand",
     [](Studio& studio) {
         layOutLandscape(studio);
         Studio::setNumber(studio.activate("Magic Wand"), "Sensitivity", 12);
         studio.drag({{280, 130}});
         return studio.canvas();
     }},
    {"gradient",
     [](Studio& studio) {
         layOutPaper(studio);
         Tool* gradient = studio.activate("Gradient Tool");
         gradient->toolSettings()->findChild<GradientBuilderWidget*>()->setPoints(
             {{{0, 0}, QColor(0x1c2a54)},
              {{0.6, 0}, QColor(0xb8668c)},
              {{1, 0}, QColor(0xffd59c)}});
         studio.drag({{150, 60}, {300, 160}, {430, 270}}, false);
         return studio.canvas();
     }},
    {"text",
     [](Studio& studio) {
         layOutLandscape(studio);
         Tool* text = studio.activate("Text Tool");
         QWidget* bar = text->toolWidgets().last().second;
         bar->findChild<QFontComboBox*>()->setCurrentFont(QFont("Roboto Condensed"));
         bar->findChild<QSpinBox*>()->setValue(36);
         bar->findChild<HVColorField*>()->setColor(QColor(0xf5d9c0));
         studio.type("Evening lake");
         studio.drag({{20, 20}, {200, 60}, {360, 80}});
         return studio.canvas();
     }},
    {"shape",
     [](Studio& studio) {
         layOutPaper(studio);
         Tool* shape = studio.activate("Shape");
         const char* const kinds[] = {"Rectangle", "Rounded Rectangle", "Ellipse", "Polygon"};
         double x = 40;
         for (const char* kind : kinds) {
             Studio::choose(shape, kind);
             studio.drag({{x, 110}, {x + 60, 160}, {x + 115, 225}});
             x += 140;
         }
         return studio.canvas();
     }},
    {"curve",
     [](Studio& studio) {
         layOutPaper(studio);
         drawCurve(studio);
         return studio.canvas();
     }},
    {"arrow",
     [](Studio& studio) {
         layOutPaper(studio);
         drawCurve(studio);
         studio.trigger("Arrow Tool");
         QApplication::processEvents();
         studio.drag({{200, 40}, {300, 200}, {420, 300}});
         return studio.canvas();
     }},
    {"polyline",
     [](Studio& studio) {
         layOutPaper(studio);
         studio.trigger("Polyline");
         QApplication::processEvents();
         studio.drag({{80, 240}});
         studio.drag({{200, 90}});
         studio.drag({{340, 230}, {370, 250}, {400, 270}});
         studio.drag({{520, 100}, {540, 90}, {560, 80}});
         return studio.canvas();
     }},
    {"grayscale",
     [](Studio& studio) {
         layOutLandscape(studio);
         return beforeAndAfter(studio, [&] { studio.trigger("To Grayscale"); });
     }},
    {"color-balance",
     [](Studio& studio) {
         layOutLandscape(studio);
         return beforeAndAfter(studio, [&] {
             answer(studio, "Color Balance...", [](QDialog* dialog) {
                 dialog->findChild<QDoubleSpinBox*>("redSpinBox")->setValue(-35);
                 dialog->findChild<QDoubleSpinBox*>("blueSpinBox")->setValue(45);
             });
         });
     }},
    {"hue-saturation",
     [](Studio& studio) {
         layOutLandscape(studio);
         return beforeAndAfter(studio, [&] {
             answer(studio, "Hue/Saturation...", [](QDialog* dialog) {
                 dialog->findChild<QDoubleSpinBox*>("SaturationSpinBox")->setValue(60);
                 dialog->findChild<QDoubleSpinBox*>("ContrastSpinBox")->setValue(40);
             });
         });
     }},
    {"levels",
     [](Studio& studio) {
         layOutPalePicture(studio);
         return beforeAndAfter(studio, [&] { answer(studio, "Levels...", spreadLevels); });
     }},
    {"levels-dialog",
     [](Studio& studio) {
         layOutPalePicture(studio);
         return answer(studio, "Levels...", spreadLevels);
     }},
    {"curves",
     [](Studio& studio) {
         layOutLandscape(studio);
         return beforeAndAfter(studio, [&] { answer(studio, "Curves...", bendCurve); });
     }},
    {"curves-dialog",
     [](Studio& studio) {
         layOutLandscape(studio);
         return answer(studio, "Curves...", bendCurve);
     }},
    {"histogram",
     [](Studio& studio) {
         layOutLandscape(studio, {1200, 800});
         studio.trigger("Histogram");
         const QPixmap page = studio.page("Histogram");
         studio.trigger("Histogram");
         return page;
     }},
    {"red-eye",
     [](Studio& studio) {
         studio.open(flashedEyes(), "Portrait", SMALL_WINDOW);
         return beforeAndAfter(studio, [&] {
             studio.activate("Red Eye Tool");
             studio.drag({{460, 170}});
         });
     }},
    {"canvas-size-dialog", growCanvas},
    {"canvas-size",
     [](Studio& studio) {
         growCanvas(studio);
         return studio.picture();
     }},
    {"crop",
     [](Studio& studio) {
         layOutLandscape(studio);
         studio.activate("Crop Tool");
         studio.drag({{230, 60}, {400, 200}, {560, 280}});
         return studio.canvas();
     }},
    {"transform",
     [](Studio& studio) {
         layOutPaper(studio);
         placePhoto(studio);
         studio.activate("Transform Tool");
         studio.drag({{560, 160}, {558, 140}, {552, 110}});
         return studio.canvas();
     }},
    {"perspective",
     [](Studio& studio) {
         layOutPaper(studio);
         placePhoto(studio);
         Tool* tool = studio.activate("Transform Tool");
         auto* mode = tool->toolSettings()->findChild<QComboBox*>();
         mode->setCurrentText("Perspective");
         emit mode->activated(mode->currentIndex());
         studio.drag({{130, 60}, {170, 90}, {200, 95}});
         studio.drag({{490, 60}, {460, 60}, {420, 95}});
         return studio.canvas();
     }},
    {"move",
     [](Studio& studio) {
         layOutPaper(studio);
         placePhoto(studio);
         studio.activate("Move Tool");
         studio.drag({{300, 160}, {320, 160}, {370, 190}});
         return studio.canvas();
     }},
    {"rotate-flip",
     [](Studio& studio) {
         layOutLandscape(studio);
         return beforeAndAfter(studio, [&] { studio.trigger("Flip Horizontal"); });
     }},
    {"guides",
     [](Studio& studio) {
         layOutLandscape(studio);
         ScrollCanvas* view = studio.host()->viewport()->scrollArea();
         const std::pair<QPoint, Qt::Orientation> guides[] = {
             {{0, 110}, Qt::Horizontal}, {{0, 220}, Qt::Horizontal}, {{207, 0}, Qt::Vertical}};
         for (const auto& [pos, orientation] : guides) {
             emit view->addingGuide(pos, orientation);
             emit view->endAddingGuide(pos);
         }
         return studio.canvas();
     }},
    {"filters", filterSamples},
    {"graph-filters", graphFilterDialog},
    {"kyx-filters", [](Studio&) { return graphFilterSamples(KyxLibrary::FILTER); }},
    {"kyx-effects", [](Studio&) { return graphFilterSamples(KyxLibrary::EFFECT); }},
    {"filters-pack",
     [](Studio& studio) {
         layOutLandscape(studio, {1200, 800});
         const QWidget* browser =
             studio.host()->tool<FiltersPackTool>()->toolWidgets().first().second;
         browser->findChild<QComboBox*>("filtersList")->setCurrentText("Equalize");
         return studio.page("Filters Pack");
     }},
    {"zoom",
     [](Studio& studio) {
         layOutLandscape(studio);
         studio.trigger("Zoom Tool");
         studio.drag({{330, 110}, {400, 160}, {500, 240}}, false);
         return studio.canvas();
     }},
    {"navigation",
     [](Studio& studio) {
         layOutLandscape(studio);
         studio.host()->tool<Scale>()->setScale(200);
         QApplication::processEvents();
         return studio.page("Navigation");
     }},
    {"layers",
     [](Studio& studio) {
         layOutLandscape(studio, {1200, 700});
         for (const char* name : {"Frame", "Birds"}) addLayer(studio, name);
         studio.activate("Brush Tool");
         studio.setColours(QColor(0xf5d9c0), Qt::white);
         studio.drag(wave({360, 90}, 130, 18));
         return studio.page("Layer Manager");
     }},
    {"history",
     [](Studio& studio) {
         layOutLandscape(studio, {1200, 800});
         studio.activate("Brush Tool");
         studio.drag(wave({360, 90}, 130, 18));
         addLayer(studio, "Birds");
         studio.drag(wave({360, 90}, 130, 18));
         for (const char* page : {"History", "Layers"}) studio.trigger(page);
         const QPixmap picture = studio.page("History");
         for (const char* page : {"History", "Layers"}) studio.trigger(page);
         return picture.copy(0, 0, picture.width(), 170);
     }},
};

} // namespace

int main(int argc, char** argv)
{
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    const Startup startup;
    const QStringList arguments = application.arguments();
    if (!startup.isReady() || arguments.size() < 3) return 1;
    const QDir folder(arguments[2]);
    const QStringList wanted = arguments.mid(3);
    QStringList unknown = wanted;
    for (const Scene& scene : SCENES) unknown.removeAll(scene.name);
    if (!unknown.isEmpty()) {
        qCritical("No scene is called %s", qPrintable(unknown.join(", ")));
        return 1;
    }

    Studio studio;
    for (const Scene& scene : SCENES) {
        if (!wanted.isEmpty() && !wanted.contains(scene.name)) continue;
        const QPixmap picture = scene.take(studio);
        if (!picture.save(folder.filePath(QString(scene.name) + ".png"))) return 1;
    }
    return 0;
}
