#include "tools/select/SelectionMimeData.h"

#include "hv_utils/hvu_stream.h"

void SelectionMimeData::setPathData(const QPainterPath& path)
{
    QByteArray bytes;
    HVUtils::OutStream stream(&bytes);
    stream << path;
    setData(FormatString, bytes);
}

QPainterPath SelectionMimeData::pathData(const QMimeData* data)
{
    HVUtils::InStream stream(data->data(FormatString));
    return HVUtils::readPath(stream);
}
