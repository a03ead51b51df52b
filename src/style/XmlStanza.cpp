/*
 * Keeps an element tree by value, so copying or clearing a node takes its whole subtree along, and
 * writes it out recursively.
 */
#include "style/XmlStanza.h"

#include <QXmlStreamWriter>

XmlStanza::XmlStanza()
    : m_tag("", "", {})
{
}

XmlStanza::XmlStanza(const XmlTag& tag)
    : m_tag(tag)
{
}

XmlStanza* XmlStanza::addChild(const XmlStanza& child)
{
    // Points to the stored copy; later changes to the argument do not reach the tree.
    return &m_children.emplace_back(child);
}

void XmlStanza::clear()
{
    m_tag.clear();
    m_children.clear();
}

void XmlStanza::toXml(QXmlStreamWriter* writer) const
{
    writer->writeStartElement(m_tag.name());
    if (!m_tag.uri().isEmpty()) writer->writeDefaultNamespace(m_tag.uri());
    for (const XmlAttribute& attribute : m_tag.attrs())
        writer->writeAttribute(attribute.name, attribute.value);
    if (!m_tag.text().isEmpty()) writer->writeCharacters(m_tag.text());
    for (const XmlStanza& child : m_children) child.toXml(writer);
    writer->writeEndElement();
}
