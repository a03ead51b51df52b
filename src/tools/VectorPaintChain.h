#pragma once

#include "tools/PaintChain.h"

class VectorPaintTarget;

/// A paint chain whose vector targets also hand down vector overlays, skipping the targets in
/// between that carry none.
class VectorPaintChain : public PaintChain
{
    Q_OBJECT

public:
    explicit VectorPaintChain(QObject* parent = nullptr);

    /// Submits a vector overlay; `rect` is what has to be repainted.
    void commitVector(const QByteArray& data, const QRect& rect);
    QByteArray topVectorTarget() const;
    void updateFromTarget(PaintTarget* target) override;

public slots:
    void addVectorTarget(VectorPaintTarget* target);
    void removeVectorTarget(VectorPaintTarget* target);

private:
    QList<VectorPaintTarget*> m_vectorTargets;
};
