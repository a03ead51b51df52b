#include "hv_utils/hvu_resources.h"

#include <QCoreApplication>
#include <QDir>

QString HVUtils::resourcesFolder()
{
    return QDir::cleanPath(QCoreApplication::applicationDirPath() + "/../Resources") + '/';
}
