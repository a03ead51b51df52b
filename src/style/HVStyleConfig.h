#pragma once

#include <QHash>
#include <QString>
#include <QVariant>

class HVStyleParser;

/// The look of the whole interface: one table from dotted keys ("MenuItem.backgroundColor") to
/// colours, pens, gradients, fonts, sizes, pictures, folders and switches. It is filled once at
/// start from the style file and only read afterwards, on the GUI thread.
class HVStyleConfig
{
public:
    static HVStyleConfig* instance() { return &m_instance; }

    /// Fills the one table from a file of the resources folder. On failure the parser has the
    /// reason, and what was read before it stays.
    bool initialize(const QString& fileName, HVStyleParser* parser, bool ignoreErrors);

    /// The value of a key, converted to T. A missing key or another type is logged and gives T().
    template <class T>
    T value(const QString& key) const
    {
        return qvariant_cast<T>(find(key, QMetaType::fromType<T>()));
    }

    bool contains(const QString& key) const { return m_values.contains(key); }
    void add(const QString& key, const QVariant& value) { m_values.insert(key, value); }

    /// Stores a copy of one key's value under another; false when there is none.
    bool copy(const QString& from, const QString& to);

    /// Pictures and fonts must not outlive the application object: empty the table at the end of
    /// main.
    void clear() { m_values.clear(); }

private:
    QVariant find(const QString& key, QMetaType wanted) const;

    static HVStyleConfig m_instance;

    QHash<QString, QVariant> m_values;
};
