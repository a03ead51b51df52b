#include "hv_utils/hvu_variant.h"

#include <QBitmap>
#include <QImage>
#include <QPixmap>
#include <QSize>

namespace HVUtils {

bool isEmptyVariant(const QVariant& value)
{
    switch (value.typeId()) {
    case QMetaType::UnknownType:
        return true;
    case QMetaType::QString:
        return value.toString().isNull();
    case QMetaType::QByteArray:
        return value.toByteArray().isNull();
    case QMetaType::QSize:
        return value.toSize().isNull();
    case QMetaType::QSizeF:
        return value.toSizeF().isNull();
    case QMetaType::QPixmap:
        return value.value<QPixmap>().isNull();
    case QMetaType::QBitmap:
        return value.value<QBitmap>().isNull();
    case QMetaType::QImage:
        return value.value<QImage>().isNull();
    default:
        return value.isNull();
    }
}

} // namespace HVUtils
