// A day's work on a photo, done with mouse and keys in the program's window: build/dev/day FOLDER.
// Prints how long each step took. The folder gets the photo before and after, a picture of the
// window after each step, and the poster that comes of it. dev/sample-pictures does it all.
#include "OwlPhoto.h"
#include "User.h"
#include "adjustments/CurvesFilterWidget.h"
#include "adjustments/MultiSlider.h"
#include "app/PaintTool.h"
#include "app/Startup.h"
#include "canvas/PaintCanvas.h"
#include "documents/TEDocument.h"
#include "layers/LayerMgr.h"

#include <QDir>
#include <QElapsedTimer>
#include <QListWidget>

#include <cmath>
#include <cstdio>

namespace {

// The steps give their places in picture pixels, as fixed numbers that suit this size: up to
// crop() in the full 4200 by 2800, after it in the 3720 by 2480 that remain. Whoever changes the
// size has to measure them anew.
constexpr QSize CAMERA(4200, 2800);
/// The fence's upper edge, once the photo is straight and cropped.
constexpr double RAIL = 2184;

// Plays the whole day through one User, whose window stays open from the first step to the last.
// Each step starts from what the earlier ones left behind: the open document, the selection, the
// clipboard, the foreground colour and the tool in hand. Places go through drag(), which turns
// picture pixels into points on the canvas.
class Day
{
public:
    explicit Day(const QDir& folder)
        : m_folder(folder)
    {
    }

    void work()
    {
        // The photo has to be on disk before the first step can open it. Without a format given,
        // Qt takes JPEG from the file's suffix; 95 is the quality. Painting it is outside step(),
        // so it is not timed.
        owlPhoto(CAMERA).save(path("owl.jpg"), nullptr, 95);
        step("open the photo", [&] { open("owl.jpg"); });
        step("straighten it", [&] { straighten(); });
        step("crop it", [&] { crop(); });
        step("set its levels", [&] { adjust("Levels...", [&](auto* dialog) { levels(dialog); }); });
        step("bend its curve", [&] { adjust("Curves...", [&](auto* dialog) { curve(dialog); }); });
        step("remove the red eyes", [&] {
            m_user.push("Red Eye Tool");
            // A way of one place is a click. The eyes lie 200 pixels to either side of x = 1860,
            // the middle of the cropped picture.
            for (const QPointF& eye : {QPointF(1660, 920), QPointF(2060, 920)}) drag({eye});
        });
        // Nothing drops this selection before copyOwl(), which turns it round to get at the owl.
        step("select the background", [&] { selectBackground(); });
        step("make it blue", [&] {
            adjust("Color Balance...", [&](QDialog*) {
                m_user.enter("Red", "-10");
                m_user.enter("Blue", "20");
            });
        });
        // Has to come before the next two steps, which pick their filters by name.
        step("install graph filters", [&] { installFilters(); });
        step("soft glow", [&] { filter("KYX Filters...", "Soft Glow"); });
        step("light leak", [&] { filter("KYX Effects...", "Light Leak"); });
        step("export the photo", [&] {
            // It has a single layer, so nothing is asked but the name.
            m_user.file([&] { m_user.menu({"File", "Export..."}); }, path("owl after.jpg"));
        });
        step("copy the owl", [&] { copyOwl(); });
        step("make a new document", [&] { newDocument({2480, 3508}, "#123a40"); });
        step("paste the owl", [&] { m_user.key(Qt::Key_V, Qt::ControlModifier); });
        step("scale it and turn it", [&] { placeOwl(); });
        step("write two texts", [&] {
            m_user.key(Qt::Key_T);
            write({230, 300}, 220, "#f6dfae", "Night of the Owls");
            write({230, 880}, 110, "#9cc4b8", "21 June, at the old fence");
        });
        step("draw a frame", [&] { frame("#f6dfae"); });
        step("save the drawing", [&] {
            m_user.file([&] { m_user.key(Qt::Key_S, Qt::ControlModifier); }, path("poster.vrk"));
        });
        step("close it", [&] { m_user.menu({"File", "Close"}); });
        // The exports that follow are thus made from what was read back from disk, not from the
        // document as it was drawn.
        step("open it again", [&] { open("poster.vrk"); });
        step("export it as PNG", [&] { exportAs("poster.png"); });
        step("export it as JPEG", [&] { exportAs("poster.jpg"); });
        step("export it as PDF", [&] { exportAs("poster.pdf"); });
    }

private:
    // Files

    QString path(const QString& name) const { return m_folder.filePath(name); }
    void open(const QString& name)
    {
        // User::type() sends each character as Latin-1, so the folder's path may hold no others.
        m_user.file([&] { m_user.key(Qt::Key_O, Qt::ControlModifier); }, path(name));
    }
    void exportAs(const QString& name)
    {
        // Two dialogs, one inside the other: OK in the first brings the file dialog, which
        // User::dialog() tells apart because it remembers which one was active before.
        m_user.dialog({"File", "Export..."},
                      [&](QDialog*) { m_user.file([&] { m_user.push("OK"); }, path(name)); });
    }

    // The photo

    void straighten()
    {
        const QPointF middle(CAMERA.width() / 2.0, CAMERA.height() / 2.0);
        // From the middle to a place near the left edge, 60 pixels inside the picture, where the
        // mouse can take hold.
        const QPointF edge(60 - middle.x(), 0);
        m_user.push("Transform Tool");
        QPolygonF way;
        // The left side is pulled down, which turns the picture to the left, against its lean.
        // From (60, 1400) the mouse goes to about (66, 1560), as 2040 * sin(4.5°) is 160. The stop
        // at half the angle makes it a movement rather than a jump.
        for (const double angle : {0.0, OWL_TILT / 2, OWL_TILT})
            way.append(middle + QTransform().rotate(-angle).map(edge));
        drag(way);
        m_user.key(Qt::Key_Return);
    }
    void crop()
    {
        m_user.key(Qt::Key_C);
        // Leaves 3960 - 240 = 3720 by 2650 - 170 = 2480 pixels. All later places in the photo
        // count from this new corner.
        drag({{240, 170}, {2000, 2000}, {3960, 2650}});
        m_user.key(Qt::Key_Return);
    }
    void adjust(const QString& entry, const std::function<void(QDialog*)>& use)
    {
        // While the dialog is up, User looks for names in it and not in the window, so "OK" is
        // this dialog's own.
        m_user.dialog({"Image", entry}, [&](QDialog* dialog) {
            use(dialog);
            m_user.push("OK");
        });
    }
    void levels(const QDialog* dialog)
    {
        auto* range = dialog->findChild<MultiSlider*>();
        const auto place = [range](double part) {
            // The track is shorter than the widget by one HANDLE at each end, so 0 and 1 fall on
            // places where a handle can be gripped and not on the widget's rim.
            const int reach = range->width() - 2 * MultiSlider::HANDLE;
            return QPoint(MultiSlider::HANDLE + qRound(part * reach), range->height() / 2);
        };
        m_user.drag(range, {place(0), place(0.05), place(0.13)});
        m_user.drag(range, {place(1), place(0.9), place(0.76)});
    }
    void curve(const QDialog* dialog)
    {
        auto* curve = dialog->findChild<CurvesFilterWidget*>();
        const auto place = [curve](double x, double y) {
            // Widget coordinates grow downwards and the curve's values upwards, hence 1 - y. Both
            // drags start on the diagonal; the first pulls the dark tones down to 0.21, the second
            // lifts the bright ones to 0.73.
            return QPoint(qRound(x * curve->width()), qRound((1 - y) * curve->height()));
        };
        m_user.drag(curve, {place(0.25, 0.25), place(0.25, 0.21)});
        m_user.drag(curve, {place(0.65, 0.65), place(0.65, 0.73)});
    }

    /// The wood behind the owl, by its colours and, where they differ too much, by hand.
    void selectBackground()
    {
        m_user.key(Qt::Key_W);
        m_user.enter("Sensitivity", "20");
        drag({{500, 800}});
        m_user.key(Qt::Key_L);
        // Continues the way over the owl from its right end round the outside of the picture and
        // back to the left, so that the outline encloses everything above the rail but the owl.
        // The 10 or so pixels beyond the edges make sure that no border strip is left out.
        const QPolygonF beyond({{3731, RAIL}, {3731, -10}, {-10, -10}, {-10, RAIL}});
        // Shift adds what is surely wood, from 50 pixels outside the owl; Alt then takes away what
        // is surely owl, from 20 pixels inside it. Only in the band between them do the colours
        // decide.
        drag(aroundOwl(50) + beyond, Qt::ShiftModifier);
        drag(aroundOwl(-20), Qt::AltModifier);
    }
    /// From the left to the right over its head, so far away from its feathers.
    static QPolygonF aroundOwl(double distance)
    {
        // Two ellipses make the owl, head and body, each with its middle and its half width and
        // half height.
        const struct
        {
            QPointF middle;
            double width, height;
        } parts[] = {{{1860, 872}, 690, 645}, {{1860, 2070}, 785, 1125}};
        const auto isInside = [&](const QPointF& place) {
            return std::ranges::any_of(parts, [&](const auto& part) {
                const QPointF way = place - part.middle;
                return std::hypot(way.x() / (part.width + distance),
                                  way.y() / (part.height + distance)) < 1;
            });
        };
        QPolygonF way;
        // Angles from 180 to 360 degrees point left, up and right, since y grows downwards. That
        // makes 31 places, all at or above the rail.
        for (int angle = 180; angle <= 360; angle += 6) {
            const QPointF step = 10 * QPointF(std::cos(qDegreesToRadians(double(angle))),
                                              std::sin(qDegreesToRadians(double(angle))));
            // Walks outwards from the rail in steps of 10 pixels and stops at the last place still
            // inside either ellipse, so it ends up to 10 pixels short of the outline. With a
            // distance of 50 the way begins at (1030, 2184) and passes (1860, 184) above the head.
            QPointF place(1860, RAIL);
            while (isInside(place + step)) place += step;
            way.append(place);
        }
        return way;
    }

    void installFilters()
    {
        m_user.dialog({"Filter", "Download KYX-Ornel filters..."}, [&](QDialog* dialog) {
            // A greyed button is found as well, but User ends the program when it has to click
            // one. So events are handled until the button is enabled.
            auto* install = m_user.find("Install");
            while (!install->isEnabled()) User::settle();
            m_user.click(install);
            while (dialog->isVisible()) User::settle();
        });
    }
    void filter(const QString& entry, const QString& name)
    {
        m_user.dialog({"Filter", entry}, [&](QDialog* dialog) {
            auto* list = dialog->findChild<QListWidget*>();
            QListWidgetItem* item = list->findItems(name, Qt::MatchExactly).value(0);
            // An entry further down the list would have its rectangle outside the viewport, where
            // no click reaches it.
            list->scrollToItem(item);
            m_user.click(list->viewport(), list->visualItemRect(item).center());
            m_user.push("OK");
        });
    }

    // The poster

    void copyOwl()
    {
        m_user.key(Qt::Key_I, Qt::ControlModifier);
        // The inverted selection holds the owl and everything below the rail, so Alt takes the
        // lower strip away. The way starts at x = 50 because the press must land on the canvas;
        // only the later places may lie beyond it.
        drag({{50, RAIL}, {3731, RAIL}, {3731, 2500}, {-10, 2500}, {-10, RAIL}}, Qt::AltModifier);
        m_user.key(Qt::Key_C, Qt::ControlModifier);
    }
    void newDocument(const QSize& size, const QString& colour)
    {
        m_user.dialog([&] { m_user.key(Qt::Key_N, Qt::ControlModifier); },
                      [&](QDialog*) {
                          m_user.enter("Width", QString::number(size.width()));
                          m_user.enter("Height", QString::number(size.height()));
                          m_user.push("OK");
                      });
        chooseForeground(colour);
        // Fills the new picture with the colour just chosen.
        m_user.key(Qt::Key_Backspace, Qt::AltModifier);
    }
    void chooseForeground(const QString& colour)
    {
        // One widget shows both colours; this point in it belongs to the foreground.
        constexpr QPoint FRONT(30, 20);
        chooseColour("Background/Foreground Colors", FRONT, colour);
    }
    void chooseColour(const QString& field, const QPoint& pos, const QString& colour)
    {
        m_user.dialog([&] { m_user.click(m_user.find(field), pos); },
                      [&](const QDialog* dialog) {
                          m_user.click(dialog->findChild<QLineEdit*>());
                          // Selects the old value, so that the typed one replaces it.
                          m_user.key(Qt::Key_A, Qt::ControlModifier);
                          m_user.type(colour);
                          m_user.push("OK");
                      });
    }
    void placeOwl()
    {
        m_user.push("Transform Tool");
        m_user.enter("Width in percent", "125");
        // The first drag moves the owl by 20 to the right and 620 down. The second goes up by 100
        // at the left margin, which turns it a little to the right.
        drag({{1240, 1900}, {1260, 2100}, {1260, 2520}});
        drag({{20, 2430}, {20, 2400}, {25, 2330}});
        m_user.key(Qt::Key_Return);
        m_user.key(Qt::Key_D, Qt::ControlModifier);
    }
    void write(const QPointF& place, int size, const QString& colour, const QString& text)
    {
        drag({place});
        m_user.enter("Font", "Roboto Condensed");
        m_user.enter("Font Size", QString::number(size));
        chooseColour("Text Color", {8, 8}, colour);
        // Comes after the fields, as each of them hands the keyboard back to the picture when it
        // is done, and the text has to go there.
        m_user.type(text);
        m_user.key(Qt::Key_Return);
    }
    /// A rectangle on a layer of its own, and the pen along it.
    void frame(const QString& colour)
    {
        m_user.push("Pen");
        // The width and colour are set first, because "Apply" at the end draws with the pen as it
        // then is.
        m_user.enter("Width", "16");
        chooseForeground(colour);
        m_user.menu({"Layers", "Add New Layer"});
        m_user.key(Qt::Key_U);
        // Keeps 90 pixels from every edge of the 2480 by 3508 page.
        drag({{90, 90}, {1000, 1000}, {2390, 3418}});
        m_user.push("Arrow Tool");
        // Pulls a larger rectangle around the whole frame to select it before the pen is applied.
        drag({{20, 20}, {1000, 1000}, {2460, 3480}});
        m_user.choose("Tools", "Pen");
        // The filters browser has an "Apply" as well.
        m_user.click(m_user.find("Apply", m_user.find("Tools")->parentWidget()));
        m_user.menu({"Layers", "Hide/Show Vector"});
    }

    /// Over the canvas, from place to place in the picture.
    void drag(const QPolygonF& places, Qt::KeyboardModifiers modifiers = {})
    {
        PaintTool* host = m_user.window().paintTool();
        QWidget* canvas = host->viewport()->canvas();
        const int width = host->layerManager()->currentDocument()->size().width();
        QList<QPoint> way;
        // One factor serves both directions: on a canvas 930 wide, (1660, 920) in a picture 3720
        // wide becomes (415, 230). The width is asked for at each drag, since cropping and new
        // documents change it.
        for (const QPointF& place : places) way.append((place * canvas->width() / width).toPoint());
        m_user.drag(canvas, way, modifiers);
    }
    void step(const QString& name, const std::function<void()>& work)
    {
        QElapsedTimer clock;
        clock.start();
        work();
        // Printed before the window is grabbed, so that saving its picture does not count. Flushed
        // at once, to show progress even through a pipe.
        std::printf("%-24s %6.2f s\n", qPrintable(name), double(clock.elapsed()) / 1000);
        std::fflush(stdout);
        // The step's name is the file's name too, so two steps with the same name would leave one
        // picture.
        m_user.window().grab().save(path(name + ".png"));
    }

    QDir m_folder;
    User m_user;
};

} // namespace

int main(int argc, char** argv)
{
    // Qt reads this when the application is constructed, so it has to be set before. A value from
    // outside wins, for those who want to watch on a real screen.
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    const Startup startup;
    const QStringList arguments = application.arguments();
    if (!startup.isReady() || arguments.size() < 2) return 1;
    // The window is built with the Day and gone at the end of this line, while the application and
    // the startup object still exist.
    Day(QDir(arguments[1])).work();
    return 0;
}
