#pragma once

#include <QImage>
#include <QObject>
#include <QRect>

class PaintTarget;

/// An ordered way for painted pixels: the first target is the root on the canvas side, the last the
/// top on the tool side. Tools commit at the top; updateChain() hands every changed rectangle down
/// to the root. Targets are not owned.
class PaintChain : public QObject
{
    Q_OBJECT

public:
    explicit PaintChain(QObject* parent = nullptr);

    /// Submits painted pixels for a document rectangle.
    void commit(const QImage& image, const QRect& rect);
    /// What a tool paints on: the input of the top target.
    QImage topTarget() const;
    /// A part of it, with what the layer holds outside the document: who commits there has to paint
    /// on that, or it is lost.
    QImage pixels(const QRect& rect) const;
    QRect documentRect() const;
    /// Opaque where a commit reaches the root, such as in a selection; null when it does
    /// everywhere.
    QImage stencil() const;
    bool contains(const PaintTarget* target) const;
    /// The next target towards the root, null for the root or a stranger.
    PaintTarget* previousTarget(const PaintTarget* target) const;
    bool isEmpty() const { return m_targets.isEmpty(); }

    /// Hands down the changes of `target` and of everything below it; tells no listener.
    virtual void updateFromTarget(PaintTarget* target);

public slots:
    void addTarget(PaintTarget* target);
    void removeTarget(PaintTarget* target);
    virtual void updateChain();
    void notify();

signals:
    void imageChanged(QImage image);

protected:
    static void chainChanges(PaintTarget* from, PaintTarget* to);

    QList<PaintTarget*> m_targets;
};
