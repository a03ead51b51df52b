#include "tools/VectorPaintChain.h"

#include "tools/VectorPaintTarget.h"

VectorPaintChain::VectorPaintChain(QObject* parent)
    : PaintChain(parent)
{
}

void VectorPaintChain::commitVector(const QByteArray& data, const QRect& rect)
{
    if (!m_vectorTargets.isEmpty()) m_vectorTargets.last()->vectorChain(data, rect);
}

QByteArray VectorPaintChain::topVectorTarget() const
{
    return m_vectorTargets.isEmpty() ? QByteArray() : m_vectorTargets.last()->vectorInput();
}

void VectorPaintChain::addVectorTarget(VectorPaintTarget* target)
{
    addTarget(target);
    m_vectorTargets.append(target);
}

void VectorPaintChain::removeVectorTarget(VectorPaintTarget* target)
{
    removeTarget(target);
    m_vectorTargets.removeOne(target);
}

void VectorPaintChain::updateFromTarget(PaintTarget* target)
{
    QByteArray carried;
    QList<QRect> carriedRects;
    const auto handOver = [&](VectorPaintTarget* to) {
        for (const QRect& rect : std::as_const(carriedRects)) to->vectorChain(carried, rect);
    };
    const qsizetype start = m_targets.indexOf(target);
    for (qsizetype i = start; i > 0; --i) {
        chainChanges(m_targets[i], m_targets[i - 1]);
        const auto vector =
            std::find_if(m_vectorTargets.begin(), m_vectorTargets.end(),
                         [&](PaintTarget* candidate) { return candidate == m_targets[i]; });
        if (vector == m_vectorTargets.end()) continue;
        handOver(*vector);
        carriedRects = (*vector)->vectorAffectedArea();
        carried = (*vector)->vectorOutput();
    }
    if (start > 0 && !m_vectorTargets.isEmpty()) handOver(m_vectorTargets.first());
}
