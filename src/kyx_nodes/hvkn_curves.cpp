/*
 * Turns gamma settings into power curves and draws a node's curve as its preview. Gamma::path()
 * samples valueAt(), which measures from the top, so the curve needs no flipping when getPreview()
 * scales it to pixels.
 */
#include "kyx_nodes/hvkn_curves.h"

#include "kyx_nodes/hvkn_algorithms.h"

#include <QPainter>

namespace HVKYXNodes {

double gammaExpFrom(int gamma)
{
    gamma = std::clamp(gamma, -100, 100);
    if (gamma < 0) return 100.0 / (100 - std::abs(gamma + 10));
    return gamma > 0 ? 10.0 / (gamma + 10) : 1.0;
}

// Sorting the bounds meets the need of std::clamp() for the lower one first; swapped outputs
// therefore don't turn the curve round.
Gamma::Gamma(double exponent, double input1, double input2, double output1, double output2)
    : m_exponent(exponent)
    , m_inputLow(std::min(input1, input2))
    , m_inputHigh(std::max(input1, input2))
    , m_outputLow(std::min(output1, output2))
    , m_outputHigh(std::max(output1, output2))
{
}

// Exponent 2 over full ranges gives height 0.25 at 0.5 and so returns 0.75.
double Gamma::valueAt(double position) const
{
    const double part = transformToNewBounds(position, m_inputLow, m_inputHigh, 0.0, 1.0);
    const double height = m_outputLow + std::pow(part, m_exponent) * (m_outputHigh - m_outputLow);
    return 1 - std::clamp(height, m_outputLow, m_outputHigh);
}

QPainterPath Gamma::path() const
{
    QPainterPath path({0, valueAt(0)});
    for (double x = 0; x <= 1; x += 0.001) path.lineTo(x, valueAt(x));
    return path;
}

int KYXCurveNode::getPreview(QImage* preview) const
{
    if (!preview) return 0;
    preview->fill(0);
    const int size = std::min(preview->width(), preview->height());
    QRect square(0, 0, size + 1, size + 1);
    square.moveCenter(preview->rect().center());

    // A separate transparent image cuts the wide pen off at the edge of the square.
    QImage drawing(square.size(), QImage::Format_ARGB32);
    drawing.fill(0);
    QPainter painter(&drawing);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(Qt::green, 3));
    painter.drawPath(QTransform::fromScale(size, size).map(pathCurve()));
    painter.end();

    // begin() resets the painter, so the frame gets the default pen instead of the green one.
    painter.begin(preview);
    painter.drawImage(square.topLeft(), drawing);
    painter.drawRect(square.adjusted(0, 0, -1, -1)); // the pen adds a pixel
    return 0;
}

} // namespace HVKYXNodes
