#pragma once

#include "graphfilters/FilterStatusObserver.h"
#include "graphfilters/GraphSource.h"

#include <QThread>

namespace HVKYXNodes {
class KYXNodeGraph;
}

/// Runs a graph on a whole picture while the window goes on working. One render at a time: a new
/// one ends the one before.
class KYxFilterRenderer : public QThread
{
    Q_OBJECT

public:
    KYxFilterRenderer();
    ~KYxFilterRenderer() override;

    /// Both have to stay as they are until the render ends.
    void render(const GraphSource* source, HVKYXNodes::KYXNodeGraph* graph);
    /// In Format_ARGB32_Premultiplied; null after a failure and after a cancel. Waits for the
    /// render.
    QImage result();

public slots:
    /// Waits until the render has stopped, and forgets its result.
    void cancel();

signals:
    void progress(int percent);

protected:
    void run() override;

private:
    QImage compute();

    HVKYXNodes::KYXNodeGraph* m_graph = nullptr;
    const GraphSource* m_source = nullptr;
    QImage m_result;
    FilterStatusObserver m_observer;
};
