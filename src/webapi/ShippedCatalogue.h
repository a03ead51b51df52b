#pragma once

#include <QHash>
#include <QVariant>

class AbstractApiMethod;

/// The graph filters and script nodes that ship with the program. It answers as the servers would:
/// with the lists, and with the content of one file. A filter's file says its name, version and
/// uuid in its template; a script node's has them in its first element but for the uuid, which is
/// the file's name without ending.
class ShippedCatalogue
{
public:
    explicit ShippedCatalogue(const QString& folder);
    static const ShippedCatalogue& instance();

    /// Invalid when the catalogue has no answer to the call.
    QVariant answer(const AbstractApiMethod& method) const;
    QVariant answer(const QString& call, const QString& uuid) const;

private:
    void add(const QString& path);

    QVariantMap m_filters;
    QVariantMap m_scripts;
    QHash<QString, QString> m_paths;
};
