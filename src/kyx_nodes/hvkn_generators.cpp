#include "kyx_nodes/hvkn_generators.h"

namespace HVKYXNodes {

void Base1DGenerator::getRow(const QPoint& start, int count, unsigned char* row) const
{
    for (int i = 0; i < count; ++i) row[i] = getSample({start.x() + i, start.y()});
}

void Base3DGenerator::getRow3(const QPoint& start, int count, unsigned int* row) const
{
    for (int i = 0; i < count; ++i) row[i] = getSample3({start.x() + i, start.y()});
}

} // namespace HVKYXNodes
