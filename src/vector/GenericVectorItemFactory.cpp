/*
 * Keeps a table from class ids to makers, which static entries fill and createObject() looks up.
 */
#include "vector/GenericVectorItemFactory.h"

#include <QHash>

namespace {

QHash<QString, GenericVectorItemFactory::Maker>& makers()
{
    // Made at the first call, so entries in other source files can register in any order of static
    // initialization.
    static QHash<QString, GenericVectorItemFactory::Maker> table;
    return table;
}

} // namespace

GenericVectorItemFactory::Entry::Entry(const QString& classId, Maker maker)
{
    makers().insert(classId, maker);
}

GenericVectorItem* GenericVectorItemFactory::createObject(const QString& classId)
{
    const Maker maker = makers().value(classId);
    return maker ? maker() : nullptr;
}
