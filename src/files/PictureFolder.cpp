#include "files/PictureFolder.h"

#include "hv_utils/SettingsKeys.h"

#include <QDir>
#include <QFileInfo>
#include <QRegularExpression>
#include <QSettings>
#include <QStandardPaths>

namespace {

/// Mail programs and archives lay there what they open, and delete it later with all that lies
/// beside it.
bool isTemporary(const QDir& folder)
{
    const auto placeOf = [](const QString& path) {
        return QFileInfo(path).canonicalFilePath() + "/";
    };
    const QString place = placeOf(folder.path());
    // A live system's home may itself lie in such a folder: only what is below it counts.
    const QString home = placeOf(QDir::homePath());
    const qsizetype start = place.startsWith(home) ? home.size() : 1;
    const QString cache = QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation);
    for (const QString& top : {placeOf(QDir::tempPath()), placeOf("/var/tmp"), placeOf(cache)})
        if (top.size() > start && place.startsWith(top)) return true;
    // Some programs have their own, and so has each one in a container: ~/.claws-mail/mimetmp,
    // ~/.var/app/NAME/cache, ~/Downloads/thunderbird.tmp.
    static const QRegularExpression names("(/\\..*(cache|tmp)|\\.tmp)/");
    return names.match(place, start - 1).hasMatch();
}

} // namespace

void PictureFolder::remember(const QString& picture)
{
    const QFileInfo file(picture);
    QSettings settings;
    settings.setValue(SettingsKeys::IMAGE_PATH, file.absoluteFilePath());
    if (!isTemporary(file.dir()))
        settings.setValue(SettingsKeys::LASTING_IMAGE_PATH, file.absoluteFilePath());
}

QString PictureFolder::forSaving(const QString& name)
{
    const QSettings settings;
    // Mere names may begin with a slash.
    const QString own = name.lastIndexOf('/') > 0 ? name : QString();
    for (const QString& path : {own, settings.value(SettingsKeys::IMAGE_PATH).toString(),
                                settings.value(SettingsKeys::LASTING_IMAGE_PATH).toString()})
        if (const QFileInfo file(path);
            file.isAbsolute() && file.dir().exists() && !isTemporary(file.dir()))
            return file.absolutePath();
    return QDir::homePath();
}
