/*
 * Strews closed figures over a page from a generator with a fixed seed, so each run gets the same
 * path.
 */
#pragma once

#include <QPainterPath>
#include <QRandomGenerator>

#include <cmath>

/// Closed figures of 20 curves each, strewn over a page of 2000 x 2000.
inline QPainterPath figures(int curves)
{
    QRandomGenerator random(1);
    QPainterPath path;
    // Rounds up to whole figures: 50 curves give three figures, thus 60 curves.
    for (int i = 0; i < curves; i += 20) {
        const QPointF middle(random.bounded(1900) + 50, random.bounded(1900) + 50);
        path.moveTo(middle + QPointF(40, 0));
        for (int k = 1; k <= 20; ++k) {
            const double angle = k * 2 * M_PI / 20;
            const QPointF end = middle + 40 * QPointF(std::cos(angle), std::sin(angle));
            path.cubicTo(path.currentPosition() * 1.002, end * 0.998, end);
        }
    }
    return path;
}
