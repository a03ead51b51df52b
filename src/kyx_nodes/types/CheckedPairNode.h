#pragma once

#include "kyx_nodes/types/ColourPairNode.h"

namespace HVKYXNodes {

/// Combines two colours unless a rule finds them invalid: then it gives the colour for errors.
template <int (*COMBINE)(int, int), bool (*IS_INVALID)(unsigned int, unsigned int)>
class CheckedPairNode : public ColourPairNode<COMBINE>
{
public:
    unsigned int getSample3(const QPoint& point) const override
    {
        return checked(this->m_first.at(point), this->m_second.at(point), m_error.at(point));
    }
    void getRow3(const QPoint& start, int count, unsigned int* row) const override
    {
        mapRow(start, count, row, checked, this->m_first, this->m_second, m_error);
    }

protected:
    CheckedPairNode(const NodeType& type, int uid, const ColourInput& first,
                    const ColourInput& second)
        : ColourPairNode<COMBINE>(type, uid, first, second)
        , m_error(this, "error")
    {
        this->addStandIn(&m_error, {"error", "Error", "Error:", {1, 0, 1, 1}, true});
        this->addOutput("rgb", Colour);
    }

private:
    static unsigned int checked(unsigned int first, unsigned int second, unsigned int error)
    {
        return IS_INVALID(first, second) ? error : ColourPairNode<COMBINE>::combined(first, second);
    }

    Input3D m_error;
};

/// Whether at most the red channel has anything.
inline bool lacksGreenAndBlue(unsigned int colour)
{
    return qGreen(colour) == 0 && qBlue(colour) == 0;
}

} // namespace HVKYXNodes
