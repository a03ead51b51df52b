#pragma once

#include <QString>

class GenericVectorItem;

/// Makes empty overlay items from their class ids, for reading overlays. An item class enters
/// itself into the table from its own source file:
///     static const GenericVectorItemFactory::Entry entry("GridItem",
///         []() -> GenericVectorItem* { return new GridItem(nullptr); });
class GenericVectorItemFactory
{
public:
    using Maker = GenericVectorItem* (*)();

    struct Entry
    {
        Entry(const QString& classId, Maker maker);
    };

    /// A new item that the caller owns; null when no class has this id.
    static GenericVectorItem* createObject(const QString& classId);
};
