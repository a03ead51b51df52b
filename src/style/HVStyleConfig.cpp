#include "style/HVStyleConfig.h"

#include "style/HVStyleParser.h"

#include <QDebug>

HVStyleConfig HVStyleConfig::m_instance;

bool HVStyleConfig::initialize(const QString& fileName, HVStyleParser* parser, bool ignoreErrors)
{
    return parser->load(fileName, m_instance, ignoreErrors);
}

bool HVStyleConfig::copy(const QString& from, const QString& to)
{
    const auto source = m_values.constFind(from);
    if (source == m_values.constEnd()) return false;
    add(to, QVariant(*source));
    return true;
}

QVariant HVStyleConfig::find(const QString& key, QMetaType wanted) const
{
    const auto found = m_values.constFind(key);
    if (found == m_values.constEnd()) {
        qDebug() << QString("Key '%1' not found").arg(key);
        return {};
    }
    if (wanted != QMetaType::fromType<QVariant>() && !found->canConvert(wanted))
        qDebug() << QString("Can't convert '%1::%2' to requested type")
                        .arg(QLatin1String(found->typeName()), key);
    return *found;
}
