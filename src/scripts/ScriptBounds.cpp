#include "scripts/ScriptBounds.h"

#include "kyx_nodes/hvkn_scriptmessages.h"

#include <QObject>
#include <QRegularExpression>

#include <algorithm>
#include <array>
#include <climits>
#include <string_view>
#include <vector>

using namespace AngelScript;

namespace HVKYXNodes {

/// The bounded functions have these names with '_' in place of the last letter. There is none for
/// regexFind(), which only newer versions of the language have: scripts can't use it.
static constexpr std::array BOUNDED_NAMES{
    "formatInt", "formatUInt", "formatFloat",   "findFirst", "findFirstOf", "findFirstNotOf",
    "findLast",  "findLastOf", "findLastNotOf", "regexFind", "resize"};

QString withOriginalNames(QString message)
{
    for (const char* name : BOUNDED_NAMES) {
        const QString original(name);
        const QRegularExpression own("\\b" + original.chopped(1) + "_\\b");
        message.replace(own, original);
    }
    return message;
}

static void raise(const char* text)
{
    if (asIScriptContext* context = asGetActiveContext()) context->SetException(text);
}

// Numbers as texts.

static std::string formatted(const std::string& options, const char* conversion, asUINT width,
                             asUINT precision, auto value)
{
    const auto has = [&](char option) { return options.find(option) != std::string::npos; };
    std::string pattern = "%";
    for (const auto& [option, flag] : {std::pair('l', '-'), {'+', '+'}, {' ', ' '}, {'0', '0'}})
        if (has(option)) pattern += flag;
    pattern += "*.*";
    pattern += conversion;
    // Enough for every number, and the widest that anybody can want to read.
    std::array<char, 3000> text;
    const int length =
        std::snprintf(text.data(), text.size(), pattern.c_str(), int(std::min(width, 1000u)),
                      precision == asUINT(-1) ? -1 : int(std::min(precision, 1000u)), value);
    return std::string(text.data(), std::clamp(length, 0, int(text.size()) - 1));
}

static const char* wholeConversion(const std::string& options, const char* decimal)
{
    if (options.find('h') != std::string::npos) return "llx";
    return options.find('H') != std::string::npos ? "llX" : decimal;
}

static std::string formatInt(asINT64 value, const std::string& options, asUINT width)
{
    return formatted(options, wholeConversion(options, "lld"), width, -1,
                     static_cast<long long>(value));
}

static std::string formatUInt(asQWORD value, const std::string& options, asUINT width)
{
    return formatted(options, wholeConversion(options, "llu"), width, -1,
                     static_cast<unsigned long long>(value));
}

static std::string formatFloat(double value, const std::string& options, asUINT width,
                               asUINT precision)
{
    const bool isSmall = options.find('e') != std::string::npos;
    const bool isLarge = options.find('E') != std::string::npos;
    return formatted(options, isSmall ? "e" : isLarge ? "E" : "f", width, precision, value);
}

// Texts.

using Text = std::string;

static void resizeText(asUINT size, Text& text)
{
    constexpr asUINT LARGEST = 16 << 20;
    if (size <= LARGEST)
        text.resize(size);
    else
        raise("Out of memory");
}

/// The time that a search takes grows with the product of both lengths.
template <class Find>
static int search(const Text& text, const Text& what, Find find)
{
    constexpr double LARGEST = 2e9;
    if (double(text.size()) * double(what.size()) <= LARGEST) return int(find());
    raise("Text is too long");
    return -1;
}

static size_t fromEnd(int start)
{
    return start < 0 ? Text::npos : size_t(start);
}

static int findFirst(const Text& what, asUINT start, const Text& text)
{
    return search(text, what, [&] { return text.find(what, start); });
}
static int findFirstOf(const Text& what, asUINT start, const Text& text)
{
    return search(text, what, [&] { return text.find_first_of(what, start); });
}
static int findFirstNotOf(const Text& what, asUINT start, const Text& text)
{
    return search(text, what, [&] { return text.find_first_not_of(what, start); });
}
static int findLast(const Text& what, int start, const Text& text)
{
    return search(text, what, [&] { return text.rfind(what, fromEnd(start)); });
}
static int findLastOf(const Text& what, int start, const Text& text)
{
    return search(text, what, [&] { return text.find_last_of(what, fromEnd(start)); });
}
static int findLastNotOf(const Text& what, int start, const Text& text)
{
    return search(text, what, [&] { return text.find_last_not_of(what, fromEnd(start)); });
}

void registerBoundedFunctions(asIScriptEngine* engine)
{
    const auto add = [engine](const char* type, const char* declaration, const asSFuncPtr& function,
                              asDWORD convention) {
        const int result =
            type ? engine->RegisterObjectMethod(type, declaration, function, convention)
                 : engine->RegisterGlobalFunction(declaration, function, convention);
        if (result < 0) qWarning("Scripts cannot use %s", declaration);
    };
    add(nullptr, "string formatIn_(int64, const string &in = \"\", uint = 0)",
        asFUNCTION(formatInt), asCALL_CDECL);
    add(nullptr, "string formatUIn_(uint64, const string &in = \"\", uint = 0)",
        asFUNCTION(formatUInt), asCALL_CDECL);
    add(nullptr, "string formatFloa_(double, const string &in = \"\", uint = 0, uint = 0)",
        asFUNCTION(formatFloat), asCALL_CDECL);

    add("string", "void resiz_(uint)", asFUNCTION(resizeText), asCALL_CDECL_OBJLAST);
    add("string", "int findFirs_(const string &in, uint = 0) const", asFUNCTION(findFirst),
        asCALL_CDECL_OBJLAST);
    add("string", "int findFirstO_(const string &in, uint = 0) const", asFUNCTION(findFirstOf),
        asCALL_CDECL_OBJLAST);
    add("string", "int findFirstNotO_(const string &in, uint = 0) const",
        asFUNCTION(findFirstNotOf), asCALL_CDECL_OBJLAST);
    add("string", "int findLas_(const string &in, int = -1) const", asFUNCTION(findLast),
        asCALL_CDECL_OBJLAST);
    add("string", "int findLastO_(const string &in, int = -1) const", asFUNCTION(findLastOf),
        asCALL_CDECL_OBJLAST);
    add("string", "int findLastNotO_(const string &in, int = -1) const", asFUNCTION(findLastNotOf),
        asCALL_CDECL_OBJLAST);
}

namespace {

/// How deep arrays of arrays are, in both spellings: array<int> and int[].
class ArrayDepth
{
public:
    int after(std::string_view token)
    {
        if (token == "<" && m_last == "array") {
            ++m_open;
        } else if (token.starts_with('>')) {
            const int closed = std::min(m_open, int(token.find_last_of('>')) + 1);
            m_open -= closed;
            m_inner += closed;
        } else if (token == "]" && m_last == "[") {
            ++m_inner;
        } else if (token == ";" || token == "{" || token == "}") {
            m_open = m_inner = 0;
        } else if (token != "[" && token != "@") {
            m_inner = 0;
        }
        m_last = token;
        return m_open + m_inner;
    }

private:
    std::string_view m_last;
    int m_open = 0;  ///< "array<" without its end
    int m_inner = 0; ///< levels of the type that ends here
};

} // namespace

ScriptRefusal checkScript(const asIScriptEngine* engine, std::string* code)
{
    // Code at these limits compiles within a second, whatever it consists of.
    constexpr size_t MOST_BRACKETS = 100;
    constexpr int MOST_ARGUMENTS = 100;
    constexpr int MOST_ARRAYS = 3;
    constexpr int LONGEST_STATEMENT = 500;

    if (code->size() > LONGEST_SCRIPT) return {1, QObject::tr("The script is too long")};
    ArrayDepth arrays;
    std::vector<int> brackets; // those that are open, with the commas in each so far
    int tokens = 0;
    asUINT length = 0;
    for (size_t place = 0; place < code->size(); place += std::max(length, 1u)) {
        const size_t rest = code->size() - place;
        const asETokenClass kind = engine->ParseToken(&(*code)[place], rest, &length);
        if (kind == asTC_WHITESPACE || kind == asTC_COMMENT) continue;
        const std::string_view token(&(*code)[place], std::min<size_t>(length, rest));
        const bool isEnd = token == ";" || token == "," || token == "{" || token == "}";
        tokens = isEnd ? 0 : tokens + 1;
        const bool closes = token == ")" || token == "]" || token == "}";
        if (closes && !brackets.empty()) brackets.pop_back();
        if (token == "(" || token == "[") brackets.push_back(0);
        if (token == "{") brackets.push_back(INT_MIN); // lists may be long
        if (token == "," && !brackets.empty()) ++brackets.back();

        QString reason;
        if (brackets.size() > MOST_BRACKETS)
            reason = QObject::tr("Too many brackets inside each other");
        if (!brackets.empty() && brackets.back() > MOST_ARGUMENTS)
            reason = QObject::tr("Too many arguments");
        if (arrays.after(token) > MOST_ARRAYS)
            reason = QObject::tr("Too many arrays inside each other");
        if (tokens > LONGEST_STATEMENT) reason = QObject::tr("The statement is too long");
        if (!reason.isEmpty())
            return {1 + int(std::count(code->begin(), code->begin() + place, '\n')), reason};

        if (std::find(BOUNDED_NAMES.begin(), BOUNDED_NAMES.end(), token) != BOUNDED_NAMES.end())
            (*code)[place + length - 1] = '_';
    }
    return {};
}

} // namespace HVKYXNodes
