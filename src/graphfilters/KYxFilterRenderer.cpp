#include "graphfilters/KYxFilterRenderer.h"

#include "hv_utils/hvu_file.h"
#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_parallel.h"
#include "kyx_nodes/hvkn_nodegraph.h"

#include <QDebug>

#include <new>

KYxFilterRenderer::KYxFilterRenderer()
{
    setStackSize(HVUtils::DEEP_STACK);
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
    try {
        m_result = compute();
    } catch (const std::bad_alloc&) {
        // There is no result.
    }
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
    // There may not even have been any for the thread.
    if (m_result.isNull() && HVUtils::lacksMemory()) m_graph->noteFailure(HVUtils::outOfMemory());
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
