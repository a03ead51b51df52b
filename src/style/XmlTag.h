#pragma once

#include <QList>
#include <QString>

class QXmlStreamAttributes;

struct XmlAttribute
{
    QString name;
    QString value;
};

/// The attributes of one element, in document order. Looking up a missing one yields an attribute
/// with an empty value.
class XmlAttributes : public QList<XmlAttribute>
{
public:
    bool has(const QString& name) const;
    const XmlAttribute& attr(const QString& name) const;
    XmlAttribute& attr(const QString& name);
};

/// One element of an XML document, without its children.
class XmlTag
{
public:
    XmlTag() = default;
    XmlTag(const QString& name, const QString& text, const XmlAttributes& attributes);

    QString name() const { return m_name; }
    QString uri() const { return m_uri; }
    const QString& text() const { return m_text; }
    XmlAttributes& attrs() { return m_attributes; }
    const XmlAttributes& attrs() const { return m_attributes; }

    void setName(const QString& name) { m_name = name; }
    void setUri(const QString& uri) { m_uri = uri; }
    void setText(const QString& text) { m_text = text; }
    void addText(const QString& text) { m_text += text; }
    void addAttribute(const QString& name, const QString& value);

    /// Replaces the attributes; names keep their prefixes.
    void setAtts(const QXmlStreamAttributes& attributes);
    void clear();

private:
    QString m_name;
    QString m_text;
    XmlAttributes m_attributes;
    QString m_uri;
};
