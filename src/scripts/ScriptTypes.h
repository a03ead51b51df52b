#pragma once

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

namespace HVKYXNodes {

/// What scripts hold by counted references. An engine belongs to one thread at a time, so that the
/// count needs no lock.
template <class T>
class ScriptObject
{
public:
    static T* create() { return new T; }
    void addRef() { ++m_references; }
    void release()
    {
        if (--m_references == 0) delete static_cast<T*>(this);
    }

private:
    int m_references = 1;
};

/// Gives a reference that a script handed over back at the end of the scope.
struct ScriptRelease
{
    template <class T>
    void operator()(T* object) const
    {
        object->release();
    }
};
template <class T>
using ScriptHandle = std::unique_ptr<T, ScriptRelease>;

/// The scripts' "Rgb". They may hold any number; samples take the low byte.
class KYXScriptRgb : public ScriptObject<KYXScriptRgb>
{
public:
    int minComponent() const { return std::min({red, green, blue}); }
    int maxComponent() const { return std::max({red, green, blue}); }
    unsigned int sample() const
    {
        return unsigned(red & 0xFF) << 16 | unsigned(green & 0xFF) << 8 | unsigned(blue & 0xFF);
    }

    int red = 0;
    int green = 0;
    int blue = 0;
};

/// The scripts' "ListParameter": the choices of a list.
class KYXListParameter : public ScriptObject<KYXListParameter>
{
public:
    void addListItem(std::string item) { items.push_back(std::move(item)); }

    std::vector<std::string> items;
};

/// The elements of an array that a script stored under a name.
struct KYXScriptArray
{
    int elementType = 0;
    int count = 0;
    std::vector<char> data;
};

} // namespace HVKYXNodes
