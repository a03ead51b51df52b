#include "hv_utils/hvu_file.h"

#include <QSaveFile>

bool HVUtils::commit(QSaveFile* file)
{
    if (!file->flush() || file->error() != QFileDevice::NoError) file->cancelWriting();
    return file->commit();
}
