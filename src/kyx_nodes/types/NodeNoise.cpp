/*
 * Generates grey or coloured noise by evaluating a noise function at pixel positions multiplied by
 * a step. A table pairs each kind of noise with one row loop for greys and one for colours, and
 * requests for single pixels run through the same loops with a count of one. The steps are derived
 * from the scales and the image size, so they are renewed when a parameter changes and again when
 * the filter starts.
 */
#include "hv_utils/hvu_noise.h"
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

namespace HVKYXNodes {

/// Noise of twelve kinds, in one layer or as a fractal of several.
class NodeNoise : public BaseGeneratorNode
{
public:
    static inline const NodeType m_descriptor{
        4, "generator.noise", "010616d2-04c6-17a6-1727-5732c20636f6", "Noise", make<NodeNoise>};

    explicit NodeNoise(int uid)
        : BaseGeneratorNode(m_descriptor, uid, nullptr)
    {
        QList<HVUtils::ListItem> kinds;
        // The number of each entry is its index in KINDS, because the size is read before the
        // entry is appended. m_kind can therefore index the table directly, and reordering the
        // table changes what a given number selects.
        for (const Kind& kind : KINDS) kinds.append({int(kinds.size()), kind.name});
        addGroupBox();
        addList("type", "Noise Type:", &m_kind, kinds, PERLIN);
        m_outputEditor = addList(
            "output", "Output:", &m_output,
            {{0, "RGB"}, {GREY, "Grayscale"}, {RED, "R"}, {GREEN, "G"}, {BLUE, "B"}}, 0, ENABLED);
        addFloat("amplitude", "Amplitude:", &m_amplitude, {-10, 10, 1}, ENABLED);
        addFloat("offset", "Offset:", &m_offset, {-10, 10, 0.5f}, ENABLED);
        addInt("seed", "Seed:", &m_seed, {0, 100, 0}, ENABLED);
        addGroupBox("scaleBox", "Scale ({scaleGlobal:0} : {scale:0}, {scale:1})");
        addFloat("scaleGlobal", "Scale:", &m_scale, {0.01f, 50, 1});
        addFloat("scale", "Scale:", m_scales.data(), {0.01f, 50, 1, 2, false});
        addCheckBox("proportional", "Proportional to Image Size:", &m_isProportional, false,
                    ENABLED);
        addGroupBox("fractalBox", "Fractal ({octaves:0}, {increment:0}, {lacunarity:0})");
        addCheckBox("enableFrac", "Enable:", &m_isFractal, false, ENABLED);
        m_fractalEditors = {
            addFloat("octaves", "Octaves:", &m_octaves, {1, 15, 3}, ENABLED),
            addFloat("increment", "Increment:", &m_increment, {0.01f, 2, 0.5f}, ENABLED),
            addFloat("lacunarity", "Lacunarity:", &m_lacunarity, {0.01f, 5, 2}, ENABLED)};
        setHelp(
            "Pseudo-random noise generator produces 1D or 3D noise.<br>The basis noise chosen by "
            "<b>Noise Type</b> is scaled by <b>Amplitude</b> and shifted by <b>Offset</b>, while "
            "<b>Scale</b> sets the spatial scale:<br><i>out = Amplitude &times; noise(u &times; "
            "ScaleU, v &times; ScaleV) + Offset</i><br>In three dimensions each of the colors has "
            "a noise of its own:<br><i>out(r, g, b) = Amplitude &times; noise(r, g, b)(u &times; "
            "ScaleU, v &times; ScaleV) + Offset</i><br>A fractal adds further copies of the noise "
            "that are finer each time. <b>Octaves</b> is how many of them are added, "
            "<b>Increment</b> the ratio of the amplitudes of successive copies, and "
            "<b>Lacunarity</b> the ratio of their spatial scales.",
            {articleLink("Perlin noise", "Perlin_noise"),
             articleLink("Simplex noise", "Simplex_noise"),
             articleLink("Lacunarity", "Lacunarity")});
        // Brings the fractal editors and the steps in line with the initial values. The null
        // argument keeps it from announcing a change.
        paramChanged(nullptr);
    }

    int onFilterStart(HVUtils::StatusObserver*) override
    {
        // The image size may differ from the one known at the last parameter change, and
        // proportional steps depend on it.
        renewSteps();
        return 0;
    }

    void paramChanged(HVUtils::Parameter* parameter) override
    {
        for (HVUtils::Parameter* editor : m_fractalEditors) enableEditor(editor, m_isFractal);
        renewSteps();
        if (parameter) announceChange();
    }

    unsigned char getSample(const QPoint& point) const override
    {
        unsigned char value = 0;
        getRow(point, 1, &value);
        return value;
    }
    void getRow(const QPoint& start, int count, unsigned char* row) const override
    {
        (this->*kind().greys)(start, count, row);
    }
    unsigned int getSample3(const QPoint& point) const override
    {
        unsigned int colour = 0;
        getRow3(point, 1, &colour);
        return colour;
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        // Any output other than the four single ones gives three separate fields of noise, one for
        // each channel.
        if (m_output < GREY || m_output > BLUE) return (this->*kind().colours)(start, count, row);
        // Multiplying puts a grey byte in its place: 0x80 becomes 0x808080 for GREY, 0x800000 for
        // RED and 0x000080 for BLUE. The order has to match the enum, as the index is the output
        // less GREY.
        constexpr unsigned int FACTORS[] = {0x010101, 0x010000, 0x000100, 0x000001};
        unsigned char greys[ROW_LENGTH];
        getRow(start, count, greys);
        for (int i = 0; i < count; ++i) row[i] = greys[i] * FACTORS[m_output - GREY];
    }

protected:
    void connectionsChanged() override { enableEditor(m_outputEditor, offeredKinds() & Colour); }

private:
    /// What "output" may be besides three colours.
    enum Output { GREY = 1, RED, GREEN, BLUE };

    // One entry of the table. The member pointers are looked up once for each row, so the choice
    // of noise costs nothing per pixel.
    struct Kind
    {
        const char* name;
        void (NodeNoise::*greys)(const QPoint&, int, unsigned char*) const;
        void (NodeNoise::*colours)(const QPoint&, int, unsigned int*) const;
    };
    const Kind& kind() const
    {
        // A number outside the table falls back to Perlin noise instead of reading past the end.
        return KINDS[m_kind >= 0 && m_kind < int(KINDS.size()) ? m_kind : PERLIN];
    }

    // A loop for each kind, which the compiler builds the noise into.

    /// Under the sanitizers addresses of functions can't be compared while compiling.
    template <HVUtils::NoiseFunction2D NOISE>
    using Is = std::integral_constant<HVUtils::NoiseFunction2D, NOISE>;

    // Each channel adds its number to the seed, which gives it a field of its own. With seed 5,
    // green uses 6, the same field that red has with seed 6. Grey output uses channel 0 and so
    // equals the red field.
    template <HVUtils::NoiseFunction2D NOISE>
    void noiseRow(const float* u, float v, unsigned int channel, float* values, int count) const
    {
        const unsigned int seed = static_cast<unsigned int>(m_seed) + channel;
        // Perlin noise has functions that work on a whole row. The test is made while compiling,
        // so the loops of the other kinds don't contain this branch; a single pixel takes the
        // general loop below.
        if constexpr (std::is_same_v<Is<NOISE>, Is<HVUtils::perlinNoise2D>>) {
            if (count > 1 && m_isFractal)
                return HVUtils::fractalPerlinNoiseRow2D(u, v, m_octaves, m_increment, m_lacunarity,
                                                        seed, values, count);
            if (count > 1) return HVUtils::perlinNoiseRow2D(u, v, seed, values, count);
        }
        for (int i = 0; i < count; ++i)
            values[i] = m_isFractal ? HVUtils::fractalNoiseAdd2D(u[i], v, NOISE, m_octaves,
                                                                 m_increment, m_lacunarity, seed)
                                    : NOISE(u[i], v, seed);
    }
    /// One field of noise for each channel.
    template <HVUtils::NoiseFunction2D NOISE, class Sample, int CHANNELS>
    void rowOfKind(const QPoint& start, int count, Sample* row) const
    {
        // Only u varies along a row, so it is worked out once and shared by the channels. The
        // buffers hold ROW_LENGTH values, which count must not exceed.
        float u[ROW_LENGTH] = {};
        for (int i = 0; i < count; ++i) u[i] = float(start.x() + i) * m_stepX;
        // The loop below shifts what is already in the row, so it has to start from zero.
        std::fill_n(row, count, Sample(0));
        for (unsigned int channel = 0; channel < CHANNELS; ++channel) {
            float values[ROW_LENGTH];
            noiseRow<NOISE>(u, float(start.y()) * m_stepY, channel, values, count);
            // Each round moves the earlier channels up by a byte. Bytes 0x10, 0x20 and 0x30 build
            // up as 0x10, 0x1020 and 0x102030, which leaves red on top and the highest byte at 0.
            // A grey row takes one round only.
            for (int i = 0; i < count; ++i)
                row[i] = Sample(row[i] << 8 | toByte(values[i] * m_amplitude + m_offset));
        }
    }
    template <HVUtils::NoiseFunction2D NOISE>
    static constexpr Kind kindOf(const char* name)
    {
        return {name, &NodeNoise::rowOfKind<NOISE, unsigned char, 1>,
                &NodeNoise::rowOfKind<NOISE, unsigned int, 3>};
    }

    /// 100 pixels are one unit of the noise, or the longer side of the image is 5.
    void renewSteps()
    {
        // Taking the longer side for both axes keeps the pattern undistorted. With both scales at
        // 1, an image of 1000 by 500 gets steps of 0.005 and so spans 5 by 2.5 units. An empty
        // size keeps the fixed unit, which avoids dividing by zero.
        float unit = 0.01f;
        const QSize size = imageSize();
        if (m_isProportional && !size.isEmpty())
            unit = 5.0f / float(std::max(size.width(), size.height()));
        m_stepX = m_scales[0] * m_scale * unit;
        m_stepY = m_scale * m_scales[1] * unit;
    }

    // The index of the Perlin entry in KINDS; it serves as the default and the fallback, so it
    // must follow that entry if the table changes.
    static constexpr int PERLIN = 2;
    static const std::array<Kind, 12> KINDS;

    int m_kind = PERLIN;
    int m_output = 0;
    float m_amplitude = 0;
    float m_offset = 0;
    int m_seed = 0;
    float m_scale = 0;
    std::array<float, 2> m_scales = {};
    int m_isProportional = 0;
    int m_isFractal = 0;
    float m_octaves = 0;
    float m_increment = 0;
    float m_lacunarity = 0;
    float m_stepX = 0;
    float m_stepY = 0;
    HVUtils::Parameter* m_outputEditor = nullptr;
    std::array<HVUtils::Parameter*, 3> m_fractalEditors = {};
};

using namespace HVUtils;
// The position of an entry is the number stored in m_kind, so new kinds belong at the end. The
// table is defined out here because kindOf() can't be evaluated while compiling until the class is
// complete.
const std::array<NodeNoise::Kind, 12> NodeNoise::KINDS = {
    kindOf<randomNoise2D>("Random"),
    kindOf<randomNoiseFiltered2D>("Random Filtered"),
    kindOf<perlinNoise2D>("Perlin"),
    kindOf<simplexNoise2D>("Simplex"),
    kindOf<musgraveNoise2D>("Musgrave"),
    kindOf<worleyF1Noise2D>("Cellular F1"),
    kindOf<worleyF2Noise2D>("Cellular F2"),
    kindOf<manhattanF1Noise2D>("Manhattan F1"),
    kindOf<manhattanF2Noise2D>("Manhattan F2"),
    kindOf<voronoiNoise2D>("Voronoi"),
    kindOf<voronoiF1F2Noise2D>("Voronoi F1F2"),
    kindOf<voronoiCracksNoise2D>("Voronoi Cracks"),
};

} // namespace HVKYXNodes
