#pragma once

#include "documents/LayerContent.h"

#include <QImage>

#include <memory>

class QUndoCommand;

/// The pixels that one undo step keeps, because the document lacks them while the step is done or
/// undone. Once all steps of all histories together keep more than a quarter of the memory, the
/// pixels of the oldest lie in a temporary file until somebody asks for them.
///
/// Every command that keeps pictures keeps them in this class, or a layer with all that it holds in
/// StepContent, never in a QImage of its own: `m_pixels.keep(old)` when it runs, `m_pixels.take()`
/// when it needs them again. Whoever pushes DrawLayerCommand has nothing to do.
class StepPixels
{
public:
    StepPixels();
    explicit StepPixels(const QImage& image);
    ~StepPixels();
    StepPixels(StepPixels&& other) noexcept;
    StepPixels& operator=(StepPixels&& other) noexcept;

    bool isNull() const { return !m_entry; }
    void keep(const QImage& image);
    /// The picture, which the step keeps as well.
    QImage image() const;
    /// The picture, which the step then has no longer.
    QImage take();

    /// All pictures that were kept since the last call belong to that step of a stack.
    static void assignTo(const QUndoCommand* step);
    /// Brings the step's pictures back into memory, before it needs them: while a step runs,
    /// nothing can be shown to a user who waits for the disk.
    static void fetch(const QUndoCommand* step);

    /// How many bytes may stay in memory; for tests.
    static void setMemoryLimit(qint64 bytes);
    /// What has not gone to the file; for tests.
    static QList<QImage> inMemory();

private:
    class Store;
    struct Entry;
    struct Picture;
    static Store& store();

    std::unique_ptr<Entry> m_entry;
};

/// A layer's content, kept by an undo step.
class StepContent
{
public:
    StepContent() = default;
    explicit StepContent(const LayerContent& content) { keep(content); }

    bool isEmpty() const { return m_pixels.isNull() && m_rest.isEmpty(); }
    void keep(const LayerContent& content);
    LayerContent content() const;
    LayerContent take();

private:
    StepPixels m_pixels;
    /// The place of the pixels, and the text.
    LayerContent m_rest;
};
