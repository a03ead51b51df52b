/*
 * Draws the brush tips as white pictures, 256 pixels square, whose alpha says how much paint
 * lands. Some tips are formulas that field() samples pixel by pixel, often a body multiplied by a
 * threshold on noise; others are dots, lines and paths painted through drawing(). Random numbers
 * and noise start from fixed seeds, and each function keeps its state to itself, which matters
 * because main() makes the pictures in parallel. brushShapes() only lists the functions: nothing
 * is drawn until a picture's make is called.
 */
#include "../Random.h"
#include "Noise.h"
#include "Pictures.h"

#include <QPainter>
#include <QPainterPath>

namespace {

// Keep this even: drawing() halves it as a whole number to find the centre.
constexpr int Size = 256;
constexpr double Pi = std::numbers::pi;

/// A white picture whose alpha is worked out for each pixel; x and y run from -1 to 1.
QImage field(const std::function<double(double x, double y)>& alpha)
{
    // Nine samples in each pixel, at 1/6, 1/2 and 5/6 of its width and height, smooth the edges
    // that a formula cuts hard.
    constexpr int Samples = 3;
    QImage image(Size, Size, QImage::Format_ARGB32);
    for (int row = 0; row < Size; ++row) {
        QRgb* line = reinterpret_cast<QRgb*>(image.scanLine(row));
        for (int column = 0; column < Size; ++column) {
            double sum = 0;
            for (int i = 0; i < Samples * Samples; ++i) {
                const double x = column + (i % Samples + 0.5) / Samples;
                const double y = row + (i / Samples + 0.5) / Samples;
                // Each sample is clamped before it is added, so formulas may overshoot. A sample
                // of 3 counts as 1 and cannot make up for empty ones beside it in the same pixel.
                sum += std::clamp(alpha(2 * x / Size - 1, 2 * y / Size - 1), 0.0, 1.0);
            }
            line[column] = qRgba(255, 255, 255, qRound(255 * sum / (Samples * Samples)));
        }
    }
    return image;
}

/// A picture painted in white; the painter's units are half the picture's side.
QImage drawing(const std::function<void(QPainter&)>& draw)
{
    // Painted as premultiplied, the format QPainter blends fastest. A new QImage holds arbitrary
    // memory, hence the fill before painting.
    QImage image(Size, Size, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    // From here on (0, 0) is the centre and 1 reaches the edge, so radii and pen widths are
    // fractions of 128 pixels: a pen of 0.02 is about 2.6 pixels wide.
    painter.translate(Size / 2, Size / 2);
    painter.scale(Size / 2, Size / 2);
    painter.setPen(Qt::NoPen);
    painter.setBrush(Qt::white);
    draw(painter);
    return image;
}

void dot(QPainter& painter, double x, double y, double radius, double alpha = 1)
{
    // The opacity stays set on the painter after the call. Dots that overlap add up: two at 0.3
    // give 1 - 0.7 * 0.7 = 0.51.
    painter.setOpacity(alpha);
    painter.drawEllipse(QPointF(x, y), radius, radius);
}

/// A disc with a rough edge: 1 inside, 0 outside.
double rough(double x, double y, double radius, double roughness, int seed)
{
    // Noise from about -0.5 to 0.5 that shifts the measured distance. With a roughness of 0.5 the
    // rim wanders by up to about 0.25 either way.
    const double edge = cloud(x / 2 + 0.5, y / 2 + 0.5, 6, 6, 4, seed) - 0.5;
    // The ends are given in falling order, which turns the step round: 0 at the radius and beyond,
    // 1 from 0.06 further in.
    return smooth(radius, radius - 0.06, std::hypot(x, y) + roughness * edge);
}

// A stroke lays a dab every tenth of the brush's size, so each place gets ten of them: textures are
// sparse enough to show through that, and bristles thick enough to draw lines.

QImage chalk()
{
    // The noise averages about 0.5, so a threshold that starts at 0.6 keeps only its peaks as
    // specks.
    return field([](double x, double y) {
        const double u = x / 2 + 0.5, v = y / 2 + 0.5;
        const double grain = cloud(u, v, 26, 26, 3, 11);
        return rough(x, y, 0.88, 0.5, 3) * smooth(0.6, 0.68, grain);
    });
}

QImage charcoal()
{
    return field([](double x, double y) {
        const double u = x / 2 + 0.5, v = y / 2 + 0.5;
        // Sum and difference of the coordinates turn the noise by 45 degrees. With 9 cells one way
        // and 26 the other, the grains become streaks that run from top left to bottom right.
        const double grain = cloud(u + v, v - u, 9, 26, 3, 21);
        const double body = rough(x, y * 1.2, 0.82, 0.6, 8);
        // The 0.05 leaves a faint film between the streaks; the densest places reach 0.75.
        return body * (0.05 + 0.7 * smooth(0.58, 0.74, grain));
    });
}

QImage spray()
{
    return drawing([](QPainter& painter) {
        Random random(5);
        for (int i = 0; i < 900; ++i) {
            const double angle = random(0, 2 * Pi);
            // An exponent of 0.5 would spread the dots evenly over the disc; 0.75 crowds them
            // towards the middle. Dots also shrink outwards, from 1.25 times their size at the
            // centre to 0.78 at the rim.
            const double distance = std::pow(random(0, 1), 0.75) * 0.94;
            const double radius = random(0.008, 0.022) * (1.25 - 0.5 * distance);
            dot(painter, distance * std::cos(angle), distance * std::sin(angle), radius,
                random(0.5, 1));
        }
    });
}

QImage stipple()
{
    return drawing([](QPainter& painter) {
        Random random(17);
        QList<QPointF> points;
        // Throws points at random and keeps those that fit, so the dots lie irregularly but never
        // touch: centres are at least 0.17 apart and radii stay below 0.065. A rejected point
        // draws no radius, so changing a limit here changes the dots that follow too.
        for (int attempt = 0; attempt < 4000; ++attempt) {
            const QPointF point(random(-0.9, 0.9), random(-0.9, 0.9));
            const auto close = [&](const QPointF& other) {
                return std::hypot(point.x() - other.x(), point.y() - other.y()) < 0.17;
            };
            if (std::hypot(point.x(), point.y()) > 0.9 || std::ranges::any_of(points, close))
                continue;
            points.append(point);
            dot(painter, point.x(), point.y(), random(0.03, 0.065));
        }
    });
}

QImage bristle()
{
    return drawing([](QPainter& painter) {
        Random random(29);
        for (int i = 0; i < 260; ++i) {
            const double x = random(-0.92, 0.92);
            // Half the height of a flat oval. The factor 0.8 keeps its ends blunt: 0.34 in the
            // middle, still about 0.19 at x = 0.92.
            const double height = 0.34 * std::sqrt(1 - x * x * 0.8);
            const double y = random(-height, height);
            dot(painter, x, y, random(0.015, 0.045), random(0.35, 1));
        }
    });
}

QImage fan()
{
    return drawing([](QPainter& painter) {
        Random random(31);
        constexpr int BRISTLES = 5;
        for (int i = 0; i < BRISTLES; ++i) {
            const double x = -0.82 + 1.64 * i / (BRISTLES - 1) + random(-0.03, 0.03);
            // The tufts lie on an arc whose middle is higher than its ends: y is -0.2 at the
            // centre and about 0.1 at x = 0.82.
            const double y = 0.45 * x * x - 0.2 + random(-0.05, 0.05);
            const double radius = random(0.17, 0.2);
            const double alpha = random(0.45, 1);
            // Ever smaller circles on top of each other make a tuft that is soft at the rim and
            // denser inside.
            for (double part = 1; part > 0.4; part -= 0.1)
                dot(painter, x, y, radius * part, alpha * 0.3);
        }
    });
}

QImage dryBrush()
{
    return field([](double x, double y) {
        const double u = x / 2 + 0.5, v = y / 2 + 0.5;
        // Three cells across and thirty down stretch the noise into hairs along the stroke.
        const double hairs = cloud(u, v, 3, 30, 3, 41);
        const double patches = cloud(u, v, 5, 5, 2, 43);
        // With u held fixed, the noise depends on the height alone, so each hair ends at its own
        // length, between about 0.55 and 0.9. Both ends of a hair share that length, since it is
        // compared with |x|.
        const double ragged = 0.9 - 0.35 * cloud(0.5, v, 2, 24, 2, 47);
        const double body =
            smooth(ragged, ragged - 0.08, std::abs(x)) * smooth(0.62, 0.54, std::abs(y));
        return body * smooth(0.56, 0.64, 0.7 * hairs + 0.3 * patches);
    });
}

QImage sponge()
{
    return field([](double x, double y) {
        const double u = x / 2 + 0.5, v = y / 2 + 0.5;
        // Pores are the surroundings of the scattered points. The small ones vary in size through
        // the cell's number: 0 leaves a hole of radius 0.22 cells, 1 one of only 0.07.
        const Cell large = cell(u, v, 11, 11, 51), small = cell(u, v, 27, 27, 57);
        // Between the pores only the highest places touch the paper.
        const double touching = smooth(0.5, 0.62, large.nearest) *
                                smooth(0.22, 0.34, small.nearest + 0.15 * small.number);
        return rough(x, y, 0.85, 0.9, 55) * touching;
    });
}

QImage smoke()
{
    return field([](double x, double y) {
        const double u = x / 2 + 0.5, v = y / 2 + 0.5;
        const double swirl = cloud(u, v, 3, 3, 3, 61);
        // Noise displaced by other noise curls into wisps. The fade below reaches 0 at distance 1,
        // so the picture's corners stay empty.
        const double body = cloud(u + 0.25 * swirl, v + 0.2 * swirl, 3, 3, 5, 63);
        const double distance = std::hypot(x, y);
        return 0.75 * smooth(0.32, 0.78, body) * smooth(1, 0.15, distance);
    });
}

QImage splatter()
{
    Random random(73);
    struct Drop
    {
        double x, y, radius;
    };
    // Four overlapping drops form the blot in the middle. The list is complete before field()
    // starts, because every sample has to see the same drops.
    QList<Drop> drops{
        {0.02, 0.03, 0.26}, {-0.17, 0.12, 0.15}, {0.2, -0.1, 0.14}, {0.1, 0.24, 0.12}};
    for (int ray = 0; ray < 13; ++ray) {
        const double angle = ray * 2 * Pi / 13 + random(-0.15, 0.15);
        const double reach = random(0.45, 0.88);
        // Droplets follow each ray at uneven steps and shrink on the way, from a factor of 1.2 at
        // 0.3 to about 0.6 at the far end. A last drop closes the ray at its full reach.
        for (double distance = 0.3; distance < reach; distance += random(0.07, 0.2)) {
            const double spread = random(-0.03, 0.03);
            drops.append({distance * std::cos(angle + spread), distance * std::sin(angle + spread),
                          random(0.015, 0.05) * (1.5 - distance)});
        }
        drops.append({reach * std::cos(angle), reach * std::sin(angle), random(0.025, 0.06)});
    }
    // Drops that nearly touch run together.
    return field([drops](double x, double y) {
        double sum = 0;
        for (const Drop& drop : drops) {
            const double squared = (x - drop.x) * (x - drop.x) + (y - drop.y) * (y - drop.y);
            // A single drop adds exactly 1 at its own radius, which is where the threshold lies.
            // Between two equal drops 0.5 from each is enough, so they join while their centres
            // are still about 2.5 radii apart. The tiny addend prevents a division by zero at a
            // drop's centre.
            sum += std::pow(drop.radius * drop.radius / (squared + 1e-6), 1.6);
        }
        return smooth(0.94, 1.06, sum);
    });
}

QImage leaf()
{
    return drawing([](QPainter& painter) {
        painter.rotate(-40);
        QPainterPath blade(QPointF(-0.86, 0));
        blade.cubicTo(-0.6, -0.7, 0.2, -0.42, 0.96, 0);
        blade.cubicTo(0.2, 0.42, -0.6, 0.7, -0.86, 0);
        painter.drawPath(blade);
        // From here on strokes erase: midrib and veins are cut out of the blade, so the blade has
        // to be painted first. The brush is off, or each curved vein would cut out the area it
        // encloses as well.
        painter.setCompositionMode(QPainter::CompositionMode_DestinationOut);
        painter.setBrush(Qt::NoBrush);
        painter.setPen(QPen(Qt::white, 0.035, Qt::SolidLine, Qt::RoundCap));
        painter.drawLine(QPointF(-0.9, 0), QPointF(0.72, 0));
        painter.setPen(QPen(Qt::white, 0.02, Qt::SolidLine, Qt::RoundCap));
        for (double x = -0.62; x < 0.55; x += 0.2) {
            // Veins follow the outline: half the blade's width is about 0.33 at x = -0.62 and
            // largest near x = -0.12. They stop at 0.85 of it.
            const double side = 0.38 * std::sqrt(std::max(0.0, 1 - std::pow(x + 0.12, 2)));
            for (const int up : {-1, 1}) {
                QPainterPath vein(QPointF(x, 0));
                vein.quadTo(x + 0.12, up * side * 0.5, x + 0.3, up * side * 0.85);
                painter.drawPath(vein);
            }
        }
        // Back to normal painting, or the stalk would erase instead of draw. It starts beyond 1,
        // but the rotation brings that end to about (-0.81, 0.72), inside the picture.
        painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
        painter.setPen(QPen(Qt::white, 0.045, Qt::SolidLine, Qt::RoundCap));
        painter.drawLine(QPointF(-1.08, 0.03), QPointF(-0.84, 0));
    });
}

QImage grass()
{
    return drawing([](QPainter& painter) {
        Random random(83);
        for (int i = 0; i < 15; ++i) {
            const double foot = random(-0.35, 0.35);
            // Blades that stand further out tend to lean further out, which spreads the tuft.
            const double lean = foot * 1.5 + random(-0.25, 0.25);
            const double top = random(-0.92, -0.25);
            const double width = random(0.025, 0.045);
            QPainterPath blade(QPointF(foot - width, 0.95));
            // Up one side to the tip and down the other; filling closes the path along the foot.
            blade.quadTo(foot - width, (0.95 + top) / 2, foot + lean, top);
            blade.quadTo(foot + width * 1.6, (0.95 + top) / 2, foot + width, 0.95);
            painter.setOpacity(random(0.7, 1));
            painter.drawPath(blade);
        }
    });
}

QImage sparkle()
{
    return field([](double x, double y) {
        const double distance = std::hypot(x, y) + 1e-6;
        // The product x * y vanishes on both axes, so the rays lie there. On an axis the term
        // reaches about 3.4 and away from it the sum turns negative; field() clamps both.
        const double rays = 0.012 / (std::abs(x * y) + 0.0035) - 0.35 * distance;
        // The same curve turned by 45 degrees, weaker and limited to a distance of 0.55.
        const double diagonal = 0.0025 / (std::abs(x * x - y * y) / 2 + 0.0035);
        const double glow = 0.5 * std::exp(-18 * distance * distance);
        const double fade = smooth(0.96, 0.1, distance);
        return fade * fade * (0.5 * rays + 0.35 * diagonal * smooth(0.55, 0, distance)) + glow;
    });
}

QImage hatching()
{
    return drawing([](QPainter& painter) {
        Random random(97);
        painter.rotate(-45);
        for (int i = 0; i < 11; ++i) {
            const double y = -0.75 + 0.15 * i + random(-0.015, 0.015);
            // Lines are chords of a circle, about 0.89 long to each side in the middle and 0.49 at
            // the outermost, with ends that vary.
            const double half = std::sqrt(std::max(0.05, 0.8 - y * y)) + random(-0.12, 0.05);
            QPainterPath stroke(QPointF(-half, y));
            // Out along a slight bow and back almost straight: the filled sliver between makes the
            // line thicker in the middle than at its ends.
            stroke.quadTo(0, y - 0.05, half, y + random(-0.02, 0.02));
            stroke.quadTo(0, y, -half, y);
            painter.setPen(QPen(Qt::white, 0.022, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
            painter.setOpacity(random(0.75, 1));
            painter.drawPath(stroke);
        }
    });
}

} // namespace

// The order counts: main() numbers the files by it, so "square" becomes 01, and settings remember
// that place. Inserting or moving an entry would shift the ones after it.
QList<Picture> brushShapes()
{
    return {
        // The plain brush: the falloff alone shapes it.
        {"square", [] { return field([](double, double) { return 1.0; }); }},
        {"chalk", chalk},
        {"charcoal", charcoal},
        {"spray", spray},
        {"bristle", bristle},
        {"dry-brush", dryBrush},
        {"fan", fan},
        {"sponge", sponge},
        {"smoke", smoke},
        {"splatter", splatter},
        {"stipple", stipple},
        {"hatching", hatching},
        {"leaf", leaf},
        {"grass", grass},
        {"sparkle", sparkle},
    };
}
