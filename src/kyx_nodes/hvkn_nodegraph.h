#pragma once

#include "kyx_nodes/hvkn_node.h"
#include "nodes/hvn_nodegraph.h"

#include <QImage>
#include <QMutex>

#include <functional>

namespace HVKYXNodes {

class NodeFilteredImage;
class NodeOriginalImage;

/// A filter: a graph of nodes between the original image and the result. setUp() gives it an image,
/// filter() computes the result. Inside another graph it is a node with the inputs "rgbIn" and
/// "alphaIn" and the outputs "rgbOut" and "alphaOut".
///
/// One thread at a time may run it or draw previews of its nodes; a second one is refused.
class KYXNodeGraph : public KYXNode, public HVNodes::NodeGraph
{
public:
    /// Deeper graphs are neither run nor previewed: each node takes its part of the stack.
    static constexpr int MAXIMUM_LEVELS = 1000;

    /// What the user sets for the graph as a whole. It takes effect at the next run.
    struct Settings
    {
        int disable = 0;
        int opacity = 100;
        int blendMode = 0;
    };

    explicit KYXNodeGraph(KYXNodeGraph* parent = nullptr);
    ~KYXNodeGraph() override;

    static const HVNodes::NodeDescriptor m_descriptor;
    static HVNodes::Node* create(int uid);
    const HVNodes::NodeDescriptor* descriptor() const override { return &m_descriptor; }
    void* objectPtr() override { return this; }
    KYXNodeGraph* topLevelGraph() const override;
    /// In a graph that has been set up it is for the same image.
    void setParentGraph(HVNodes::NodeGraph* graph) override;

    /// Binds the graph and those inside it to an image of 32 bits a pixel, or to none, which lets
    /// go of the last result too. Adds the original and the result if they are missing. The mask
    /// has a byte for each pixel of the rectangle, which is the whole image by default; where it is
    /// 0 nothing is filtered.
    int setUp(const QImage& image, const QByteArray& mask = {}, const QRect& rect = {},
              bool notify = false);
    /// Computes the result on as many threads as given, or on all cores. Returns 0 or -1. A run
    /// that the observer cancels while pixels are computed returns 0 with an incomplete result.
    ///
    /// `byPoints` asks for every pixel alone and remembers none: the slow, literal form, which
    /// gives the same bytes.
    int filter(HVUtils::StatusObserver* observer, int threads = 0, bool byPoints = false);
    /// That of the last run; null if it failed.
    QImage resultImage() const { return m_result; }
    /// Whether each pixel stays as clear or opaque as it is in the image.
    bool keepsAlpha() const;
    /// Why the last run of the outermost graph or one inside it failed, in words for the user.
    /// Empty when it didn't, or when no node said so.
    QString failure() const { return topLevelGraph()->m_failure; }
    /// For nodes. The first reason counts.
    void noteFailure(const QString& reason);

    const QImage& sourceImage() const { return m_image; }
    const QRect& filterRect() const { return m_rect; }
    bool hasMask() const { return !m_mask.isEmpty(); }
    /// 255 without a mask and outside of it.
    int maskAt(const QPoint& point) const;
    const Settings& settings() const { return m_settings; }

    /// Calls `work`, which samples these nodes, while SampleRoutes remember what was asked. -1 when
    /// the graph is too deep for it, or busy.
    int sample(const QList<const KYXNode*>& nodes, const std::function<int()>& work,
               bool remembers = true);

    /// The result, as the graph's settings blend it with the original.
    const Base1DGenerator* toBase1DGenerator() const override;
    const Base3DGenerator* toBase3DGenerator() const override;
    int onFilterStart(HVUtils::StatusObserver* observer) override;
    void onFilterStop(HVUtils::StatusObserver* observer) override;
    int onConnect(const HVNodes::Terminal* own, const HVNodes::Terminal* peer) override;
    int onDisconnect(const HVNodes::Terminal* own, const HVNodes::Terminal* peer) override;
    void fillTerminals() const override;

    /// Adds the node types of the plug-ins in a folder, for the outermost graph alone. Returns how
    /// many, or -1.
    int enumerateNodes(const QString& folder) override;

private:
    NodeOriginalImage* source() const;
    NodeFilteredImage* sink() const;
    QList<KYXNodeGraph*> subGraphs() const;
    void bindSinks();
    int compute(NodeFilteredImage* sink, HVUtils::StatusObserver* observer, int threads,
                bool byPoints);
    void addSettings();

    QImage m_image;
    QImage m_result;
    QString m_failure;
    QByteArray m_mask;
    QRect m_rect;
    Settings m_settings;
    QMutex m_sampling;
    quint64 m_sampledRevision = 0; ///< that of the last samples, of the outermost graph
};

} // namespace HVKYXNodes
