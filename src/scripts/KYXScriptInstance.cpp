#include "scripts/KYXScriptInstance.h"

#include "scripts/ScriptParameters.h"

#include <angelscript/scriptarray.h>
#include <cstring>

using namespace AngelScript;

namespace HVKYXNodes {

static constexpr unsigned int MID_GREY = 0x808080;

namespace {

/// Adds types to an engine and says which of them it refuses.
class Registration
{
public:
    explicit Registration(asIScriptEngine* engine)
        : m_engine(engine)
    {
    }

    /// A type whose objects belong to the program.
    void addType(const char* name)
    {
        check(m_engine->RegisterObjectType(name, 0, asOBJ_REF | asOBJ_NOCOUNT), name);
        m_type = name;
    }
    /// A type whose objects scripts create and count.
    template <class T>
    void addCountedType(const char* name)
    {
        m_type = name;
        check(m_engine->RegisterObjectType(name, 0, asOBJ_REF), name);
        add(asBEHAVE_ADDREF, "void f()", asMETHOD(T, addRef), asCALL_THISCALL);
        add(asBEHAVE_RELEASE, "void f()", asMETHOD(T, release), asCALL_THISCALL);
        add(asBEHAVE_FACTORY, std::string(name) + "@ f()", asFUNCTION(T::create), asCALL_CDECL);
    }
    /// For the type that was added last, or another one.
    void method(const char* declaration, const asSFuncPtr& function, const char* type = nullptr)
    {
        check(m_engine->RegisterObjectMethod(type ? type : m_type, declaration, function,
                                             asCALL_THISCALL),
              declaration);
    }
    void property(const char* declaration, size_t offset)
    {
        check(m_engine->RegisterObjectProperty(m_type, declaration, int(offset)), declaration);
    }

private:
    void add(asEBehaviours behaviour, const std::string& declaration, const asSFuncPtr& function,
             asDWORD convention)
    {
        check(m_engine->RegisterObjectBehaviour(m_type, behaviour, declaration.c_str(), function,
                                                convention),
              declaration.c_str());
    }
    void check(int result, const char* declaration)
    {
        if (result < 0) qWarning("Scripts cannot use %s: %s", m_type, declaration);
    }

    asIScriptEngine* m_engine;
    const char* m_type = "";
};

} // namespace

void KYXScriptInstance::registerScriptFunctions(asIScriptEngine* engine)
{
    Registration add(engine);
    add.addCountedType<KYXListParameter>("ListParameter");
    add.method("void addListItem( string )", asMETHOD(KYXListParameter, addListItem));

    add.addCountedType<KYXScriptRgb>("Rgb");
    add.property("int red", asOFFSET(KYXScriptRgb, red));
    add.property("int green", asOFFSET(KYXScriptRgb, green));
    add.property("int blue", asOFFSET(KYXScriptRgb, blue));
    add.method("int min( void )", asMETHOD(KYXScriptRgb, minComponent));
    add.method("int max( void )", asMETHOD(KYXScriptRgb, maxComponent));

    using Params = ScriptParameters;
    add.addType("ParameterContainer");
    add.method("void addGroupBox( string id, string title )", asMETHOD(Params, addGroupBox));
    add.method("void addIntParameter( string id, string title, int value, int min, int max )",
               asMETHOD(Params, addIntParameter));
    add.method(
        "void addFloatParameter( string id, string title, float value, float min, float max )",
        asMETHOD(Params, addFloatParameter));
    add.method("void addListParameter( string id, string title, ListParameter@ )",
               asMETHOD(Params, addListParameter));
    add.method("void addCheckBoxParameter( string id, string title, int defaultValue )",
               asMETHOD(Params, addCheckBoxParameter));
    add.method("void addColorParameter( string id, string title, Rgb@ )",
               asMETHOD(Params, addColorParameter));

    using Self = KYXScriptInstance;
    add.addType("Instance");
    add.method("Rgb@ getSourcePixel( int, int )", asMETHOD(Self, getSourcePixel));
    add.method("int getSourceWidth( void )", asMETHOD(Self, getSourceWidth));
    add.method("int getSourceHeight( void )", asMETHOD(Self, getSourceHeight));
    add.method("int getIntParameterValue( const string &in )",
               asMETHOD(Self, getIntParameterValue));
    add.method("float getFloatParameterValue( const string &in )",
               asMETHOD(Self, getFloatParameterValue));
    add.method("Rgb@ getColorParameterValue( const string &in )",
               asMETHOD(Self, getColorParameterValue));
    add.method("int getListParameterValue( const string &in )",
               asMETHOD(Self, getListParameterValue));
    add.method("int getCheckBoxParameterValue( const string &in )",
               asMETHOD(Self, getCheckBoxParameterValue));
    add.method("bool containsNamed( const string &in )", asMETHOD(Self, containsNamed));
    add.method("int getNamedInt( const string &in )", asMETHOD(Self, getNamedInt));
    add.method("void setNamedInt( const string &in, int )", asMETHOD(Self, setNamedInt));
    add.method("float getNamedFloat( const string &in )", asMETHOD(Self, getNamedFloat));
    add.method("void setNamedFloat( const string &in, float )", asMETHOD(Self, setNamedFloat));
    add.method("double getNamedDouble( const string &in )", asMETHOD(Self, getNamedDouble));
    add.method("void setNamedDouble( const string &in, double )", asMETHOD(Self, setNamedDouble));
    add.method("int[]@ getNamedIntArray( const string &in )", asMETHOD(Self, getNamedIntArray));
    add.method("void setNamedIntArray( const string &in, int[] &array )",
               asMETHOD(Self, setNamedArray));
    add.method("float[]@ getNamedFloatArray( const string &in )",
               asMETHOD(Self, getNamedFloatArray));
    add.method("void setNamedFloatArray( const string &in, float[] &array )",
               asMETHOD(Self, setNamedArray));
    add.method("double[]@ getNamedDoubleArray( const string &in )",
               asMETHOD(Self, getNamedDoubleArray));
    add.method("void setNamedDoubleArray( const string &in, double[] &array )",
               asMETHOD(Self, setNamedArray));
    add.method("void debug( string )", asMETHOD(Self, debug));
}

KYXScriptInstance::KYXScriptInstance(const ScriptTask& task)
    : m_task(task)
    , m_script(task)
{
}

bool KYXScriptInstance::start(const KYXScriptInstance* first)
{
    if (first) {
        m_namedValues = first->m_namedValues;
        m_namedArrays = first->m_namedArrays;
    }
    if (!m_script.load()) return false;
    m_script.call(m_script.method("void onFilterStart( Instance &instance )"), this);
    m_getSample = m_script.method("Rgb@ getSample( Instance &instance, int x, int y )");
    return !m_script.mustEnd();
}

unsigned int KYXScriptInstance::getSample3(int x, int y)
{
    const void* color = m_script.call(m_getSample, this, x, y);
    return color ? static_cast<const KYXScriptRgb*>(color)->sample() : MID_GREY;
}

static KYXScriptRgb* newRgb(unsigned int color)
{
    KYXScriptRgb* rgb = KYXScriptRgb::create();
    rgb->red = int(color >> 16 & 0xFF);
    rgb->green = int(color >> 8 & 0xFF);
    rgb->blue = int(color & 0xFF);
    return rgb;
}

KYXScriptRgb* KYXScriptInstance::getSourcePixel(int x, int y)
{
    // Scripts that look at neighbours ask for some beyond the edges.
    const ScriptPictures& pictures = m_task.pictures;
    const int column = std::clamp(x, 0, pictures.size().width() - 1);
    return newRgb(pictures.source(std::clamp(y, 0, pictures.size().height() - 1))[column]);
}

int KYXScriptInstance::getSourceWidth() const
{
    return m_task.pictures.size().width();
}

int KYXScriptInstance::getSourceHeight() const
{
    return m_task.pictures.size().height();
}

KYXScriptRgb* KYXScriptInstance::getColorParameterValue(const std::string& name)
{
    return newRgb(param(name).color);
}

/// Scripts ask for every pixel, so the search has to be quick.
const ScriptValue& KYXScriptInstance::param(const std::string& name)
{
    const auto known = m_params.find(name);
    if (known != m_params.end()) return known->second;
    const auto value = m_task.job.values.constFind(QByteArray::fromStdString(name));
    const bool isThere = value != m_task.job.values.constEnd();
    if (!isThere) m_task.say(ScriptNews::UnknownParameter, QString::fromStdString(name));
    return m_params.emplace(name, isThere ? *value : ScriptValue()).first->second;
}

bool KYXScriptInstance::containsNamed(const std::string& name) const
{
    const QString key = QString::fromStdString(name);
    return m_namedValues.contains(key) || m_namedArrays.contains(key);
}

QVariant KYXScriptInstance::named(const std::string& name) const
{
    return m_namedValues.value(QString::fromStdString(name));
}

void KYXScriptInstance::setNamed(const std::string& name, const QVariant& value)
{
    m_namedValues[QString::fromStdString(name)] = value;
}

/// A copy of the stored array; empty when nothing or an array of another type is stored.
CScriptArray* KYXScriptInstance::namedArray(const std::string& name, const char* type,
                                            int elementType) const
{
    const auto stored = m_namedArrays.value(QString::fromStdString(name));
    const bool isUsable = stored && stored->elementType == elementType;
    CScriptArray* array = CScriptArray::Create(m_script.engine()->GetTypeInfoByDecl(type),
                                               isUsable ? stored->count : 0);
    if (isUsable && stored->count > 0 && array && array->GetSize() == asUINT(stored->count))
        std::memcpy(array->GetBuffer(), stored->data.data(), stored->data.size());
    return array;
}

CScriptArray* KYXScriptInstance::getNamedIntArray(const std::string& name) const
{
    return namedArray(name, "array<int>", asTYPEID_INT32);
}

CScriptArray* KYXScriptInstance::getNamedFloatArray(const std::string& name) const
{
    return namedArray(name, "array<float>", asTYPEID_FLOAT);
}

CScriptArray* KYXScriptInstance::getNamedDoubleArray(const std::string& name) const
{
    return namedArray(name, "array<double>", asTYPEID_DOUBLE);
}

void KYXScriptInstance::setNamedArray(const std::string& name, CScriptArray& array)
{
    auto stored = std::make_shared<KYXScriptArray>();
    stored->elementType = array.GetElementTypeId();
    stored->count = int(array.GetSize());
    const size_t elementSize = stored->elementType == asTYPEID_DOUBLE ? 8 : 4;
    const auto* elements =
        static_cast<const char*>(stored->count > 0 ? array.GetBuffer() : nullptr);
    stored->data.assign(elements, elements + elementSize * array.GetSize());
    m_namedArrays[QString::fromStdString(name)] = std::move(stored);
}

void KYXScriptInstance::debug(std::string text)
{
    m_task.say(ScriptNews::Debug, QString::fromStdString(text));
}

} // namespace HVKYXNodes
