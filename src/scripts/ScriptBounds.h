#pragma once

#include <QString>

#include <angelscript.h>

#include <string>

namespace HVKYXNodes {

/// Some functions that come with the script language write beyond their buffers or compute for
/// hours without a break. Scripts get bounded ones in their place, under other names of the same
/// length, so that lines and columns in messages stay right.
///
/// To be called after the language's own functions are registered.
void registerBoundedFunctions(AngelScript::asIScriptEngine* engine);
/// The names as the script's author knows them.
QString withOriginalNames(QString message);

/// Why code must not reach the compiler, which would crash or take minutes; and where.
struct ScriptRefusal
{
    int line = 0;
    QString reason;
};
/// Looks at every token of the code and puts the names of the bounded functions in. The reason is
/// empty when the code may be compiled.
ScriptRefusal checkScript(const AngelScript::asIScriptEngine* engine, std::string* code);

} // namespace HVKYXNodes
