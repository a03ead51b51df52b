#pragma once

#include <QMap>
#include <QVariant>

#include <memory>

namespace HVUtils {
class Parameter;
}

/// One thing that a template lets people change in its graph: named values, and for a parameter of
/// a node the editor of a copy of it. Copies of an attribute share the editor, which is made when
/// it is first asked for and goes with the last of them.
class HVAttribute
{
public:
    enum Type {
        NodeParameter = 0,
        DisconnectNodes = 1,
        DeleteNode = 2,
        TransformScript = 3,
        Variable = 4,
        ConnectNodes = 5,
        AddNode = 6
    };

    explicit HVAttribute(Type type = NodeParameter);

    Type type() const;
    QString uuid() const;
    /// Forgets everything but the uuid and the index.
    void setType(Type type);
    void setName(const QString& name) { setValue("name", name); }

    /// The editor (HVParamAtom) and its parameter are the values "atom" and "atom_parameter", both
    /// void*.
    bool contains(const QString& key) const;
    QVariant value(const QString& key, const QVariant& fallback = {}) const;
    /// The two pointers cannot be set this way.
    void setValue(const QString& key, const QVariant& value);
    /// All values but the two pointers.
    const QMap<QString, QVariant>& values() const { return m_values; }

    /// Null when the attribute has no editor.
    HVUtils::Parameter* parameter() const;
    void setParameter(std::unique_ptr<HVUtils::Parameter> parameter);

    /// A copy with an editor of its own.
    HVAttribute clone() const;

private:
    class Editor;

    QMap<QString, QVariant> m_values;
    std::shared_ptr<Editor> m_editor;
};
