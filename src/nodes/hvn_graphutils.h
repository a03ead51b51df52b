#pragma once

namespace HVNodes {

class Node;

namespace GraphUtils {

/// Connects the first output of `from` with the first input of `to` that fits it. Unless forced, it
/// passes over single terminals that hold a connection already.
int connectNodes(Node* from, Node* to, bool force);
/// Removes the nodes that feed nothing but this one, or only those connected with it directly.
int deleteNodeInFrontOf(Node* node, bool all);

} // namespace GraphUtils

} // namespace HVNodes
