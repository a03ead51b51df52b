#include "scripts/ScriptArrays.h"

#include "scripts/ScriptEngine.h"

#include <QDebug>

#include <algorithm>
#include <angelscript/scriptarray.h>
#include <cmath>
#include <string>

using namespace AngelScript;

namespace HVKYXNodes {

static void raise(const char* text)
{
    if (asIScriptContext* context = asGetActiveContext()) context->SetException(text);
}

static bool holdsTexts(const asITypeInfo* arrayType)
{
    return arrayType->GetSubType() == arrayType->GetEngine()->GetTypeInfoByName("string");
}

namespace {

/// Takes the elements out of an array for the length of a scope, if they can run code or somebody
/// else does.
class Elements
{
public:
    explicit Elements(const CScriptArray& array, bool runsCode = false)
        : m_array(const_cast<CScriptArray*>(&array))
        , m_holder(m_array)
    {
        asITypeInfo* arrayType = array.GetArrayObjectType();
        m_array->AddRef(); // the script may forget it meanwhile
        const bool areObjects = array.GetElementTypeId() & asTYPEID_MASK_OBJECT;
        if (!runsCode && (!areObjects || holdsTexts(arrayType))) return;
        m_holder = CScriptArray::Create(arrayType);
        swap();
    }
    ~Elements()
    {
        if (m_holder != m_array) {
            swap();
            m_holder->Release();
        }
        m_array->Release();
    }
    Elements(const Elements&) = delete;
    Elements& operator=(const Elements&) = delete;

    CScriptArray* operator->() const { return m_holder; }
    CScriptArray& operator*() const { return *m_holder; }

private:
    /// The way to the buffer, which only relatives can name.
    struct Relative : CScriptArray
    {
        static SArrayBuffer* CScriptArray::*way() { return &Relative::buffer; }
    };

    void swap() { std::swap(m_array->*Relative::way(), m_holder->*Relative::way()); }

    CScriptArray* m_array;
    CScriptArray* m_holder;
};

} // namespace

/// Calls a method of the array while nobody else can reach its elements.
template <auto METHOD, class... Arguments>
static auto apart(CScriptArray* array, Arguments... arguments)
{
    const Elements elements(*array);
    return ((*elements).*METHOD)(arguments...);
}

static CScriptArray& assign(CScriptArray* array, const CScriptArray& other)
{
    if (array == &other) return *array;
    const Elements from(other);
    const Elements to(*array);
    *to = *from;
    return *array;
}

static void insertArray(CScriptArray* array, asUINT index, const CScriptArray& other)
{
    const Elements to(*array);
    if (array == &other) {
        to->InsertAt(index, *to);
    } else {
        const Elements from(other);
        to->InsertAt(index, *from);
    }
}

static bool isEqual(const CScriptArray* array, const CScriptArray& other)
{
    if (array == &other) return true;
    const Elements first(*array);
    const Elements second(other);
    return *first == *second;
}

// Not by apart(): the library's versions declare these methods differently.

template <class... Where>
static int find(CScriptArray* array, Where... where)
{
    return Elements(*array)->Find(where...);
}

template <class... Where>
static int findByRef(CScriptArray* array, Where... where)
{
    return Elements(*array)->FindByRef(where...);
}

// Order.

namespace {

struct Interrupted
{
};

/// Sorts a part of the elements, unless the script has to end meanwhile.
template <class T>
void sortElements(CScriptArray& array, asUINT start, asUINT count, bool ascending)
{
    ScriptEngine* engine = ScriptEngine::active();
    T* const first = static_cast<T*>(array.GetBuffer()) + start;
    int comparisons = 0;
    const auto isBefore = [&](const T& a, const T& b) {
        if (++comparisons % 10000 == 0 && engine && engine->mustEnd()) throw Interrupted();
        if constexpr (std::is_same_v<T, std::string*>)
            return *a < *b;
        else if constexpr (std::is_floating_point_v<T>)
            return a < b || (std::isnan(b) && !std::isnan(a)); // what is no number comes last
        else
            return a < b;
    };
    try {
        if (ascending)
            std::sort(first, first + count, isBefore);
        else
            std::sort(first, first + count, [&](const T& a, const T& b) { return isBefore(b, a); });
    } catch (const Interrupted&) {
        raise("Interrupted");
    }
}

} // namespace

/// Whether the elements from `start` on can be sorted by comparing each with each.
static bool isFew(asUINT count)
{
    constexpr asUINT MOST = 2000;
    if (count <= MOST) return true;
    raise("Too many elements to sort");
    return false;
}

static void sortPart(CScriptArray* array, asUINT start, asUINT count, bool ascending)
{
    if (count < 2) return;
    if (start >= array->GetSize() || count > array->GetSize() - start) {
        raise("Index out of bounds");
        return;
    }
    switch (array->GetElementTypeId()) {
    case asTYPEID_INT8:
        return sortElements<signed char>(*array, start, count, ascending);
    case asTYPEID_INT16:
        return sortElements<short>(*array, start, count, ascending);
    case asTYPEID_INT32:
        return sortElements<int>(*array, start, count, ascending);
    case asTYPEID_INT64:
        return sortElements<asINT64>(*array, start, count, ascending);
    case asTYPEID_UINT8:
        return sortElements<asBYTE>(*array, start, count, ascending);
    case asTYPEID_UINT16:
        return sortElements<asWORD>(*array, start, count, ascending);
    case asTYPEID_UINT32:
        return sortElements<asDWORD>(*array, start, count, ascending);
    case asTYPEID_UINT64:
        return sortElements<asQWORD>(*array, start, count, ascending);
    case asTYPEID_FLOAT:
        return sortElements<float>(*array, start, count, ascending);
    case asTYPEID_DOUBLE:
        return sortElements<double>(*array, start, count, ascending);
    default:
        break;
    }
    if (holdsTexts(array->GetArrayObjectType())) {
        sortElements<std::string*>(*array, start, count, ascending);
    } else if (isFew(count)) {
        const Elements elements(*array);
        ascending ? elements->SortAsc(start, count) : elements->SortDesc(start, count);
    }
}

static void sortAsc(CScriptArray* array)
{
    sortPart(array, 0, array->GetSize(), true);
}
static void sortAscPart(CScriptArray* array, asUINT start, asUINT count)
{
    sortPart(array, start, count, true);
}
static void sortDesc(CScriptArray* array)
{
    sortPart(array, 0, array->GetSize(), false);
}
static void sortDescPart(CScriptArray* array, asUINT start, asUINT count)
{
    sortPart(array, start, count, false);
}
static void sortBy(CScriptArray* array, asIScriptFunction* less, asUINT start, asUINT count)
{
    const asUINT size = array->GetSize();
    if (start >= size || !isFew(std::min(count, size - start))) return;
    const Elements elements(*array, true);
    elements->Sort(less, start, count);
}

static void reverse(CScriptArray* array)
{
    const int type = array->GetElementTypeId();
    const auto turn = [&](auto* first) { std::reverse(first, first + array->GetSize()); };
    switch (array->GetArrayObjectType()->GetEngine()->GetSizeOfPrimitiveType(type)) {
    case 1:
        return turn(static_cast<asBYTE*>(array->GetBuffer()));
    case 2:
        return turn(static_cast<asWORD*>(array->GetBuffer()));
    case 4:
        return turn(static_cast<asDWORD*>(array->GetBuffer()));
    case 8:
        return turn(static_cast<asQWORD*>(array->GetBuffer()));
    default:
        array->Reverse();
    }
}

// Making arrays.

/// Whether there can be arrays of this type, and whether they can refer to themselves.
static bool isPossible(asITypeInfo* type, bool& cannotBeCircular)
{
    const int element = type->GetSubTypeId();
    if (element == asTYPEID_VOID) return false;
    cannotBeCircular = !(element & asTYPEID_MASK_OBJECT);
    if (cannotBeCircular) return true;
    const asITypeInfo* elementType = type->GetEngine()->GetTypeInfoById(element);
    const auto flags = elementType->GetFlags();
    if (element & asTYPEID_OBJHANDLE) {
        // What derives from a script's class may be circular though the class is not.
        const bool mayBeDerived = flags & asOBJ_SCRIPT_OBJECT && !(flags & asOBJ_NOINHERIT);
        cannotBeCircular = !(flags & asOBJ_GC) && !mayBeDerived;
        return true;
    }
    cannotBeCircular = !(flags & asOBJ_GC);
    if (flags & asOBJ_POD) return true;
    // Elements have to come into being by themselves.
    if (flags & asOBJ_REF) {
        for (asUINT i = 0; i < elementType->GetFactoryCount(); ++i)
            if (elementType->GetFactoryByIndex(i)->GetParamCount() == 0) return true;
        return false;
    }
    for (asUINT i = 0; i < elementType->GetBehaviourCount(); ++i) {
        asEBehaviours kind;
        const asIScriptFunction* function = elementType->GetBehaviourByIndex(i, &kind);
        if (kind == asBEHAVE_CONSTRUCT && function->GetParamCount() == 0) return true;
    }
    return false;
}

static CScriptArray* make(asITypeInfo* type)
{
    return CScriptArray::Create(type);
}
static CScriptArray* makeSized(asITypeInfo* type, asUINT size)
{
    return CScriptArray::Create(type, size);
}
static CScriptArray* makeFilled(asITypeInfo* type, asUINT size, void* value)
{
    constexpr double LARGEST_TEXTS = 64 << 20;
    if (holdsTexts(type) &&
        double(size) * double(static_cast<std::string*>(value)->size()) > LARGEST_TEXTS) {
        raise("Out of memory");
        return nullptr;
    }
    return CScriptArray::Create(type, size, value);
}
static CScriptArray* makeFromList(asITypeInfo* type, void* list)
{
    return CScriptArray::Create(type, list);
}

static void check(int result, const char* declaration)
{
    if (result < 0) qWarning("Scripts cannot use arrays: %s", declaration);
}

/// How arrays come into being, and how their references are counted.
static void addBehaviours(asIScriptEngine* engine)
{
    using Array = CScriptArray;
    const struct
    {
        asEBehaviours kind;
        const char* declaration;
        asSFuncPtr function;
        asDWORD convention = asCALL_THISCALL;
    } behaviours[] = {
        {asBEHAVE_TEMPLATE_CALLBACK, "bool f(int&in, bool&out)", asFUNCTION(isPossible),
         asCALL_CDECL},
        {asBEHAVE_FACTORY, "array<T>@ f(int&in)", asFUNCTION(make), asCALL_CDECL},
        {asBEHAVE_FACTORY, "array<T>@ f(int&in, uint) explicit", asFUNCTION(makeSized),
         asCALL_CDECL},
        {asBEHAVE_FACTORY, "array<T>@ f(int&in, uint, const T &in)", asFUNCTION(makeFilled),
         asCALL_CDECL},
        {asBEHAVE_LIST_FACTORY, "array<T>@ f(int&in, int&in) {repeat T}", asFUNCTION(makeFromList),
         asCALL_CDECL},
        {asBEHAVE_ADDREF, "void f()", asMETHOD(Array, AddRef)},
        {asBEHAVE_RELEASE, "void f()", asMETHOD(Array, Release)},
        {asBEHAVE_GETREFCOUNT, "int f()", asMETHOD(Array, GetRefCount)},
        {asBEHAVE_SETGCFLAG, "void f()", asMETHOD(Array, SetFlag)},
        {asBEHAVE_GETGCFLAG, "bool f()", asMETHOD(Array, GetFlag)},
        {asBEHAVE_ENUMREFS, "void f(int&in)", asMETHOD(Array, EnumReferences)},
        {asBEHAVE_RELEASEREFS, "void f(int&in)", asMETHOD(Array, ReleaseAllHandles)},
    };
    for (const auto& [kind, declaration, function, convention] : behaviours)
        check(engine->RegisterObjectBehaviour("array<T>", kind, declaration, function, convention),
              declaration);
}

/// What scripts call.
static void addMethods(asIScriptEngine* engine)
{
    using Array = CScriptArray;
    using InsertOne = void (Array::*)(asUINT, void*);
    using ResizeAll = void (Array::*)(asUINT);
    const struct
    {
        const char* declaration;
        asSFuncPtr function;
        asDWORD convention = asCALL_CDECL_OBJFIRST;
    } methods[] = {
        {"T &opIndex(uint)", asMETHODPR(Array, At, (asUINT), void*), asCALL_THISCALL},
        {"const T &opIndex(uint) const", asMETHODPR(Array, At, (asUINT) const, const void*),
         asCALL_THISCALL},
        {"uint length() const", asMETHOD(Array, GetSize), asCALL_THISCALL},
        {"bool isEmpty() const", asMETHOD(Array, IsEmpty), asCALL_THISCALL},
        {"array<T> &opAssign(const array<T>&in)", asFUNCTION(assign)},
        {"bool opEquals(const array<T>&in) const", asFUNCTION(isEqual)},
        {"void insertAt(uint, const T&in)",
         asFUNCTION((apart<InsertOne(&Array::InsertAt), asUINT, void*>))},
        {"void insertAt(uint, const array<T>&)", asFUNCTION(insertArray)},
        {"void insertLast(const T&in)", asFUNCTION((apart<&Array::InsertLast, void*>))},
        {"void removeAt(uint)", asFUNCTION((apart<&Array::RemoveAt, asUINT>))},
        {"void removeLast()", asFUNCTION((apart<&Array::RemoveLast>))},
        {"void removeRange(uint, uint)", asFUNCTION((apart<&Array::RemoveRange, asUINT, asUINT>))},
        {"void reserve(uint)", asFUNCTION((apart<&Array::Reserve, asUINT>))},
        // The name under which checkScript() knows it.
        {"void resiz_(uint)", asFUNCTION((apart<ResizeAll(&Array::Resize), asUINT>))},
        {"int find(const T&in) const", asFUNCTION(find<void*>)},
        {"int find(uint, const T&in) const", asFUNCTION((find<asUINT, void*>))},
        {"int findByRef(const T&in) const", asFUNCTION(findByRef<void*>)},
        {"int findByRef(uint, const T&in) const", asFUNCTION((findByRef<asUINT, void*>))},
        {"void reverse()", asFUNCTION(reverse)},
        {"void sortAsc()", asFUNCTION(sortAsc)},
        {"void sortAsc(uint, uint)", asFUNCTION(sortAscPart)},
        {"void sortDesc()", asFUNCTION(sortDesc)},
        {"void sortDesc(uint, uint)", asFUNCTION(sortDescPart)},
        {"void sort(const less &in, uint = 0, uint = uint(-1))", asFUNCTION(sortBy)},
    };
    for (const auto& [declaration, function, convention] : methods)
        check(engine->RegisterObjectMethod("array<T>", declaration, function, convention),
              declaration);
}

void registerArrays(asIScriptEngine* engine)
{
    // Those that come with the language have to be there, since they clean up after themselves; but
    // scripts must not see them.
    engine->SetDefaultNamespace("hidden");
    engine->SetDefaultAccessMask(~SCRIPT_ACCESS);
    RegisterScriptArray(engine, false);
    engine->SetDefaultAccessMask(SCRIPT_ACCESS);
    engine->SetDefaultNamespace("");

    check(engine->RegisterObjectType("array<class T>", 0, asOBJ_REF | asOBJ_GC | asOBJ_TEMPLATE),
          "array");
    addBehaviours(engine);
    check(engine->RegisterFuncdef("bool array<T>::less(const T&in if_handle_then_const, "
                                  "const T&in if_handle_then_const)"),
          "less");
    addMethods(engine);
    check(engine->RegisterDefaultArrayType("array<T>"), "[]");
}

} // namespace HVKYXNodes
