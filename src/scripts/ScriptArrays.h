#pragma once

#include <angelscript.h>

namespace HVKYXNodes {

/// Modules with this mask cannot see what registerArrays() hides.
constexpr AngelScript::asDWORD SCRIPT_ACCESS = 1;

/// Gives scripts their arrays: those that come with the language, behind functions that stay safe.
///
/// Arrays run code of the script, the constructors, destructors and comparisons of what they hold,
/// and would crash if that code changed the array meanwhile. So such code finds the array empty,
/// and what it changes there is lost. Besides, the language's own way to sort takes hours for a
/// million elements.
void registerArrays(AngelScript::asIScriptEngine* engine);

} // namespace HVKYXNodes
