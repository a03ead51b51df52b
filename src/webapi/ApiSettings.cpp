#include "webapi/ApiSettings.h"

#include "hv_utils/hvu_resources.h"

#include <QHash>
#include <QSettings>

namespace {

QHash<QString, QString> storedValues()
{
    const QSettings file(HVUtils::resourcesFolder() + "servers.ini", QSettings::IniFormat);
    QHash<QString, QString> values;
    for (const QString& key : file.allKeys()) values.insert(key, file.value(key).toString());
    return values;
}

QString value(const QString& key)
{
    static const QHash<QString, QString> stored = storedValues();
    const QString variable =
        "TESSARO_" + QString(key).replace('-', '_').replace('/', '_').toUpper();
    return qEnvironmentVariable(variable.toUtf8(), stored.value(key));
}

} // namespace

QString ApiSettings::contentServer()
{
    return value("content-server");
}

QString ApiSettings::textTo3DServer()
{
    return value("text-to-3d-server");
}

bool ApiSettings::hasServer()
{
    return !contentServer().isEmpty() || !textTo3DServer().isEmpty();
}

QString ApiSettings::appToken()
{
    return value("app-token");
}

QString ApiSettings::secretToken()
{
    return value("secret-token");
}

QString ApiSettings::cloudSecretToken()
{
    return value("cloud-secret-token");
}

QString ApiSettings::catalogueFolder()
{
    return qEnvironmentVariable("TESSARO_CATALOGUE", HVUtils::resourcesFolder() + "catalogue");
}

QString ApiSettings::sample(const QString& name)
{
    return value("sample/" + name);
}
