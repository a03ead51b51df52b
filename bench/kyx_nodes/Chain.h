#pragma once

#include "NodeRig.h"
#include "hv_utils/hvu_status.h"

#include <benchmark/benchmark.h>
#include <chrono>

/// Shows the time on the clock, and that of all cores together.
inline void onAllCores(benchmark::internal::Benchmark* benchmark)
{
    benchmark->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();
}
/// For Chain::cancel(), which measures by itself.
inline void untilCancelled(benchmark::internal::Benchmark* benchmark)
{
    benchmark->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(5);
}

/// Wants to cancel a tenth of a second after the start.
class Canceller : public HVUtils::StatusObserver
{
public:
    using Clock = std::chrono::steady_clock;

    bool cancelationRequested() override { return Clock::now() >= cancelled; }

    const Clock::time_point cancelled = Clock::now() + std::chrono::milliseconds(100);
};

/// Nodes one after another on a picture, of 12 megapixels unless it says otherwise.
class Chain
{
public:
    using Settings = NodeRig::Settings;

    explicit Chain(int width = 4000, int height = 3000)
    {
        graph.setUp(NodeRig::varied(width, height));
        last = graph.findFirstNode(HVKYXNodes::NodeOriginalImage::m_descriptor.uuid, false);
    }

    HVNodes::Node* add(const QString& type, const Settings& settings = {})
    {
        HVNodes::Node* node = graph.addNode(type);
        if (!node) qFatal("No node type %s", qPrintable(type));
        for (const auto& [name, value] : settings) NodeRig::set(node, name, value);
        return node;
    }
    /// The node's first fitting input takes what the last one gives.
    Chain& then(const QString& type, const Settings& settings = {})
    {
        HVNodes::Node* node = add(type, settings);
        last->connect(node);
        last = node;
        return *this;
    }
    /// On as many threads as given, 0 for all cores.
    void run(benchmark::State& state, int threads = 0)
    {
        connectResult();
        for (auto _ : state)
            if (graph.filter(nullptr, threads) < 0) state.SkipWithError("failed");
    }
    /// Measures how long it takes to answer when the user cancels.
    void cancel(benchmark::State& state)
    {
        connectResult();
        for (auto _ : state) {
            Canceller observer;
            graph.filter(&observer);
            const std::chrono::duration<double> late = Canceller::Clock::now() - observer.cancelled;
            state.SetIterationTime(std::max(0.0, late.count()));
        }
    }
    void connectResult()
    {
        last->connect(graph.findFirstNode(HVKYXNodes::NodeFilteredImage::m_descriptor.uuid, false));
    }

    HVKYXNodes::KYXNodeGraph graph;
    HVNodes::Node* last;
};
