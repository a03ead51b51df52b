#pragma once

#include "kyx_nodes/hvkn_input.h"
#include "nodes/hvn_nodeparams.h"

namespace HVKYXNodes {

/// The descriptor of a node type. It is a static member of the type's class and registers itself
/// when the program starts, which is all that graphs need to know the type.
class NodeType : public HVNodes::NodeDescriptor
{
public:
    /// `place` is the type's position among all, from 1.
    NodeType(int place, const char* typeId, const char* uuid, const char* displayName,
             HVNodes::Node* (*create)(int));
    NodeType(const NodeType&) = delete;
    NodeType& operator=(const NodeType&) = delete;

    int place() const { return m_place; }
    /// All types, by place.
    static QList<const HVNodes::NodeDescriptor*> all();

private:
    int m_place;
};

/// The factory of a node class.
template <class T>
HVNodes::Node* make(int uid)
{
    return new T(uid);
}

/// The range of a number and what it is at first. A parameter may hold several numbers, in an array
/// of the node.
template <class T>
struct Range
{
    T minimum;
    T maximum;
    T initial;
    int count = 1;
    bool hasSlider = true;
};

/// A link to an article of the encyclopaedia, for the help of a node.
HVUtils::HelpLink articleLink(const char* caption, const char* article);

/// What every node type builds on. It keeps the descriptor, the parameters and the help; the
/// type adds its inputs as members, its outputs and parameters in its constructor, and the samples.
/// README.md shows a whole one.
class FilterNode : public KYXNode
{
public:
    FilterNode(const NodeType& type, int uid);
    ~FilterNode() override;

    HVUtils::IParameterContainer* paramContainer() override { return &m_params; }
    const HVUtils::IParameterContainer* paramContainer() const override { return &m_params; }
    const HVNodes::NodeDescriptor* descriptor() const override { return &m_type; }
    void* objectPtr() override { return this; }

protected:
    static constexpr int ENABLED = HVUtils::ParamEnabled;
    static constexpr int IMPORTANT = HVUtils::ParamEnabled | HVUtils::ParamImportant;

    /// An output of the node's own samples that feeds any number of others.
    KYXTerminal* addOutput(const char* name, unsigned int kind)
    {
        return addTerminal(name, 0, kind | Many);
    }

    // All parameters go into one list, in the order of these calls. The texts are translated here.
    // Numbers live in members of the node, which samples read; without one the parameter keeps its
    // value itself.
    void addGroupBox(const char* name = "basicsBox", const char* text = "Basics");
    HVUtils::NumGroupParameter<int>* addInt(const char* name, const char* text, int* value,
                                            const Range<int>& range, int flags = IMPORTANT);
    HVUtils::NumGroupParameter<float>* addFloat(const char* name, const char* text, float* value,
                                                const Range<float>& range, int flags = IMPORTANT);
    HVUtils::NumGroupParameter<int>* addCheckBox(const char* name, const char* text, int* value,
                                                 bool initial, int flags = IMPORTANT);
    HVUtils::ListParameter* addList(const char* name, const char* text, int* value,
                                    const QList<HVUtils::ListItem>& items, int initial = 0,
                                    int flags = IMPORTANT);
    HVUtils::ColorParameter* addColor(const char* name, const char* text,
                                      const HVUtils::Color& initial, int flags = IMPORTANT);
    /// For all other kinds. Its container is paramContainer().
    void addParameter(HVUtils::Parameter* parameter);
    void setHelp(const char* text, const QList<HVUtils::HelpLink>& links = {});

    static void enableEditor(HVUtils::Parameter* parameter, bool enable);

    /// Tells subscribers that a parameter changed, which renews previews.
    void announceChange();

private:
    template <class T>
    HVUtils::NumGroupParameter<T>* addNumber(const char* name, const char* text, T* values,
                                             const Range<T>& range, int flags);
    static void onParameterChange(HVUtils::IParameterContainer*, HVUtils::Parameter* parameter,
                                  void* node);

    const NodeType& m_type;
    HVNodes::NodeParameterContainer m_params;
};

/// An output with greys of its own: something of the colour at an input, such as a channel. Without
/// a colour it gives a fixed value.
template <int (*CHANNEL)(unsigned int)>
class ChannelOutput final : public Terminal1D
{
public:
    ChannelOutput(KYXNode* node, const char* name, const Input3D& input, int unconnected = 0)
        : Terminal1D(node, name, 0, Grey | Many, {})
        , m_input(input)
        , m_unconnected(static_cast<unsigned char>(unconnected))
    {
    }

    unsigned char getSample(const QPoint& point) const override
    {
        return m_input ? channelOf(m_input.at(point)) : m_unconnected;
    }
    void getRow(const QPoint& start, int count, unsigned char* row) const override
    {
        if (m_input)
            mapRow(start, count, row, channelOf, m_input);
        else
            std::fill_n(row, count, m_unconnected);
    }

private:
    static unsigned char channelOf(unsigned int colour)
    {
        return static_cast<unsigned char>(CHANNEL(colour));
    }

    const Input3D& m_input;
    unsigned char m_unconnected;
};

/// A node that gives 1D samples.
class Base1DGeneratorNode : public FilterNode, public Base1DGenerator
{
public:
    using FilterNode::FilterNode;
    const Base1DGenerator* toBase1DGenerator() const override { return this; }
};

/// A node that gives 3D samples.
class Base3DGeneratorNode : public FilterNode, public Base3DGenerator
{
public:
    using FilterNode::FilterNode;
    const Base3DGenerator* toBase3DGenerator() const override { return this; }
};

/// A node that gives both at any time.
class Base1D3DGeneratorNode : public FilterNode, public Base1DGenerator, public Base3DGenerator
{
public:
    using FilterNode::FilterNode;
    const Base1DGenerator* toBase1DGenerator() const override { return this; }
    const Base3DGenerator* toBase3DGenerator() const override { return this; }
};

/// A node with at most one input and one output that give 1D or 3D samples, whichever its
/// connections ask for, and both while it has none. Of m_in1D and m_in3D one at most is connected.
/// Types may add further terminals, of one kind each.
class BaseGeneratorNode : public FilterNode, public Base1DGenerator, public Base3DGenerator
{
public:
    /// A null name leaves the terminal out.
    BaseGeneratorNode(const NodeType& type, int uid, const char* inputName,
                      const char* outputName = "out");

    const Base1DGenerator* toBase1DGenerator() const override;
    const Base3DGenerator* toBase3DGenerator() const override;
    int onConnect(const HVNodes::Terminal* own, const HVNodes::Terminal* peer) override;
    int onDisconnect(const HVNodes::Terminal* own, const HVNodes::Terminal* peer) override;
    int storeStateSpecific(QDomDocument& document, QDomElement& element, bool embed) const override;
    int loadStateSpecific(const QDomElement& element) override;

protected:
    /// The kinds that the node could give now.
    unsigned int offeredKinds() const;

private:
    void settleKinds(unsigned int accepted, unsigned int offered);

    KYXTerminal* m_input;
    KYXTerminal* m_output;

protected:
    Input1D m_in1D;
    Input3D m_in3D;
};

} // namespace HVKYXNodes
