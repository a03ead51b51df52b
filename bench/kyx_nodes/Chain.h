#pragma once

#include "NodeRig.h"

#include <benchmark/benchmark.h>

/// Nodes one after another on a picture, of 12 megapixels unless it says otherwise.
class Chain
{
public:
    using Settings = QList<std::pair<const char*, double>>;

    explicit Chain(int width = 4000, int height = 3000)
    {
        graph.setUp(NodeRig::varied(width, height));
        last = graph.findFirstNode(HVKYXNodes::NodeOriginalImage::m_descriptor.uuid, false);
    }

    HVNodes::Node* add(const QString& type, const Settings& settings = {})
    {
        HVNodes::Node* node = graph.addNode(type);
        if (!node) qFatal("No node type %s", qPrintable(type));
        for (const auto& [name, value] : settings) {
            HVUtils::Parameter* parameter = node->paramContainer()->getParamByName(name);
            if (HVUtils::ListParameter* list = *parameter)
                list->setValue(int(value));
            else if (HVUtils::NumGroupParameter<float>* real = *parameter)
                real->setValue(float(value), 0);
            else
                node->paramContainer()->setIntParam(name, int(value));
        }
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
        last->connect(graph.findFirstNode(HVKYXNodes::NodeFilteredImage::m_descriptor.uuid, false));
        for (auto _ : state)
            if (graph.filter(nullptr, threads) < 0) state.SkipWithError("failed");
    }

    HVKYXNodes::KYXNodeGraph graph;
    HVNodes::Node* last;
};
