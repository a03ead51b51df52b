/*
 * Bends greys and colours with a table of 256 entries. onFilterStart() fills m_curve from the
 * chosen function and frequency, and the sample and row methods only look values up in it. A
 * changed parameter therefore shows in the curve only after the next run, whereas the channel
 * switches are read by bent() for each pixel.
 */
#include "kyx_nodes/hvkn_algorithms.h"
#include "kyx_nodes/hvkn_filternode.h"

#include "hv_utils/hvu_status.h"

#include <numeric>

namespace HVKYXNodes {

/// Passes channels through a trigonometric curve, which a run computes first.
class NodeTrigonometric : public BaseGeneratorNode
{
public:
    static inline const NodeType m_descriptor{39, "operator.Maths.trigonometric",
                                              "3ac3bfe4-4102-460e-842d-cd0de4ae1a66",
                                              "Trigonometric Curve", make<NodeTrigonometric>};

    explicit NodeTrigonometric(int uid)
        : BaseGeneratorNode(m_descriptor, uid, "in")
    {
        addGroupBox();
        addList("function", "Curve Function:", &m_function,
                {{SINE, "Sine"},
                 {COSINE, "Cosine"},
                 {TANGENT, "Tangent"},
                 {COTANGENT, "Cotangent"},
                 {SECANT, "Secant"},
                 {COSECANT, "Cosecant"}});
        addFloat("frequency", "Frequency:", &m_frequency, {0.01f, 10, 1});
        addCheckBox("applyRed", "Red Channel:", &m_appliesRed, true);
        addCheckBox("applyGreen", "Green Channel:", &m_appliesGreen, true);
        addCheckBox("applyBlue", "Blue Channel:", &m_appliesBlue, true);
        setHelp("The node transforms input colors with trigonometric functions like "
                "<b>RGB<sub>out</sub></b> = { <b>sin(freq * R<sub>in</sub>)</b>, <b>sin(freq * "
                "G<sub>in</sub>)</b>, <b>sin(freq * B<sub>in</sub>)</b> }. The result image "
                "usually looks utterly psychedelic, especiallywhen <b>Frequency</b> is set to "
                "higher values.",
                {articleLink("Trigonometric functions", "Trigonometric_functions")});
        // Until a run has filled the table, each value maps to itself.
        std::iota(m_curve.begin(), m_curve.end(), static_cast<unsigned char>(0));
    }

    int onFilterStart(HVUtils::StatusObserver* observer) override
    {
        // Stops before the table is touched, so a cancelled run leaves the former curve in place.
        if (observer && observer->cancelationRequested()) return -1;
        // The last factor is 1 / 256, so the 256 values span as many periods as the frequency
        // says. At frequency 1, value 64 lies at a quarter turn, where the sine peaks and gives
        // 255.
        const float step = m_frequency * 6.2831855f * 0.00390625f;
        for (int i = 0; i < 256; ++i) m_curve[i] = heightAt(m_function, float(i) * step);
        return 0;
    }

    unsigned char getSample(const QPoint& point) const override
    {
        // Greys take the curve whatever the channel switches say. Without an input the result is
        // mid-grey, as in getSample3().
        return m_in1D ? m_curve[m_in1D.at(point)] : 128;
    }
    void getRow(const QPoint& start, int count, unsigned char* row) const override
    {
        if (!m_in1D) return Base1DGenerator::getRow(start, count, row);
        mapRow(
            start, count, row, [this](unsigned char value) { return m_curve[value]; }, m_in1D);
    }
    unsigned int getSample3(const QPoint& point) const override
    {
        return m_in3D ? bent(m_in3D.at(point)) : 0x808080;
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        if (!m_in3D) return Base3DGenerator::getRow3(start, count, row);
        mapRow(
            start, count, row, [this](unsigned int c) { return bent(c); }, m_in3D);
    }

private:
    enum Function { SINE, COSINE, TANGENT, COTANGENT, SECANT, COSECANT };

    /// Sine and cosine fill the range of a byte; of the others it shows -2 to 2.
    static unsigned char heightAt(int function, float angle)
    {
        if (function == SINE || function == COSINE) {
            const double height =
                function == SINE ? std::sin(double(angle)) : std::cos(double(angle));
            // Brings -1 to 1 onto 0 to 255 with rounding: height 0 gives 128, and height 1 gives
            // 255.5, cut to 255.
            return static_cast<unsigned char>((height + 1) * 127.5 + 0.5);
        }
        // At angle 0 cotangent and cosecant would divide by 0; the small shift makes the cotangent
        // about 10000 instead, which ends as 255.
        const float height = openHeightAt(function, angle + 0.0001f); // beside the poles
        // Both limits must come before the cast, since converting a float beyond the range of a
        // byte is undefined.
        if (height < -2) return 0;
        if (height > 2) return 255;
        return static_cast<unsigned char>((height + 2) * 63.75f + 0.5f);
    }
    static float openHeightAt(int function, float angle)
    {
        if (function == TANGENT) return std::tan(angle);
        if (function == COTANGENT) return float(1 / std::tan(double(angle)));
        const double side = function == SECANT ? std::cos(double(angle)) : std::sin(double(angle));
        const auto height = float(1 / side);
        // Secant and cosecant have no values between -1 and 1. Moving both branches by 1 towards 0
        // closes that gap: 1 becomes 0 and is drawn as 128, -2 becomes -1 and is drawn as 64.
        return height > 0 ? height - 1 : height + 1;
    }

    unsigned int bent(unsigned int colour) const
    {
        // A channel that is switched off keeps its own value, so curved and plain channels can
        // stand side by side.
        return toSample(m_appliesRed ? m_curve[qRed(colour)] : qRed(colour),
                        m_appliesGreen ? m_curve[qGreen(colour)] : qGreen(colour),
                        m_appliesBlue ? m_curve[qBlue(colour)] : qBlue(colour));
    }

    int m_function = 0;
    float m_frequency = 0;
    int m_appliesRed = 0;
    int m_appliesGreen = 0;
    int m_appliesBlue = 0;
    // Has no initial value here; the constructor must fill it before a sample is read.
    std::array<unsigned char, 256> m_curve;
};

} // namespace HVKYXNodes
