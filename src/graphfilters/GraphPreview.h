#pragma once

#include "graphfilters/GraphSource.h"

namespace HVKYXNodes {
class KYXNodeGraph;
}

/// Shows what a graph does with a small picture, while the user waits.
namespace GraphPreview {

/// The filtered picture in Format_ARGB32_Premultiplied. Null when the graph fails, and when it
/// would hold the window up for more than a second.
QImage filtered(HVKYXNodes::KYXNodeGraph* graph, const GraphSource& source);

} // namespace GraphPreview
