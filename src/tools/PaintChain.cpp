#include "tools/PaintChain.h"

#include "tools/PaintTarget.h"

PaintChain::PaintChain(QObject* parent)
    : QObject(parent)
{
}

void PaintChain::commit(const QImage& image, const QRect& rect)
{
    if (!m_targets.isEmpty()) m_targets.last()->chain(image, rect);
}

QImage PaintChain::topTarget() const
{
    return m_targets.isEmpty() ? QImage() : m_targets.last()->input();
}

QImage PaintChain::pixels(const QRect& rect) const
{
    for (PaintTarget* target : m_targets)
        if (const QImage pixels = target->pixels(rect); !pixels.isNull()) return pixels;
    return topTarget().copy(rect);
}

QRect PaintChain::documentRect() const
{
    return m_targets.isEmpty() ? QRect() : m_targets.last()->inputRect();
}

QImage PaintChain::stencil() const
{
    for (PaintTarget* target : m_targets)
        if (const QImage stencil = target->stencil(); !stencil.isNull()) return stencil;
    return {};
}

bool PaintChain::contains(const PaintTarget* target) const
{
    return std::find(m_targets.begin(), m_targets.end(), target) != m_targets.end();
}

PaintTarget* PaintChain::previousTarget(const PaintTarget* target) const
{
    const auto found = std::find(m_targets.begin(), m_targets.end(), target);
    return found == m_targets.end() || found == m_targets.begin() ? nullptr : *(found - 1);
}

void PaintChain::addTarget(PaintTarget* target)
{
    target->m_paintChain = this;
    m_targets.append(target);
}

void PaintChain::removeTarget(PaintTarget* target)
{
    target->m_paintChain = nullptr;
    m_targets.removeOne(target);
}

void PaintChain::chainChanges(PaintTarget* from, PaintTarget* to)
{
    for (const QRect& rect : from->affectedArea()) to->chain(from->output(rect), rect);
}

void PaintChain::updateFromTarget(PaintTarget* target)
{
    for (qsizetype i = m_targets.indexOf(target); i > 0; --i)
        chainChanges(m_targets[i], m_targets[i - 1]);
}

void PaintChain::updateChain()
{
    if (m_targets.isEmpty()) return;
    updateFromTarget(m_targets.last());
    notify();
}

void PaintChain::notify()
{
    if (!m_targets.isEmpty()) emit imageChanged(m_targets.first()->input());
}
