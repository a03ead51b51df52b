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

void KYxFilterRenderer::render(const GraphSource* source, HVKYXNodes::KYXNodeGraph* graph)
{
    cancel();
    m_source = source;
    m_graph = graph;
    start();
}

void KYxFilterRenderer::run()
{
    m_result = compute();
    m_graph->setUp({}); // it would keep both pictures
    const qint64 time = m_observer.milliseconds();
    qDebug("Render: finished in %llds. %lldms", time / 1000, time % 1000);
}

QImage KYxFilterRenderer::compute()
{
    if (m_graph->setUp(m_source->pixels()) != 0 || m_graph->filter(&m_observer) != 0 ||
        m_observer.cancelationRequested())
        return {};
    return m_graph->resultImage().convertToFormat(QImage::Format_ARGB32_Premultiplied);
}

QImage KYxFilterRenderer::result()
{
    wait();
    return m_result;
}

void KYxFilterRenderer::cancel()
{
    // Again and again: a render that is just starting forgets an earlier call.
    constexpr int MOMENT = 50;
    while (isRunning()) {
        m_observer.cancel();
        wait(MOMENT);
    }
    wait();
    m_result = QImage();
}
