#include "graphfilters/KYxFilterRenderer.h"

#include "kyx_nodes/hvkn_nodegraph.h"

#include <QDebug>

KYxFilterRenderer::KYxFilterRenderer()
{
    connect(&m_observer, &FilterStatusObserver::percentCompleted, this,
            &KYxFilterRenderer::progress);
}

KYxFilterRenderer::~KYxFilterRenderer()
{
    cancel();
}

void KYxFilterRenderer::render(const QImage& source, HVKYXNodes::KYXNodeGraph* graph)
{
    cancel();
    m_succeeded = false;
    m_source = source;
    m_graph = graph;
    start();
}

void KYxFilterRenderer::run()
{
    m_succeeded = compute();
    m_source = QImage();
    m_graph->setUp({}); // it would keep both pictures
    const qint64 time = m_observer.milliseconds();
    qDebug("Render: finished in %llds. %lldms", time / 1000, time % 1000);
}

bool KYxFilterRenderer::compute()
{
    if (m_graph->setUp(m_source.convertToFormat(QImage::Format_ARGB32)) != 0) return false;
    if (m_graph->filter(&m_observer) != 0 || m_observer.cancelationRequested()) return false;
    m_result = m_graph->resultImage().convertToFormat(QImage::Format_ARGB32_Premultiplied);
    return !m_result.isNull();
}

bool KYxFilterRenderer::completedSucceeded()
{
    wait();
    return m_succeeded;
}

QImage KYxFilterRenderer::takeResult()
{
    wait();
    return std::exchange(m_result, QImage());
}

void KYxFilterRenderer::cancel()
{
    if (!isRunning()) return;
    // Again and again: a render that is just starting forgets an earlier call.
    constexpr int MOMENT = 50;
    do m_observer.cancel();
    while (!wait(MOMENT));
    m_succeeded = false;
    m_result = QImage();
}
