#include "tools/PaintTarget.h"

#include "tools/PaintChain.h"

QImage PaintTarget::input()
{
    PaintTarget* previous = m_paintChain ? m_paintChain->previousTarget(this) : nullptr;
    return previous ? previous->input() : QImage();
}

QRect PaintTarget::inputRect() const
{
    const PaintTarget* previous = m_paintChain ? m_paintChain->previousTarget(this) : nullptr;
    return previous ? previous->inputRect() : QRect();
}

void PaintTarget::chain(const QImage& image, const QRect& rect)
{
    m_queuedRects.append(rect);
    m_queuedImages.append(image);
}

QImage PaintTarget::output(const QRect&)
{
    if (m_queuedRects.isEmpty()) return QImage();
    m_queuedRects.removeFirst();
    return m_queuedImages.takeFirst();
}

QList<QRect> PaintTarget::affectedArea()
{
    return m_queuedRects;
}
