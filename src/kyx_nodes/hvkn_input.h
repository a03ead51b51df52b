#pragma once

#include "hv_utils/hvu_params.h"
#include "kyx_nodes/hvkn_node.h"

#include <algorithm>
#include <array>
#include <tuple>

namespace HVKYXNodes {

/// What a node reads from: a member of the node, which tells it when its terminal is connected.
class NodeInput
{
public:
    virtual ~NodeInput();
    NodeInput(const NodeInput&) = delete;
    NodeInput& operator=(const NodeInput&) = delete;

    KYXNode* node() const { return m_node; }
    const KYXTerminal* terminal() const { return m_terminal; }
    /// The node that answers; null while nothing does.
    virtual const KYXNode* feeder() const = 0;
    virtual void connectTo(const HVNodes::Terminal* peer) = 0;
    virtual void disconnect() = 0;

    /// Disables the parameter's editor while the input is connected.
    void setEditor(HVUtils::Parameter* parameter) { m_editor = parameter; }
    void enableEditor(bool enable) const;
    /// Reads the stand-in again if this parameter holds it, or any if it is null.
    virtual void renewStandIn(const HVUtils::Parameter* parameter) = 0;

    /// To be called by nodes that read pixels around the one they are asked for, or the same pixel
    /// several times: a run then computes each pixel of this input only once.
    void keepSamples() { m_keepsSamples = true; }
    bool keepsSamples() const { return m_keepsSamples; }

protected:
    NodeInput(KYXNode* node, KYXTerminal* terminal);

private:
    KYXNode* m_node;
    const KYXTerminal* m_terminal;
    HVUtils::Parameter* m_editor = nullptr;
    bool m_keepsSamples = false;
};

/// The value of a parameter as a sample of either kind: colours in 8 bits, numbers as they are.
void standInOf(const HVUtils::Parameter* parameter, unsigned int* sample);
void standInOf(const HVUtils::Parameter* parameter, unsigned char* sample);

/// An input of one kind. While nothing feeds it, it answers its stand-in: a fixed sample or the
/// value of a parameter, encoded when the parameter changes and not for each pixel.
template <class Generator>
class Input final : public NodeInput
{
public:
    using Sample = typename Generator::Sample;
    static constexpr bool IS_COLOUR = sizeof(Sample) == 4;
    static constexpr Sample MID_GREY = Sample(IS_COLOUR ? 0x808080 : 0x80);

    /// Adds a terminal of this name to the node.
    Input(KYXNode* node, const QString& name, Sample standIn = MID_GREY)
        : Input(node, node->addTerminal(name, IS_COLOUR ? Colour : Grey, 0), standIn)
    {
    }
    /// For a terminal that exists already, or none.
    Input(KYXNode* node, KYXTerminal* terminal, Sample standIn = MID_GREY)
        : NodeInput(node, terminal)
        , m_standIn(standIn)
    {
    }

    /// Whether a generator feeds the input.
    explicit operator bool() const { return m_source; }
    Sample at(const QPoint& point) const
    {
        return m_source ? sampleOf(*m_source, point) : m_standIn;
    }
    void row(const QPoint& start, int count, Sample* row) const
    {
        if (m_source)
            rowOf(*m_source, start, count, row);
        else
            std::fill_n(row, count, m_standIn);
    }

    /// Answers the parameter's value while nothing feeds the input. Its editor is disabled
    /// meanwhile unless `staysEnabled`.
    void setStandIn(HVUtils::Parameter* parameter, bool staysEnabled = false)
    {
        m_parameter = parameter;
        if (!staysEnabled) setEditor(parameter);
        renewStandIn(parameter);
    }
    void renewStandIn(const HVUtils::Parameter* parameter) override
    {
        if (m_parameter && (!parameter || parameter == m_parameter))
            standInOf(m_parameter, &m_standIn);
    }

    const KYXNode* feeder() const override;
    void connectTo(const HVNodes::Terminal* peer) override
    {
        const Generator* generator = nullptr;
        setGenerator(getGeneratorInterface(&generator, peer));
    }
    void disconnect() override { setGenerator(nullptr); }
    const Generator* generator() const { return m_generator; }
    void setGenerator(const Generator* generator) { m_generator = m_source = generator; }
    /// Reads through another generator with the same samples; null ends it.
    void setDetour(const Generator* detour) { m_source = detour ? detour : m_generator; }

private:
    const Generator* m_generator = nullptr;
    const Generator* m_source = nullptr;
    HVUtils::Parameter* m_parameter = nullptr;
    Sample m_standIn;
};

using Input1D = Input<Base1DGenerator>;
using Input3D = Input<Base3DGenerator>;

extern template class Input<Base1DGenerator>;
extern template class Input<Base3DGenerator>;

/// The row form of a node whose samples depend on nothing but those of its inputs at the same
/// pixel: `pixel` gets one of each.
template <class Sample, class Pixel, class... Generators>
void mapRow(const QPoint& start, int count, Sample* out, Pixel pixel,
            const Input<Generators>&... inputs)
{
    std::tuple<std::array<typename Generators::Sample, ROW_LENGTH>...> rows;
    const auto compute = [&](auto&... row) {
        (inputs.row(start, count, row.data()), ...);
        for (int i = 0; i < count; ++i) out[i] = pixel(row[i]...);
    };
    std::apply(compute, rows);
}

} // namespace HVKYXNodes
