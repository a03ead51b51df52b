#pragma once

#include "kyx_nodes/hvkn_generators.h"
#include "nodes/hvn_node.h"

namespace HVUtils {
class StatusObserver;
}

namespace HVKYXNodes {

class KYXNode;
class KYXNodeGraph;
class NodeInput;

/// The bits of terminals: what they take or offer.
enum Kind : unsigned int {
    Many = HVNodes::Terminal::MANY, ///< holds any number of connections
    Grey = 2,                       ///< 1D samples
    Colour = 4,                     ///< 3D samples
    Either = Grey | Colour
};

/// An input or output of a filter node. The samples of a plain output are those of its node.
class KYXTerminal : public HVNodes::Terminal
{
public:
    KYXTerminal(KYXNode* host, const QString& name, unsigned int accepted, unsigned int offered,
                const HVUtils::HelpItem& help);

    KYXTerminal* connectedTo(int index) const override;
    virtual const Base1DGenerator* toBase1DGenerator() const { return nullptr; }
    virtual const Base3DGenerator* toBase3DGenerator() const { return nullptr; }
};

/// An output with samples of its own: one of several channels that a node gives.
class Terminal1D : public KYXTerminal, public Base1DGenerator
{
public:
    using KYXTerminal::KYXTerminal;

    const Base1DGenerator* toBase1DGenerator() const override { return this; }
};

/// A node that computes pixels. A run calls onFilterStart() on every node, inputs first, then has
/// many threads pull samples from the last node, which pulls them from those before it, and calls
/// onFilterStop(). Connections and parameters change in the thread that owns the graph; a run reads
/// parameters as they are at that moment.
class KYXNode : public virtual HVNodes::Node
{
public:
    KYXNode(int uid, const QString& name, KYXNodeGraph* parent);

    /// What the node offers; null for what it doesn't.
    virtual const Base1DGenerator* toBase1DGenerator() const { return nullptr; }
    virtual const Base3DGenerator* toBase3DGenerator() const { return nullptr; }

    /// Prepares a run. A negative result ends it.
    virtual int onFilterStart(HVUtils::StatusObserver*) { return 0; }
    virtual void onFilterStop(HVUtils::StatusObserver*) {}
    /// The image of the graph, a parameter or a connection has changed: pixels that were computed
    /// before go. No thread samples meanwhile.
    virtual void forgetPixels() const {}

    /// Draws what the node gives for the image of its graph, as large as fits into the preview.
    int getPreview(QImage* preview) const override;
    virtual const Base3DGenerator* rgbGenerator() const { return toBase3DGenerator(); }
    virtual const Base1DGenerator* grayscaleGenerator() const { return toBase1DGenerator(); }
    /// That of the image unless the node has one.
    virtual const Base1DGenerator* alphaGenerator() const;

    /// The graph that holds the node; null when there is none or it is no filter graph.
    KYXNodeGraph* filterGraph() const { return m_filterGraph; }
    void setParentGraph(HVNodes::NodeGraph* graph) override;
    /// The size of the image that the graph filters; 0 × 0 without one.
    QSize imageSize() const;

    using Node::addTerminal;
    KYXTerminal* addTerminal(const QString& name, unsigned int accepted, unsigned int offered,
                             const HVUtils::HelpItem& help = {});

    /// They tell the node's inputs, then call connectionsChanged().
    int onConnect(const HVNodes::Terminal* own, const HVNodes::Terminal* peer) override;
    int onDisconnect(const HVNodes::Terminal* own, const HVNodes::Terminal* peer) override;

    const QList<NodeInput*>& inputs() const { return m_inputs; }
    /// Whether a sample costs no more than reading it from a memory.
    virtual bool isQuick() const { return false; }

protected:
    /// Hook after something was connected or disconnected, for editors that depend on it. A
    /// connection that ends is still listed at its terminal.
    virtual void connectionsChanged() {}

    /// Grows with every change of parameters or structure, in any graph.
    static quint64 revision();
    static void noteParameterChange();

private:
    friend class NodeInput;

    KYXNodeGraph* m_filterGraph;
    QList<NodeInput*> m_inputs;
};

/// The generator behind the terminal at the other end of a connection, in `out` too; null if there
/// is none.
const Base3DGenerator* getGeneratorInterface(const Base3DGenerator** out,
                                             const HVNodes::Terminal* peer);
const Base1DGenerator* getGeneratorInterface(const Base1DGenerator** out,
                                             const HVNodes::Terminal* peer);
/// Finds the generator of either kind, colour first, and tells whether there is one. The other
/// pointer becomes null.
bool getGeneratorInterfaces(const HVNodes::Terminal* peer, const Base1DGenerator** out1D,
                            const Base3DGenerator** out3D);

} // namespace HVKYXNodes
