#pragma once

class QBuffer;

namespace HVUtils {
class IParameterContainer;
}

/// The values of a container's parameters as XML, for undo steps.
namespace ParamState {

/// The caller owns the buffer.
QBuffer* store(const HVUtils::IParameterContainer* container);
void load(HVUtils::IParameterContainer* container, const QBuffer* state);

} // namespace ParamState
