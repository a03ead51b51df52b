#pragma once

#include "graphfilters/FilterStatusObserver.h"

#include <QImage>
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

    /// The graph has to stay as it is until the render ends.
    void render(const QImage& source, HVKYXNodes::KYXNodeGraph* graph);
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
    QImage m_source;
    QImage m_result;
    FilterStatusObserver m_observer;
};
