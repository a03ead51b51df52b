/*
 * Paints an owl on a plank before a blurred wood, from shapes and random numbers alone, and gives
 * it the look of a photo. Photographer paints at half the wanted size, from the back to the front,
 * so that each part covers the edges of the one before. The result is then enlarged and changed
 * pixel by pixel in develop(). All parts draw from one generator with a fixed seed, so a change in
 * how many numbers one of them takes also changes everything painted after it.
 */
#include "OwlPhoto.h"

#include <QPainter>
#include <QPainterPath>

#include <cmath>
#include <random>

namespace {

/// All places and lengths below are those of a picture of this size.
constexpr QSizeF FRAME(1500, 1000);

// The face, its rim and the beak are placed from here. The eyes lie 72 to each side of it, the
// left one first, since index 0 is taken for points left of the middle.
constexpr QPointF HEAD(750, 372);
constexpr QPointF EYES[] = {{678, 392}, {822, 392}};
// The upper edge of the plank, which hides the lower end of the body.
constexpr double RAIL = 842;

double mix(double from, double to, double part)
{
    return from + (to - from) * part;
}
// A ramp from 0 to 1 that is flat at both ends. It may run backwards: step(38, 6, 14) has a part
// of 0.75 and gives 0.84. The two limits must differ, since their distance is the divisor.
double step(double from, double to, double value)
{
    const double part = std::clamp((value - from) / (to - from), 0.0, 1.0);
    return part * part * (3 - 2 * part);
}
// The result is opaque whatever the alpha of the two colours, so callers set transparency
// afterwards.
QColor mix(const QColor& from, const QColor& to, double part)
{
    return QColor::fromRgbF(float(mix(from.redF(), to.redF(), part)),
                            float(mix(from.greenF(), to.greenF(), part)),
                            float(mix(from.blueF(), to.blueF(), part)));
}
// Light may be more than 1, as light3D() goes up to about 1.12 and callers vary it further, so
// each channel is held in its range.
QColor lit(const QColor& colour, double light)
{
    const auto channel = [light](float value) {
        return float(std::clamp(value * light, 0.0, 1.0));
    };
    return QColor::fromRgbF(channel(colour.redF()), channel(colour.greenF()),
                            channel(colour.blueF()));
}
double length(const QPointF& way)
{
    return std::hypot(way.x(), way.y());
}

// Made for a single take(): the picture is replaced by its enlarged copy at the end, while the
// scale still belongs to the small one. The drawing methods need m_painter, which points to a
// local painter of take().
class Photographer
{
public:
    // The larger of the two scales lets the frame cover the whole picture. For 3000 x 3000 the
    // small picture is 1500 x 1500 and the scale 1.5, so the frame's left and right ends fall
    // outside. m_scale reads m_picture and therefore has to be declared after it.
    explicit Photographer(const QSize& size)
        : m_size(size)
        , m_picture(size / SOFTNESS, QImage::Format_RGB32)
        , m_scale(std::max(m_picture.width() / FRAME.width(), m_picture.height() / FRAME.height()))
    {
    }

    QImage take()
    {
        QPainter painter(&m_picture);
        m_painter = &painter;
        painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
        painter.setPen(Qt::NoPen);
        // A point goes through these from the last to the first: the frame's middle becomes the
        // origin, then it is scaled, turned, and moved to the picture's middle. In another order
        // the tilt would not turn about the middle.
        painter.translate(m_picture.rect().center());
        painter.rotate(OWL_TILT);
        painter.scale(m_scale, m_scale);
        painter.translate(-FRAME.width() / 2, -FRAME.height() / 2);
        wood();
        body();
        head();
        face();
        // The loop's variable hides the method of the same name, hence this->.
        for (const QPointF& eye : EYES) this->eye(eye);
        beak();
        rail();
        // The painter must let go of the picture before the next line replaces it.
        painter.end();
        // Enlarged before develop(), so that the painting becomes soft but the grain stays as fine
        // as a pixel.
        m_picture = m_picture.scaled(m_size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
        develop();
        return m_picture;
    }

private:
    double random(double from, double to) { return mix(from, to, m_random() / 4294967295.0); }

    /// A feather's visible part: broad at its root, pointed at its end.
    void feather(const QPointF& root, double angle, double size, double width, const QColor& colour)
    {
        // The angle is in radians and turns clockwise, as y grows downwards: 0 points right, M_PI
        // / 2 down.
        const QPointF along(std::cos(angle), std::sin(angle));
        const QPointF across = QPointF(-along.y(), along.x()) * width / 2;
        // Moves only the middle, by up to one and a half half-widths to either side; root and tip
        // stay, so the feather is curved.
        const QPointF bend = across * random(-1.5, 1.5);
        const QPointF middle = root + along * size * 0.5 + bend;
        const QPointF corners[] = {root + across, middle + across * 0.9, root + along * size,
                                   middle - across * 0.9, root - across};
        m_painter->setBrush(colour);
        m_painter->drawPolygon(corners, std::size(corners));
    }

    /// Trees far behind, out of focus: painted small and enlarged softly.
    void wood()
    {
        // The small picture is 1500 * 1.2 / 12 = 150 wide and 108 high, so few shapes fill it.
        constexpr int SMALLER = 12;
        QImage far(int(FRAME.width() * 1.2 / SMALLER), int(FRAME.height() * 1.3 / SMALLER),
                   QImage::Format_RGB32);
        QPainter painter(&far);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(Qt::NoPen);
        QLinearGradient dusk(0, 0, far.width() * 0.3, far.height());
        dusk.setColorAt(0, QColor(0x8fa3a0));
        dusk.setColorAt(0.45, QColor(0x5f7a66));
        dusk.setColorAt(0.8, QColor(0x33493a));
        dusk.setColorAt(1, QColor(0x223127));
        painter.fillRect(far.rect(), dusk);
        for (int i = 0; i < 240; ++i) {
            // Runs a little past both edges, so the leaves do not stop at them; it also darkens
            // the leaves towards the ground.
            const double y = random(-0.1, 1.1);
            QColor leaf = mix(QColor(0x9fb27a), QColor(0x2c4434), random(0, 1) * 0.5 + y * 0.5);
            leaf.setAlphaF(float(random(0.1, 0.4)));
            painter.setBrush(leaf);
            const double size = random(2, 11);
            painter.drawEllipse(QPointF(random(0, far.width()), y * far.height()), size, size);
        }
        // A trunk's place is a share of the width, its thickness is in small pixels. The first
        // stands at 0.12 * 150 = 18, is 9 wide at the top and reaches from 16.2 to 29.7 at the
        // bottom.
        for (const auto& [x, width] :
             {std::pair(0.12, 9.0), {0.27, 4.0}, {0.78, 6.0}, {0.93, 12.0}}) {
            QColor trunk(0x25302a);
            trunk.setAlphaF(0.55F);
            painter.setBrush(trunk);
            painter.drawPolygon(QPolygonF({{x * far.width(), 0},
                                           {x * far.width() + width, 0},
                                           {x * far.width() + width * 1.3, far.height() + 0.0},
                                           {x * far.width() - width * 0.2, far.height() + 0.0}}));
        }
        painter.end();
        // Going down to 50 x 36 loses the edges, and going up to 600 x 432 smoothly spreads what
        // is left.
        const QImage soft =
            far.scaled(far.size() / 3, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
                .scaled(far.size() * 4, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
        // Reaches beyond the frame on all sides, so that a slight tilt does not bare the corners.
        m_painter->drawImage(QRectF(-FRAME.width() * 0.1, -FRAME.height() * 0.15,
                                    FRAME.width() * 1.2, FRAME.height() * 1.3),
                             soft);
        // Gaps between the leaves become discs.
        for (int i = 0; i < 46; ++i) {
            // The discs end at y 620, above the plank.
            const QPointF place(random(-100, 1600), random(-120, 620));
            const double size = random(14, 44);
            QColor light = mix(QColor(0xffe0a0), QColor(0xc4dcc0), random(0, 1));
            // The alpha grows from three quarters of this in the middle to all of it near the
            // edge, then drops to 0. This brighter rim is what makes it look like a light out of
            // focus.
            const double strength = random(0.05, 0.26);
            QRadialGradient disc(place, size);
            light.setAlphaF(float(strength * 0.75));
            disc.setColorAt(0, light);
            light.setAlphaF(float(strength));
            disc.setColorAt(0.9, light);
            light.setAlphaF(0);
            disc.setColorAt(1, light);
            m_painter->setBrush(disc);
            m_painter->drawEllipse(place, size, size);
        }
    }

    /// From below up, as feathers lie.
    void body()
    {
        constexpr QPointF MIDDLE(750, 800);
        constexpr double WIDTH = 292, HEIGHT = 400;
        // A plain ground a little smaller than the feathered shape, so that no wood shows between
        // feathers.
        m_painter->setBrush(QColor(0x8b6a48));
        m_painter->drawEllipse(MIDDLE, WIDTH * 0.97, HEIGHT * 0.94);
        // Each row hangs over the roots of the next lower one, which is why y runs upwards.
        for (double y = 1010; y > 420; y -= 2.2) {
            // The place in the ellipse, from -1 at its top to 1 at its bottom. The first row, at y
            // 1010, has v = 0.525 and half = 249, which gives 83 feathers.
            const double v = (y - MIDDLE.y()) / HEIGHT;
            const double half = WIDTH * std::sqrt(std::max(0.0, 1 - v * v));
            for (int i = 0; i < half / 3; ++i) {
                const double u = random(-1, 1);
                const double x = MIDDLE.x() + u * half;
                // v is weakened, so the body is shaded more like an upright barrel than a ball.
                const double light = light3D(u * half / WIDTH, v * 0.6);
                // 0 on the pale breast and 1 on the brown wings; the sine makes the border between
                // them wavy.
                const double wing = step(0.52, 0.74, std::abs(u) + 0.05 * std::sin(y / 23 + u * 3));
                QColor colour = mix(QColor(0xf3e6cf), QColor(0xb9803f), wing);
                if (wing > 0.5 && random(0, 1) < 0.3) colour = QColor(0x9c8264);
                colour = lit(colour, light * random(0.84, 1.08));
                // Down, and leaning towards the middle on both sides, since u changes its sign
                // there.
                feather({x, y}, M_PI / 2 + u * 0.35 + random(-0.16, 0.16), random(18, 34),
                        random(2, 4.6), colour);
            }
            // Drops of brown, rows of them on the wings.
            if (std::fmod(y, 13.2) < 2.2) {
                // Rows are 2.2 apart and the pattern repeats after 13.2, so about every sixth row
                // gets drops. Later rows partly cover them.
                for (int i = 0; i < 12; ++i) {
                    const double u = random(-0.97, 0.97);
                    const QPointF at(MIDDLE.x() + u * half, y + random(0, 14));
                    const bool wing = std::abs(u) > 0.62;
                    const double light = light3D(u * half / WIDTH, v * 0.6);
                    m_painter->setBrush(lit(QColor(wing ? 0x4b3520 : 0x7c5a35), light));
                    m_painter->drawEllipse(at, wing ? 3.4 : 2.2, wing ? 5.5 : 3.2);
                    if (!wing) continue;
                    // Each drop on a wing has a pale one just below it.
                    m_painter->setBrush(lit(QColor(0xf3ead8), light));
                    m_painter->drawEllipse(at + QPointF(0, 6.5), 2.4, 2.8);
                }
            }
        }
    }
    /// The flash and the last of the sun come from the left, above.
    static double light3D(double x, double y)
    {
        // Takes the point for one on a ball of radius 1 that faces the viewer and compares its
        // direction with that of the light. The middle gets 0.34 + 0.78 * 0.77 = 0.94, and a side
        // turned away keeps 0.34. Points outside the ball count as its edge, so the root never
        // gets a negative number.
        const double z = std::sqrt(std::max(0.0, 1 - x * x - y * y));
        return 0.34 + 0.78 * std::max(0.0, -0.48 * x - 0.42 * y + 0.77 * z);
    }

    void head()
    {
        constexpr double WIDTH = 238, HEIGHT = 222;
        // From the outer edge inwards, with feathers that point outwards, so each ring covers the
        // roots of the one before. The number of feathers shrinks with the ring, from 300 to about
        // 135; the middle is left for the face.
        for (double ring = 1; ring > 0.45; ring -= 0.006) {
            const int count = int(ring * 300);
            for (int i = 0; i < count; ++i) {
                const double angle = random(0, 2 * M_PI);
                const double x = std::cos(angle) * ring, y = std::sin(angle) * ring;
                QColor colour = mix(QColor(0xc98f4c), QColor(0xe0b77c), random(0, 1));
                // Grey feathers appear more often towards the crown, up to three in ten. The
                // limits run backwards because up is negative.
                if (random(0, 1) < 0.3 * step(0.2, -0.7, y)) colour = QColor(0x9b8467);
                feather(HEAD + QPointF(x * WIDTH, y * HEIGHT), angle + random(-0.35, 0.35),
                        random(12, 24), random(2.4, 4.6),
                        lit(colour, light3D(x * 0.96, y * 0.96) * random(0.85, 1.1)));
            }
            // Rings are 6 thousandths apart, so about one in three gets spots. Angles from -M_PI
            // to 0 keep them on the upper half.
            if (ring > 0.62 && int(ring * 1000) % 18 < 6) {
                for (int i = 0; i < 7; ++i) {
                    const double angle = random(-M_PI, 0);
                    const QPointF at(std::cos(angle) * ring, std::sin(angle) * ring);
                    const QPointF place = HEAD + QPointF(at.x() * WIDTH, at.y() * HEIGHT);
                    const double light = light3D(at.x(), at.y());
                    m_painter->setBrush(lit(QColor(0x3d2c1c), light));
                    m_painter->drawEllipse(place, 2.6, 3.2);
                    m_painter->setBrush(lit(QColor(0xf4ecdc), light));
                    m_painter->drawEllipse(place - QPointF(0, 4.4), 1.9, 2.1);
                }
            }
        }
    }

    /// How far a point is out of the heart that the face is: 1 on its edge.
    static double heart(const QPointF& at)
    {
        // Mirrors the left half onto the right one, so one ellipse describes both. Its centre is
        // 62 beside the middle, with half axes of 104 and 174; an eye gives about 0.09.
        const double side = at.x() < HEAD.x() ? -1 : 1;
        const double x = (at.x() - HEAD.x()) * side, y = at.y() - (HEAD.y() + 22);
        // Two leaning ellipses that share the middle.
        const double lean = 0.42;
        const double u = (x - 62) * std::cos(lean) + y * std::sin(lean);
        const double v = -(x - 62) * std::sin(lean) + y * std::cos(lean);
        return std::hypot(u / 104, v / 174);
    }
    void face()
    {
        struct Place
        {
            QPointF at;
            double distance;
        };
        QList<Place> places;
        // Draws points in a box and keeps those inside the heart, which spreads them evenly over
        // it. The box has to enclose the heart, or parts of the face stay bare.
        while (places.size() < 26000) {
            const QPointF at(random(HEAD.x() - 230, HEAD.x() + 230),
                             random(HEAD.y() - 210, HEAD.y() + 260));
            if (heart(at) > 1) continue;
            places.append({at, length(at - EYES[at.x() < HEAD.x() ? 0 : 1])});
        }
        // The farthest from their eye come first. Feathers point away from the eye, so the nearer
        // ones then cover the roots of those farther out.
        std::ranges::sort(places, std::greater(), &Place::distance);
        for (const Place& place : places) {
            const QPointF& eye = EYES[place.at.x() < HEAD.x() ? 0 : 1];
            const QPointF way = place.at - eye;
            const double angle = std::atan2(way.y(), way.x());
            const double edge = heart(place.at);
            // Points from the eye to the middle of the face, the opposite sign to that in heart().
            const double side = eye.x() < HEAD.x() ? 1 : -1;
            // A dish: its far wall catches the light, its near one lies in the shade.
            const double light = 0.93 + 0.13 * std::cos(angle - 0.7) * step(0.3, 1, edge) -
                                 0.2 * step(0.82, 1, edge);
            QColor colour =
                mix(QColor(0xfbf6ec), QColor(0xe6d3b8), step(0.5, 1, edge) * random(0, 1));
            // Brown runs from the eyes' inner corners to the beak.
            const QPointF corner = place.at - (eye + QPointF(side * 26, 34));
            // Full strength within 6 of the corner and none beyond 38. The factors make the stain
            // narrower than it is high.
            colour = mix(colour, QColor(0xa8713f),
                         0.75 * step(38, 6, std::hypot(corner.x() * 1.3, corner.y() * 0.8)));
            feather(place.at, angle + random(-0.16, 0.16), random(13, 26), random(1.3, 2.8),
                    lit(colour, light * random(0.9, 1.04)));
        }
        rim();
    }
    /// Short, dense feathers around the face.
    void rim()
    {
        for (int i = 0; i < 5200; ++i) {
            // The golden angle: directions spread evenly round the circle without repeating, and
            // neighbours are painted far apart in time, so no seam appears.
            const double angle = i * 2.399963;
            const QPointF way(std::cos(angle), std::sin(angle));
            // Walks outwards until the heart ends. The start of 40 must lie inside it in every
            // direction, or the rim would be put in the wrong place there.
            double reach = 40;
            const QPointF middle = HEAD + QPointF(0, 40);
            while (heart(middle + way * reach) < 1) reach += 1;
            const double light = light3D(way.x() * 0.8, way.y() * 0.8);
            const QColor colour = mix(QColor(0x6b4424), QColor(0xd79a55), random(0, 1));
            feather(middle + way * (reach + random(-5, 9)), angle + random(-0.5, 0.5),
                    random(8, 15), random(1.8, 3.2), lit(colour, light * random(0.8, 1.1)));
        }
    }

    void eye(const QPointF& at)
    {
        const double side = at.x() < HEAD.x() ? 1 : -1;
        // The turn leans the two eyes in opposite ways. restore() brings back the frame's
        // coordinates, which the strokes after it need.
        m_painter->save();
        m_painter->translate(at);
        m_painter->rotate(side * 14);
        m_painter->setBrush(QColor(0x4a3326));
        m_painter->drawEllipse(QPointF(0, 0), 42, 38);
        QRadialGradient ball(QPointF(-6, -8), 42);
        ball.setColorAt(0, QColor(0x2a1c16));
        ball.setColorAt(1, QColor(0x060404));
        m_painter->setBrush(ball);
        m_painter->drawEllipse(QPointF(0, 0), 38, 34.5);
        // The red that a flash brings out in the pupil. The last stop is the same red with no
        // alpha, so the edge fades without a change of colour.
        QRadialGradient flash(QPointF(0, 0), 19);
        flash.setColorAt(0, QColor(0xe8402c));
        flash.setColorAt(0.7, QColor(0xc41f17));
        flash.setColorAt(0.93, QColor(0x8e120f));
        flash.setColorAt(1, QColor(0x8e, 0x12, 0x0f, 0));
        m_painter->setBrush(flash);
        m_painter->drawEllipse(QPointF(0, 0), 19, 19);
        m_painter->restore();
        QColor shine(Qt::white);
        m_painter->setBrush(shine);
        // Painted after restore(), so that both eyes have the shine up on the left, where the
        // light is, and not mirrored.
        m_painter->drawEllipse(at + QPointF(-10, -12), 4.6, 4.2);
        // Feathers hang over the upper lid.
        for (int i = 0; i < 420; ++i) {
            // The roots lie on an arc above the eye, and the added M_PI turns the feathers back
            // towards it.
            const double angle = random(-M_PI * 0.98, -M_PI * 0.02);
            const QPointF root = at + QPointF(std::cos(angle), std::sin(angle)) * random(42, 56);
            feather(root, angle + M_PI + random(-0.5, 0.5), random(7, 13), random(1.2, 2.4),
                    lit(QColor(0xf0e4d0), random(0.72, 1)));
        }
    }

    /// The ridge between the eyes, and the tip that looks out of it.
    void beak()
    {
        QLinearGradient horn(HEAD.x() - 14, 0, HEAD.x() + 14, 0);
        horn.setColorAt(0, QColor(0xf2ddc4));
        horn.setColorAt(0.45, QColor(0xe4c2a4));
        horn.setColorAt(1, QColor(0x9c7660));
        // Down the left side to the point and up the right one; filling closes the top by itself,
        // and the ridge below covers that edge.
        QPainterPath tip({HEAD.x() - 18, HEAD.y() + 82});
        tip.cubicTo({HEAD.x() - 18, HEAD.y() + 116}, {HEAD.x() - 7, HEAD.y() + 140},
                    {HEAD.x() + 1, HEAD.y() + 152});
        tip.cubicTo({HEAD.x() + 8, HEAD.y() + 140}, {HEAD.x() + 18, HEAD.y() + 116},
                    {HEAD.x() + 18, HEAD.y() + 82});
        m_painter->setBrush(horn);
        m_painter->drawPath(tip);
        // Goes from the beak up to the forehead, each feather over the roots of those below. The
        // ridge narrows on its way from 20 to about 3 on each side. The first feathers start 8
        // under the beak's upper edge and hang over it.
        for (double y = 104; y > -84; y -= 0.26) {
            const double half = 3 + 17 * step(-100, 70, y);
            const double u = random(-1, 1);
            const QColor colour = mix(QColor(0xfffaf0), QColor(0xc9a67e), step(-0.1, 1, u) * 0.7);
            feather(HEAD + QPointF(u * half, y - 14), M_PI / 2 + u * 0.45, random(14, 24),
                    random(1.5, 3), lit(colour, random(0.88, 1.02)));
        }
    }

    /// An old plank, grain by grain.
    void rail()
    {
        // Longer than the frame by 200 at both ends, so that they stay out of sight when the
        // picture is tilted.
        const QRectF plank(-200, RAIL, FRAME.width() + 400, 128);
        QLinearGradient shade(0, RAIL - 14, 0, RAIL);
        shade.setColorAt(0, QColor(0, 0, 0, 0));
        shade.setColorAt(1, QColor(0, 0, 0, 110));
        // The owl's shadow just above the plank, and only as wide as the bird.
        m_painter->fillRect(QRectF(500, RAIL - 14, 500, 14), shade);
        QLinearGradient wood(0, plank.top(), 0, plank.bottom());
        wood.setColorAt(0, QColor(0xb9aa98));
        wood.setColorAt(0.09, QColor(0x95887a));
        wood.setColorAt(0.85, QColor(0x5e554c));
        wood.setColorAt(1, QColor(0x2c2723));
        m_painter->fillRect(plank, wood);
        m_painter->fillRect(QRectF(-200, plank.bottom(), FRAME.width() + 400, 300),
                            QColor(0x1b211c));
        const QPointF knots[] = {{260, RAIL + 62}, {1130, RAIL + 76}};
        for (int i = 0; i < 620; ++i) {
            double y = random(plank.top() + 3, plank.bottom() - 2);
            const double start = random(-200, 1500), reach = random(60, 460);
            QPainterPath line;
            for (double x = start; x < start + reach; x += 9) {
                double bent = y + 1.6 * std::sin(x / 71 + y);
                for (const QPointF& knot : knots) {
                    // Strongest beside the knot and fading over about 46 to each side.
                    const double near = std::exp(-std::pow((x - knot.x()) / 46, 2));
                    const double off = y - knot.y();
                    bent += near * 15 * (off < 0 ? -1 : 1) * std::exp(-std::abs(off) / 26);
                }
                // An empty path would start its first lineTo() at the origin, so the first point
                // has to be a move.
                line.elementCount() ? line.lineTo(x, bent) : line.moveTo(x, bent);
            }
            QColor colour = random(0, 1) < 0.62 ? QColor(0x2e2620) : QColor(0xd2c5b3);
            colour.setAlphaF(float(random(0.08, 0.42)));
            m_painter->strokePath(line,
                                  QPen(colour, random(0.5, 1.9), Qt::SolidLine, Qt::RoundCap));
        }
        for (const QPointF& knot : knots) {
            // Five ellipses from 13 down to 3.4, each darker than the one around it: the light
            // falls from 1 to 0.63.
            for (double size = 13; size > 2; size -= 2.4) {
                m_painter->setBrush(lit(QColor(0x6a5444), 0.5 + size / 26));
                m_painter->drawEllipse(knot, size * 1.5, size);
            }
        }
    }

    /// A dull evening on a small sensor: little contrast, a cold cast, darker corners and grain.
    void develop()
    {
        const QPointF middle = QRectF(m_picture.rect()).center();
        // The middle's distance from the corner at (0, 0), so far is about 1 in the corners. There
        // the light is 0.62 * 0.72 = 0.45.
        const double reach = length(middle);
        for (int y = 0; y < m_picture.height(); ++y) {
            auto* row = reinterpret_cast<QRgb*>(m_picture.scanLine(y));
            for (int x = 0; x < m_picture.width(); ++x) {
                const double far = length(QPointF(x, y) - middle) / reach;
                const double light = 0.62 * (1 - 0.28 * far * far);
                // One number supplies two values from 0 to 15. Their sum less 15 lies between -15
                // and 15, with small values more frequent than large ones.
                const int bits = int(m_random());
                const double grain = (bits & 15) + ((bits >> 4) & 15) - 15;
                const auto channel = [&](int value, double base) {
                    // The base lifts the shadows, most of all in blue. Without grain black becomes
                    // 33, 37, 46, and white in the middle 191, 195, 204. The grain is the same in
                    // all three channels and so has no colour.
                    return int(std::clamp(base + value * light + grain * 0.45, 0.0, 255.0));
                };
                row[x] = qRgb(channel(qRed(row[x]), 33), channel(qGreen(row[x]), 37),
                              channel(qBlue(row[x]), 46));
            }
        }
    }

    /// No lens draws as sharply as its sensor has pixels.
    static constexpr double SOFTNESS = 2;

    const QSize m_size;
    QImage m_picture;
    double m_scale;
    // Set only by take(), to a painter that ends there.
    QPainter* m_painter = nullptr;
    std::mt19937 m_random{7};
};

} // namespace

// The picture has exactly this size; for shapes other than 3 to 2 part of the scene is cut off
// rather than squeezed.
QImage owlPhoto(const QSize& size)
{
    return Photographer(size).take();
}
