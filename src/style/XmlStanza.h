#pragma once

#include "style/XmlTag.h"

#include <list>

class QXmlStreamWriter;

/// A node of an XML document: one element and its child nodes in document order. Children keep
/// their address while others are added.
class XmlStanza
{
public:
    XmlStanza();
    explicit XmlStanza(const XmlTag& tag);
    XmlStanza(const XmlStanza&) = default;
    XmlStanza& operator=(const XmlStanza&) = default;
    virtual ~XmlStanza() = default;

    XmlTag& tag() { return m_tag; }
    const XmlTag& tag() const { return m_tag; }
    std::list<XmlStanza>& childs() { return m_children; }
    const std::list<XmlStanza>& childs() const { return m_children; }
    XmlStanza& child(int index) { return *std::next(m_children.begin(), index); }
    const XmlStanza& child(int index) const { return *std::next(m_children.begin(), index); }

    XmlStanza* addChild(const XmlStanza& child);
    void setTag(const XmlTag& tag) { m_tag = tag; }
    void clear();

    /// Writes the node and everything below it; the caller opens and closes the document.
    void toXml(QXmlStreamWriter* writer) const;

private:
    XmlTag m_tag;
    std::list<XmlStanza> m_children;
};
