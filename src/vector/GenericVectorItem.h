#pragma once

#include <QAbstractGraphicsShapeItem>
#include <QDataStream>

/// An item of a vector overlay that can be stored: its class id names its class in the stream, its
/// own fields follow.
class GenericVectorItem : public QAbstractGraphicsShapeItem
{
public:
    explicit GenericVectorItem(QGraphicsItem* parent = nullptr)
        : QAbstractGraphicsShapeItem(parent)
    {
    }

    virtual QString classId() const = 0;
    virtual void serialize(QDataStream& stream) = 0;
    virtual void deserialize(QDataStream& stream) = 0;
};

inline QDataStream& operator<<(QDataStream& stream, GenericVectorItem* item)
{
    item->serialize(stream);
    return stream;
}

inline QDataStream& operator>>(QDataStream& stream, GenericVectorItem* item)
{
    item->deserialize(stream);
    return stream;
}
