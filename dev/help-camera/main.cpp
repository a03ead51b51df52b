// Takes the pictures of the help pages from the running program:
// build/dev/help-camera DRAWING FOLDER [NAME...], where DRAWING is the picture that is worked on.
// dev/help-pictures does it all.
#include "app/CreateDocument.h"
#include "app/MainWindow.h"
#include "app/PaintTool.h"
#include "app/Startup.h"
#include "canvas/PaintCanvas.h"
#include "canvas/Scale.h"
#include "canvas/ToolGlobalSettings.h"
#include "documents/LayerMgr.h"
#include "documents/TEDocument.h"

#include <QAction>
#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QDir>
#include <QDockWidget>
#include <QMouseEvent>
#include <QPainter>
#include <QSettings>
#include <QSpinBox>
#include <QSvgRenderer>
#include <QTimer>
#include <QToolButton>

namespace {

constexpr QSize PAPER(620, 330);

QImage landscape(const QSize& size)
{
    static QSvgRenderer drawing(QApplication::arguments().at(1));
    QImage image(size, QImage::Format_ARGB32_Premultiplied);
    QPainter painter(&image);
    drawing.setAspectRatioMode(Qt::KeepAspectRatioByExpanding);
    drawing.render(&painter, image.rect());
    return image;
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

/// The program's window with somebody who works in it.
class Studio
{
public:
    Studio()
    {
        m_window.skipWelcomeScreen();
        m_window.show();
    }
    ~Studio() { closeDocuments(); }

    PaintTool* host() { return m_window.paintTool(); }

    void open(const QImage& picture, const QString& name, const QSize& windowSize)
    {
        closeDocuments();
        m_window.resize(windowSize);
        QApplication::processEvents();
        host()->createNewDocument(picture);
        host()->layerManager()->currentDocument()->setName(name);
        emit host()->layerManager()->documentNameChanged(host()->currentDocumentId(), name);
        host()->tool<Scale>()->setScale(100);
        setColours(QColor(0x2f6ea5), Qt::white);
    }
    void setColours(const QColor& foreground, const QColor& background)
    {
        auto* colours = host()->tool<ToolGlobalSettings>();
        colours->setColorPen(foreground);
        colours->setColorBrush(background);
    }
    Tool* activate(const QString& name)
    {
        for (Tool* tool : host()->toolPlainList()) {
            if (tool->toolName() != name) continue;
            tool->activate();
            QApplication::processEvents();
            return tool;
        }
        qFatal("There is no tool \"%s\"", qPrintable(name));
    }
    void trigger(const QString& text)
    {
        for (QAction* action : m_window.findChildren<QAction*>(Qt::FindDirectChildrenOnly))
            if (action->text() == text) return action->trigger();
        qFatal("There is no action \"%s\"", qPrintable(text));
    }
    static void setNumber(Tool* tool, const QString& option, int value)
    {
        for (QSpinBox* box : tool->toolSettings()->findChildren<QSpinBox*>())
            if (box->accessibleName() == option) box->setValue(value);
    }
    static void choose(Tool* tool, const QString& entry)
    {
        for (QComboBox* box : tool->toolSettings()->findChildren<QComboBox*>())
            if (const int index = box->findText(entry); index >= 0) box->setCurrentIndex(index);
    }

    /// Without the release when the tool shows something only until then.
    void drag(const QList<QPointF>& way, bool release = true,
              Qt::MouseButton button = Qt::LeftButton)
    {
        send(QEvent::MouseButtonPress, way.first(), button, button);
        for (const QPointF& pos : way.mid(1)) send(QEvent::MouseMove, pos, Qt::NoButton, button);
        if (release) send(QEvent::MouseButtonRelease, way.last(), button, Qt::NoButton);
        QApplication::processEvents();
    }
    void controlClick(const QPointF& pos)
    {
        send(QEvent::MouseButtonPress, pos, Qt::LeftButton, Qt::LeftButton, Qt::ControlModifier);
        send(QEvent::MouseButtonRelease, pos, Qt::LeftButton, Qt::NoButton, Qt::ControlModifier);
    }

    /// The settings bar with the canvas below it.
    QPixmap canvas() { return grab(m_window.centralWidget()); }
    QPixmap window() { return grab(&m_window); }
    QPixmap settings()
    {
        auto* button = m_window.findChild<QToolButton*>("toolSettings");
        button->click();
        QApplication::processEvents();
        QWidget* popup = QApplication::activePopupWidget();
        if (!popup) qFatal("The tool has no settings");
        const QPixmap picture = grab(popup);
        popup->close();
        return picture;
    }
    QPixmap page(const QString& title)
    {
        for (auto* dock : m_window.findChildren<QDockWidget*>())
            if (dock->windowTitle() == title) return grab(dock);
        qFatal("There is no page \"%s\"", qPrintable(title));
    }

private:
    /// Small previews follow their pictures after a moment.
    static QPixmap grab(QWidget* widget)
    {
        QEventLoop loop;
        QTimer::singleShot(500, &loop, &QEventLoop::quit);
        loop.exec();
        return widget->grab();
    }
    void closeDocuments()
    {
        for (TEDocument* document : host()->layerManager()->documents()) {
            document->setChanged(false);
            m_window.closeDocument(document->id());
        }
    }
    void send(QEvent::Type type, const QPointF& pos, Qt::MouseButton button,
              Qt::MouseButtons buttons, Qt::KeyboardModifiers modifiers = Qt::NoModifier)
    {
        QWidget* canvas = host()->viewport()->canvas();
        QMouseEvent event(type, pos, canvas->mapToGlobal(pos), button, buttons, modifiers);
        QApplication::sendEvent(canvas, &event);
    }

    MainWindow m_window;
};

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
         Studio::setNumber(studio.activate("Clone Tool"), "Size", 150);
         studio.controlClick({80, 210});
         studio.drag({{520, 210}, {528, 214}, {536, 218}});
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

    Studio studio;
    for (const Scene& scene : SCENES) {
        if (!wanted.isEmpty() && !wanted.contains(scene.name)) continue;
        const QPixmap picture = scene.take(studio);
        if (!picture.save(folder.filePath(QString(scene.name) + ".png"))) return 1;
    }
    return 0;
}
