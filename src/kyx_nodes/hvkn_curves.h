#pragma once

#include "kyx_nodes/hvkn_filternode.h"

#include <QPainterPath>

namespace HVKYXNodes {

/// Whatever offers a curve.
class BaseCurveGenerator
{
public:
    virtual ~BaseCurveGenerator() = default;
    /// The height at a place from 0 to 1, measured from the top.
    virtual double valueAt(double position) const = 0;
    virtual const BaseCurveGenerator* toBaseCurveGenerator() const { return nullptr; }
};

/// The exponent for a gamma setting, -100 to 100. Below 0 it jumps back first: -10 gives 1 again.
double gammaExpFrom(int gamma);

/// Maps a range of input onto a range of output along a power curve. Bounds may come in any order.
class Gamma
{
public:
    Gamma(double exponent, double input1, double input2, double output1, double output2);

    double valueAt(double position) const;
    /// In the unit square, with y downwards; it ends just before 1.
    QPainterPath path() const;

private:
    double m_exponent;
    double m_inputLow;
    double m_inputHigh;
    double m_outputLow;
    double m_outputHigh;
};

/// A node that offers a curve and shows it as its preview.
class KYXCurveNode : public FilterNode
{
public:
    using FilterNode::FilterNode;

    int getPreview(QImage* preview) const override;
    virtual QPainterPath pathCurve() const = 0;
};

} // namespace HVKYXNodes
