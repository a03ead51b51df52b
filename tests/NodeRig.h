#pragma once

#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"
#include "kyx_nodes/hvkn_nodegraph.h"
#include "kyx_nodes/hvkn_transnodes.h"

/// One node of a type, found by its type id, in a graph of its own with an image. Tests feed its
/// inputs, set its parameters and ask for what an output gives in a real run:
///
///     NodeRig node("operator.rgba");
///     node.feed("rgb", 0xF01010).set("Red", 50);
///     QCOMPARE(node.sample("out rgb"), 0xFF1010u);
class NodeRig
{
public:
    /// Parameters and their values.
    using Settings = QList<std::pair<const char*, double>>;

    /// A flat grey of 16 × 16 pixels unless a test needs more.
    explicit NodeRig(const QString& type, const QImage& image = flat(16, 16, 0x808080))
    {
        graph.setUp(image);
        node = dynamic_cast<HVKYXNodes::KYXNode*>(graph.addNode(type));
        if (!node) qFatal("No node type %s", qPrintable(type));
    }

    static QImage flat(int width, int height, unsigned int rgb)
    {
        QImage image(width, height, QImage::Format_ARGB32);
        image.fill(rgb | 0xFF000000);
        return image;
    }
    /// Every pixel differs from its neighbours, also in alpha.
    static QImage varied(int width, int height)
    {
        QImage image(width, height, QImage::Format_ARGB32);
        for (int y = 0; y < height; ++y) {
            auto* row = reinterpret_cast<QRgb*>(image.scanLine(y));
            for (int x = 0; x < width; ++x)
                row[x] = qRgba(x * 255 / width, y * 255 / height, (x * 37 + y * 101) & 0xFF,
                               255 - ((x * 11 + y * 7) & 0x7F));
        }
        return image;
    }

    /// Feeds an input with the same value everywhere: 0xRRGGBB, or 0 to 255 for a grey one.
    NodeRig& feed(const char* input, unsigned int value)
    {
        HVNodes::Node* source = graph.addNode(QString("generator.const"));
        source->paramContainer()->setIntParam("value1d", int(value & 0xFF));
        source->paramContainer()->setColorParam("value3d", HVKYXNodes::linearColor(value));
        connect(source, "out", node, input);
        return *this;
    }
    /// Feeds an input with the image, or with its alpha; inputs that take both with its green
    /// channel if `asGrey`.
    NodeRig& feedImage(const char* input, bool asGrey = false)
    {
        const unsigned int kinds = terminal(input)->inputKinds();
        if (isColourKind(kinds, asGrey)) {
            connect(source(), "rgb", node, input);
        } else if (kinds & HVKYXNodes::Colour) {
            // Such inputs prefer colours, which the node of the alpha has as well.
            HVNodes::Node* split = graph.addNode(QString("operator.split"));
            connect(source(), "rgb", split, "rgb");
            connect(split, "g", node, input);
        } else {
            connect(source(), "alpha", node, input);
        }
        return *this;
    }
    /// Sets a number, a check box or the id of a list.
    NodeRig& set(const char* name, double value)
    {
        set(node, name, value);
        return *this;
    }
    NodeRig& set(const Settings& settings)
    {
        for (const auto& [name, value] : settings) set(node, name, value);
        return *this;
    }
    static void set(HVNodes::Node* node, const char* name, double value)
    {
        HVUtils::Parameter* parameter = parameterOf(node, name);
        if (HVUtils::NumGroupParameter<float>* real = *parameter)
            real->setValue(float(value), 0);
        else if (HVUtils::ListParameter* list = *parameter)
            list->setValue(int(value));
        else
            node->paramContainer()->setIntParam(name, int(value));
    }
    NodeRig& setColor(const char* name, unsigned int rgb)
    {
        node->paramContainer()->setColorParam(name, HVKYXNodes::linearColor(rgb));
        return *this;
    }
    bool isEnabled(const char* name)
    {
        return parameterOf(node, name)->displayFlags() & HVUtils::ParamEnabled;
    }

    /// Runs the graph with an output of the node as its result: its colours, or its grey as alpha,
    /// also where it gives both if `asGrey`. A null image stands for a run that failed.
    QImage run(const char* output, bool byPoints = false, bool asGrey = false)
    {
        const bool isColour = isColourKind(terminal(output)->outputKinds(), asGrey);
        HVNodes::Node* sink =
            graph.findFirstNode(HVKYXNodes::NodeFilteredImage::m_descriptor.uuid, false);
        connect(node, output, sink, isColour ? "rgb" : "alpha");
        const int result = graph.filter(observer, byPoints ? 1 : 0, byPoints);
        return result < 0 ? QImage() : graph.resultImage();
    }
    /// What the output gives at a pixel: 0xRRGGBB, or 0 to 255.
    unsigned int sample(const char* output, const QPoint& point = {0, 0}, bool asGrey = false)
    {
        const QImage image = run(output, false, asGrey);
        if (!image.valid(point)) qFatal("The run failed or the point lies outside");
        const bool isColour = isColourKind(terminal(output)->outputKinds(), asGrey);
        return isColour ? image.pixel(point) & 0xFFFFFF : qAlpha(image.pixel(point));
    }

    HVNodes::Terminal* terminal(const char* name)
    {
        HVNodes::Terminal* terminal = node->getTerminal(name);
        if (!terminal) qFatal("No terminal %s", name);
        return terminal;
    }
    HVNodes::Node* source()
    {
        return graph.findFirstNode(HVKYXNodes::NodeOriginalImage::m_descriptor.uuid, false);
    }
    static void connect(HVNodes::Node* from, const char* output, HVNodes::Node* to,
                        const char* input)
    {
        const HVNodes::Terminal* terminal = to->getTerminal(input);
        if (terminal && terminal->connectedToHost(0) == from &&
            terminal->connectedTo(0)->name() == output)
            return;
        if (from->connect(output, to, input) < 0) qFatal("Cannot connect %s", input);
    }

    HVKYXNodes::KYXNodeGraph graph;
    HVKYXNodes::KYXNode* node = nullptr;
    HVUtils::StatusObserver* observer = nullptr; ///< of all runs

private:
    static bool isColourKind(unsigned int kinds, bool asGrey)
    {
        return kinds & HVKYXNodes::Colour && !(asGrey && kinds & HVKYXNodes::Grey);
    }
    static HVUtils::Parameter* parameterOf(HVNodes::Node* node, const char* name)
    {
        HVUtils::Parameter* parameter = node->paramContainer()->getParamByName(name);
        if (!parameter) qFatal("No parameter %s", name);
        return parameter;
    }
};
