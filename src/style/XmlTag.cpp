/*
 * Stores an element's name, text and attributes; lookups go through the list from the front, so
 * the first of two equal names is found.
 */
#include "style/XmlTag.h"

#include <QXmlStreamAttributes>

bool XmlAttributes::has(const QString& name) const
{
    return std::any_of(begin(), end(), [&](const XmlAttribute& a) { return a.name == name; });
}

const XmlAttribute& XmlAttributes::attr(const QString& name) const
{
    static const XmlAttribute missing{"", ""};
    const auto found =
        std::find_if(begin(), end(), [&](const XmlAttribute& a) { return a.name == name; });
    return found == end() ? missing : *found;
}

XmlAttribute& XmlAttributes::attr(const QString& name)
{
    static XmlAttribute missing;
    const auto found =
        std::find_if(begin(), end(), [&](const XmlAttribute& a) { return a.name == name; });
    if (found != end()) return *found;
    // Callers can write through the returned reference, so the shared placeholder is emptied at
    // each miss. What is written to it never becomes an attribute of the element, and the next
    // miss wipes it; addAttribute() is the way to add one.
    missing = {"", ""};
    return missing;
}

XmlTag::XmlTag(const QString& name, const QString& text, const XmlAttributes& attributes)
    : m_name(name)
    , m_text(text)
    , m_attributes(attributes)
{
}

void XmlTag::addAttribute(const QString& name, const QString& value)
{
    m_attributes.append({name, value});
}

void XmlTag::setAtts(const QXmlStreamAttributes& attributes)
{
    m_attributes.clear();
    for (const QXmlStreamAttribute& attribute : attributes)
        addAttribute(attribute.qualifiedName().toString(), attribute.value().toString());
}

void XmlTag::clear()
{
    *this = XmlTag();
}
