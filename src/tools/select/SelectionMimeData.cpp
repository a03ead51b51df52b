#include "tools/select/SelectionMimeData.h"

#include "hv_utils/hvu_stream.h"

SelectionMimeData::SelectionMimeData(const QImage& pixels, const TESelection& selection)
    : m_selection(selection)
{
    setImageData(pixels);
}

QStringList SelectionMimeData::formats() const
{
    return QMimeData::formats() + QStringList(FormatString);
}

QVariant SelectionMimeData::retrieveData(const QString& mimeType, QMetaType type) const
{
    if (mimeType != FormatString) return QMimeData::retrieveData(mimeType, type);
    QByteArray bytes;
    HVUtils::OutStream stream(&bytes);
    stream << m_selection.fullPath();
    return bytes;
}

TESelection SelectionMimeData::selectionIn(const QMimeData* data)
{
    if (const auto* own = qobject_cast<const SelectionMimeData*>(data)) return own->m_selection;
    HVUtils::InStream stream(data->data(FormatString));
    return {HVUtils::readPath(stream), 0};
}
