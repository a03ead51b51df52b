#pragma once

#include "tools/Tool.h"

class PaintChain;

/// A tool that paints into the document. It brackets each edit with beginPainting() and
/// finishPainting(): in between the painted layer stays the same whatever the user selects, and the
/// canvas follows the tool's previews instead of the undo history.
class CanvasTool : public Tool
{
    Q_OBJECT

public:
    explicit CanvasTool(QObject* parent);

    /// The main paint chain while the tool is active, null otherwise.
    virtual void setCanvas(PaintChain* canvas) = 0;
    void beginPainting();
    void finishPainting();
    bool isPainting() const { return m_painting; }

signals:
    void paintBegin();
    void paintFinished();

private:
    bool m_painting = false;
};
