// Paints an evening at a lake with every tool of the program, through the window and its events,
// and prints how long each tool took: build/dev/sample FOLDER. The folder gets the picture and the
// drawing with its layers. dev/sample-pictures does it all.
#include "../Random.h"
#include "../help-camera/Studio.h"
#include "app/Startup.h"
#include "options/editors/GradientBuilderWidget.h"
#include "widgets/HVColorField.h"

#include <QDir>
#include <QElapsedTimer>
#include <QFontComboBox>
#include <QImage>

#include <cmath>
#include <cstdio>

namespace {

// The scene's coordinates are pixels of this size, and many are written out below, so they don't
// follow a change here.
constexpr QSize SIZE(1500, 1000);
// The height at which the sky's gradient ends and the water begins.
constexpr double SHORE = 604;
// The far mountains have a dip at the same x, down to about 500, which leaves the sun in view.
constexpr QPointF SUN(985, 486);

using Line = std::function<double(double x)>;

/// A mountain's outline: its peaks joined, and smaller and smaller roughness on the way.
Line ridge(const QList<QPointF>& peaks, double roughness, unsigned seed)
{
    // Captures by value, because the list of peaks is usually a temporary that is gone when the
    // line is evaluated. It needs at least two peaks, ordered by rising x.
    return [=](double x) {
        // Finds the peak at the right end of the section. The index stays between 1 and the last,
        // so an x beyond the outer peaks continues the nearest section.
        qsizetype i = 1;
        while (i < peaks.size() - 1 && peaks.at(i).x() < x) ++i;
        const QPointF from = peaks.at(i - 1), to = peaks.at(i);
        double y = from.y() + (to.y() - from.y()) * (x - from.x()) / (to.x() - from.x());
        double size = roughness, step = 90;
        // Five layers of noise, each lower and denser than the one before: a roughness of 16 gives
        // heights of 16, 8.4, 4.4 and so on, at corners 90, 43 and 20 pixels apart.
        for (int octave = 0; octave < 5; ++octave, size /= 1.9, step /= 2.1) {
            const double cell = std::floor(x / step), part = x / step - cell;
            const auto corner = [&](double n) {
                // The seed depends only on the line, the octave and the corner. Both cells beside
                // a corner thus get the same offset, which keeps the line unbroken. Adding 1e6
                // keeps the sum positive for cells left of zero, since converting a negative
                // double to unsigned is undefined.
                Random random(seed + unsigned(octave * 7919 + n * 104729 + 1e6));
                random(0, 1);
                return random(-size, size);
            };
            // Blends the offsets of the two corners by the position between them.
            y += corner(cell) * (1 - part) + corner(cell + 1) * part;
        }
        return y;
    };
}

/// Somebody with a picture in mind. The time from taking a tool to taking the next one is counted
/// as that tool's.
class Painter
{
public:
    // Goes from back to front, since each part covers those before it. The last put() books the
    // time of the tool still in hand, which report() would otherwise miss.
    void paint()
    {
        m_studio.open(QImage(SIZE, QImage::Format_ARGB32_Premultiplied), "Evening lake",
                      {1200, 800});
        sky();
        sun();
        clouds();
        mountains();
        lake();
        light();
        boat();
        birds();
        shore();
        trees();
        sign();
        put(nullptr);
    }
    // Writes the flattened picture first; if that fails, the drawing with its layers isn't
    // written.
    bool save(const QDir& folder)
    {
        const int id = host()->currentDocumentId();
        return host()->merged(id).save(folder.filePath("painting.png")) &&
               host()->layerManager()->saveToFile(folder.filePath("Evening lake.vrk"));
    }
    void report() const
    {
        for (const auto& [tool, time] : m_times)
            std::printf("%-14s %6.2f s\n", qPrintable(tool), time / 1000.0);
    }

private:
    PaintTool* host() { return m_studio.host(); }

    // Books the time since the last call to the tool in hand, then starts the clock for the next.
    // After put(nullptr) nothing is counted until a tool is taken.
    void put(Tool* next)
    {
        if (m_tool) {
            const QString name = m_tool->toolName();
            // A tool that is used again adds to its row, and a new one gets a row at the end, so
            // the report lists tools in the order of first use.
            auto row = std::ranges::find(m_times, name, &std::pair<QString, qint64>::first);
            if (row == m_times.end()) row = m_times.insert(row, {name, 0});
            row->second += m_clock.elapsed();
        }
        m_tool = next;
        m_clock.start();
    }
    // Ends the previous tool's time before it sets the colours. Since activate() runs before put()
    // is entered, switching tools counts for neither.
    Tool* take(const QString& name, const QColor& colour = Qt::black)
    {
        put(nullptr);
        m_studio.setColours(colour, Qt::white);
        put(m_studio.activate(name));
        return m_tool;
    }
    /// Places in the grid of brush shapes.
    enum Tip { Plain = 0, Smoke = 8, Grass = 13 };
    // Sets the brush up completely, whatever it was left at. With the pressure option off, strokes
    // can vary their pressure without changing opacity.
    Tool* takeBrush(Tip tip, const QColor& colour, int size, int opacity, int falloff)
    {
        Tool* brush = take("Brush Tool", colour);
        Studio::tick(brush, "Pressure change opacity", false);
        Studio::choosePicture(brush, "Brush Shapes", tip);
        setBrush(size, opacity, falloff);
        return brush;
    }
    // Works on the tool in hand, which must have all three settings; the brush, the eraser and the
    // clone tool are used with it.
    void setBrush(int size, int opacity, int falloff)
    {
        Studio::setNumber(m_tool, "Size", size);
        Studio::setNumber(m_tool, "Opacity", opacity);
        Studio::setNumber(m_tool, "Falloff", falloff);
    }
    // Leaves no tool in hand, so a part has to take one before it changes settings or draws
    // ripples.
    void layer(const QString& name)
    {
        put(nullptr);
        host()->createNewLayer();
        rename(name);
    }
    // Names the last layer of the document, which relies on a new layer being added at the end.
    void rename(const QString& name)
    {
        TEDocument* document = host()->layerManager()->currentDocument();
        document->layer(document->layersCount() - 1).setName(name);
    }
    // The stops' positions run from 0 at `from` to 1 at `to`.
    void gradient(const QList<ColorPoint>& stops, const QPointF& from, const QPointF& to)
    {
        Tool* tool = take("Gradient Tool");
        tool->toolSettings()->findChild<GradientBuilderWidget*>()->setPoints(stops);
        m_studio.drag({from, (from + to) / 2, to});
    }
    /// Fills the shape that was drawn last and takes its outline away. The pen smooths the edge.
    void fillShape(const QColor& colour)
    {
        // The pen's width has to be set before the arrow tool applies the pen to the outline.
        Studio::setNumber(take("Pen"), "Width", 2);
        Tool* arrow = take("Arrow Tool", colour);
        m_studio.trigger("Arrow Tool");
        // Fills first and draws the edge after it, so that the edge lies on top.
        for (const char* tool : {"Paint Bucket", "Pen"}) {
            Studio::choose(arrow, tool);
            Studio::push(arrow, "Apply");
        }
        // Pulls a frame from 90 pixels outside one corner to 90 outside the opposite one. It thus
        // holds even the shore's points at x = -40 and y = 1040, and removing the selection leaves
        // no outline for the next shape.
        m_studio.drag({{-90, -90}, {700, 500}, {SIZE.width() + 90.0, SIZE.height() + 90.0}});
        m_studio.trigger("Remove Selected Point");
    }

    void sky()
    {
        // The sky uses the layer that the document opens with, so it is only renamed.
        rename("Sky");
        gradient({{{0, 0}, QColor(0x1c2a54)},
                  {{0.36, 0}, QColor(0x574a85)},
                  {{0.62, 0}, QColor(0xb8668c)},
                  {{0.84, 0}, QColor(0xf0956e)},
                  {{1, 0}, QColor(0xffd59c)}},
                 {760, 0}, {760, SHORE});
    }
    void sun()
    {
        layer("Sun");
        // Two wide, faint dabs make the glow, the smaller one stronger, before the disc of 108
        // pixels goes on top.
        takeBrush(Plain, QColor(0xffc58a), 500, 40, 100);
        m_studio.drag({SUN, SUN});
        setBrush(260, 60, 100);
        m_studio.drag({SUN, SUN});
        Tool* shape = take("Shape");
        Studio::choose(shape, "Ellipse");
        m_studio.drag({SUN - QPointF(54, 54), SUN, SUN + QPointF(54, 54)});
        fillShape(QColor(0xfff3d4));
    }
    void clouds()
    {
        layer("Clouds");
        // Fixed seeds give the same picture on each run, which keeps the times comparable.
        Random random(4);
        takeBrush(Smoke, QColor(0xffb592), 60, 30, 60);
        const struct
        {
            double x, y, length;
            int size;
            QRgb colour;
        } rows[] = {{120, 120, 420, 60, 0x8a6aa0}, {830, 90, 520, 50, 0x8a6aa0},
                    {420, 220, 380, 46, 0xd88499}, {1000, 236, 440, 56, 0xd88499},
                    {60, 330, 330, 36, 0xf5a283},  {640, 350, 300, 30, 0xffb592},
                    {1130, 366, 330, 34, 0xffb592}};
        for (const auto& row : rows) {
            m_studio.setColours(QColor(row.colour), Qt::white);
            setBrush(row.size, 34, 70);
            // Four strokes overlap in each bank of cloud, each 0.5 to 0.9 of its length and
            // shifted a little.
            for (int i = 0; i < 4; ++i) {
                const double start = row.x + random(-60, 90);
                const double length = row.length * random(0.5, 0.9);
                const double y = row.y + random(-16, 16);
                QList<QVector3D> way;
                // A flat arc that rises 7 pixels in the middle, while the pressure goes from 0.1
                // up to 1 and back.
                for (double part = 0; part <= 1; part += 0.02)
                    way.append(QVector3D(float(start + part * length),
                                         float(y - 7 * std::sin(part * M_PI)),
                                         float(std::sin(part * M_PI) * 0.9 + 0.1)));
                m_studio.stroke(way);
            }
        }
    }
    /// Drawn with the pen, filled with the bucket, and the valley's haze rubbed out of their feet.
    void range(const QString& name, const Line& height, const QColor& colour, int haze)
    {
        layer(name);
        Tool* pen = take("Pen", colour);
        Studio::setNumber(pen, "Width", 4);
        QList<QPointF> way;
        // Starts and ends 20 pixels outside the picture. The line therefore reaches both edges,
        // and the colour poured in below can't run around its ends.
        for (double x = -20; x <= SIZE.width() + 20; x += 5) way.append({x, height(x)});
        m_studio.drag(way);
        Tool* bucket = take("Paint Bucket", colour);
        // Up to the middle of the line, but not through it.
        const int brightest = std::max({colour.red(), colour.green(), colour.blue()});
        // Scales with the colour's brightest channel: 187 for the far mountains gives 66, and 118
        // for the near hills gives 41.
        Studio::setNumber(bucket, "Sensitivity", brightest * 90 / 255);
        m_studio.drag({{SIZE.width() / 2.0, SIZE.height() - 10.0}});
        take("Eraser Tool");
        setBrush(170, haze, 100);
        // The soft eraser is 170 wide and follows the shore, so it reaches about 85 pixels up the
        // slopes. The haze is its opacity: 70 for the farthest range but 30 for the nearest, which
        // stays the most solid.
        m_studio.drag({{-100, SHORE}, {400, SHORE - 8}, {900, SHORE}, {1600, SHORE - 6}});
    }
    void mountains()
    {
        // The outer peaks lie at -20 and 1520, where range() starts and ends its line. From range
        // to range the roughness falls and the colour darkens.
        range("Far mountains",
              ridge({{-20, 420},
                     {150, 360},
                     {330, 455},
                     {520, 372},
                     {700, 300},
                     {860, 440},
                     {985, 500},
                     {1130, 440},
                     {1290, 370},
                     {1420, 420},
                     {1520, 380}},
                    16, 5),
              QColor(0xbb6f90), 70);
        range("Mountains",
              ridge({{-20, 470},
                     {180, 505},
                     {360, 440},
                     {560, 520},
                     {760, 480},
                     {940, 545},
                     {1180, 520},
                     {1380, 440},
                     {1520, 490}},
                    14, 23),
              QColor(0x87548a), 60);
        range("Near hills",
              ridge({{-20, 540},
                     {240, 520},
                     {480, 566},
                     {720, 548},
                     {980, 584},
                     {1240, 562},
                     {1520, 530}},
                    8, 61),
              QColor(0x553f76), 30);
    }
    void lake()
    {
        layer("Lake");
        // Turns from transparent to solid within 0.004 of 396 pixels, about 1.6, which gives the
        // waterline a slightly soft edge.
        gradient({{{0, 0}, QColor(0xf6, 0xb5, 0x8b, 0)},
                  {{0.004, 0}, QColor(0xf0a888)},
                  {{0.22, 0}, QColor(0xb87090)},
                  {{0.6, 0}, QColor(0x5d4a83)},
                  {{1, 0}, QColor(0x222b58)}},
                 {760, SHORE}, {760, 1000});
        // The hills' reflection, in pieces that grow apart.
        Random random(9);
        takeBrush(Plain, QColor(0x553f76), 8, 45, 70);
        for (int i = 0; i < 260; ++i) {
            // The power crowds the ripples near the shore: a random 0.5 becomes 0.31, about 28 of
            // the 90 pixels down.
            const double depth = std::pow(random(0, 1), 1.7);
            ripple({random(-60, 1560), SHORE + 3 + depth * 90}, 40 + random(20, 90), 5 + depth * 6);
        }
    }
    /// The sun's way over the water, broader and looser the nearer it comes.
    void light()
    {
        layer("Light");
        Random random(31);
        takeBrush(Plain, QColor(0xffe3b0), 6, 80, 40);
        for (int i = 0; i < 210; ++i) {
            const double depth = std::pow(random(0, 1), 1.5);
            const double y = SHORE + 5 + depth * 350;
            // Widens from 26 pixels at the shore to 156 at the near end.
            const double spread = 26 + depth * 130;
            // Multiplying two random numbers gathers the ripples around the middle of the way.
            const double x = SUN.x() + random(-1, 1) * random(0.2, 1) * spread;
            // Fades from 90 at the shore to 40 at the near end.
            Studio::setNumber(m_tool, "Opacity", int(90 - depth * 50));
            ripple({x, y}, (10 + depth * 38) * random(0.5, 1.2), 3 + depth * 5);
        }
    }
    /// A short level stroke that ends in points.
    void ripple(const QPointF& middle, double half, double size)
    {
        // Uses the brush in hand, so takeBrush() has to come first, and leaves its size changed.
        // Fractions of the size are cut off.
        Studio::setNumber(m_tool, "Size", int(size));
        const float x = float(middle.x()), y = float(middle.y()), reach = float(half);
        m_studio.stroke({{x - reach, y, 0.1F}, {x, y, 1}, {x + reach, y, 0.1F}});
    }
    void boat()
    {
        layer("Boat");
        const QColor dark(0x2a2350);
        const QList<QList<QPointF>> parts = {
            {{760, 716}, {850, 716}, {836, 732}, {776, 732}},
            {{800, 708}, {800, 612}, {852, 708}},
            {{794, 708}, {794, 630}, {764, 708}},
        };
        // Hull and two sails, each drawn, filled and cleared before the next, because fillShape()
        // works on all points there are.
        for (const QList<QPointF>& part : parts) {
            take("Arrow Tool", dark);
            m_studio.trigger("Polyline");
            // A drag with a single point is a click, which sets one corner.
            for (const QPointF& corner : part) m_studio.drag({corner});
            fillShape(dark);
        }
        Tool* pen = take("Pen", dark);
        Studio::setNumber(pen, "Width", 3);
        // The mast, from the hull up through the gap between the sails.
        m_studio.drag({{797, 720}, {797, 604}});
        Random random(3);
        takeBrush(Plain, dark, 6, 55, 60);
        // The boat's reflection: 13 ripples whose half width shrinks from 42 to 12 before the
        // random factor.
        for (double y = 738; y < 800; y += 5)
            ripple({804 + random(-4, 4), y}, (42 - (y - 738) * 0.5) * random(0.7, 1.2), 5);
    }
    void birds()
    {
        layer("Birds");
        Tool* pen = take("Pen", QColor(0x2a2350));
        Studio::setNumber(pen, "Width", 3);
        const QPointF places[] = {{1180, 250}, {1224, 232}, {1262, 262}, {1140, 282}, {1298, 238}};
        double size = 17;
        for (const QPointF& place : places) {
            QList<QPointF> way;
            // The sine is zero at the body, highest at 0.625 of the wing and lower again at its
            // tip. A size of 17 lifts the wings by about 7 pixels.
            for (double part = -1; part <= 1.001; part += 0.125)
                way.append(place + QPointF(part * size,
                                           -std::sin(std::abs(part) * M_PI * 0.8) * size * 0.42));
            m_studio.drag(way);
            size -= 1.6;
        }
    }
    void shore()
    {
        layer("Shore");
        Tool* curve = take("Curve");
        Studio::tick(curve, "Smoothing", true);
        QList<QPointF> way;
        // The bank falls from about 762 at the left edge to below the picture at the right.
        for (double x = -40; x <= 660; x += 10)
            way.append({x, 770 + 250 * std::pow((x + 40) / 700, 1.7) + 10 * std::sin(x / 45)});
        // Closes the shape outside the picture, where its straight sides don't show.
        way.append({{-40, 1040}, {-40, 780}});
        m_studio.drag(way);
        const QColor dark(0x131736);
        fillShape(dark);
        takeBrush(Grass, dark, 46, 100, 30);
        // The same curve as the bank's, 6 pixels higher, so that the tufts stand on its edge; a
        // change to one formula has to be made in both.
        for (double x = 0; x < 600; x += 9)
            m_studio.drag({{x, 764 + 250 * std::pow((x + 40) / 700, 1.7) + 10 * std::sin(x / 45)}});
    }
    /// From the tip down, branch by branch, with a pen that is lifted towards their ends.
    void tree(const QPointF& foot, double height, unsigned seed)
    {
        Random random(seed);
        const QPointF top = foot - QPointF(0, height);
        // Taller trees have their branches further apart: 12.75 pixels at a height of 540, 8.9 at
        // 230.
        const double distance = 6 + height / 80;
        setBrush(int(height / 60), 100, 25);
        m_studio.stroke(
            {{float(top.x()), float(top.y()), 0.2F}, {float(foot.x()), float(foot.y()), 1}});
        for (double down = distance; down < height * 0.95; down += distance * random(0.7, 1.1)) {
            const double part = down / height;
            // Branches thicken from the tip down and reach their full 1.7 times the distance at
            // about a quarter of the height.
            Studio::setNumber(m_tool, "Size", int(distance * std::min(1.7, 0.35 + part * 5)));
            for (const int side : {-1, 1}) {
                // Grows almost evenly towards the foot, to some 0.22 of the height; the 3 pixels
                // keep the topmost branches from vanishing.
                const double length = height * 0.22 * std::pow(part, 0.9) * random(0.5, 1.15) + 3;
                const QPointF from = top + QPointF(0, down);
                // The branch drops 0.3 of its length in its first half and at most 0.25 in the
                // second, so it flattens towards its end.
                const QPointF middle = from + QPointF(side * length * 0.5, length * 0.3);
                const QPointF to = from + QPointF(side * length, length * random(0.35, 0.55));
                m_studio.stroke({{float(from.x()), float(from.y()), 1},
                                 {float(middle.x()), float(middle.y()), 0.6F},
                                 {float(to.x()), float(to.y()), 0.1F}});
            }
        }
    }
    void trees()
    {
        layer("Trees");
        takeBrush(Plain, QColor(0x131736), 8, 100, 25);
        tree({92, 806}, 540, 1);
        tree({216, 830}, 400, 2);
        tree({356, 880}, 230, 3);
        take("Clone Tool");
        setBrush(104, 100, 20);
        // The source is near the third tree's foot. The stroke starts 112 pixels right of it and
        // 66 below, and goes up far enough for the brush to take in the treetop.
        m_studio.controlClick({356, 900});
        m_studio.drag({{468, 966}, {468, 850}, {468, 720}});
    }
    void sign()
    {
        Tool* text = take("Text Tool");
        QWidget* bar = text->toolWidgets().last().second;
        bar->findChild<QFontComboBox*>()->setCurrentFont(QFont("Roboto Condensed"));
        bar->findChild<QSpinBox*>()->setValue(30);
        bar->findChild<HVColorField*>()->setColor(QColor(0xffe3b0));
        m_studio.type("Evening lake");
        m_studio.drag({{20, 20}, {700, 500}, {1270, 930}});
        // No layer() call comes before this, so the name relies on the text tool having added a
        // layer of its own.
        rename("Title");
    }

    Studio m_studio;
    // The tool whose time is running, or null between tools.
    Tool* m_tool = nullptr;
    QElapsedTimer m_clock;
    QList<std::pair<QString, qint64>> m_times;
};

} // namespace

int main(int argc, char** argv)
{
    // Has to be set before the application is made. A platform chosen by the user is kept, which
    // allows watching the painting.
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    const Startup startup;
    const QStringList arguments = application.arguments();
    if (!startup.isReady() || arguments.size() < 2) return 1;
    Painter painter;
    painter.paint();
    // Comes before saving, so the times are printed even if that fails.
    painter.report();
    return painter.save(QDir(arguments[1])) ? 0 : 1;
}
