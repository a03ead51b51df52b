#include "tools/paint/BrushTemplatesLoader.h"

#include "hv_utils/SettingsKeys.h"

#include <QRegularExpression>
#include <QSettings>

#include <algorithm>

namespace {

QString previewKey(const QString& name)
{
    return name + "_preview";
}

} // namespace

BrushTemplatesLoader::BrushTemplatesLoader()
    : m_names(QSettings().value(SettingsKeys::BRUSH_PRESETS).toStringList())
{
}

BrushTemplatesLoader* BrushTemplatesLoader::instance()
{
    static BrushTemplatesLoader loader;
    return &loader;
}

bool BrushTemplatesLoader::isFree(const QString& name) const
{
    // Slashes make groups, and removing a key removes the group below it.
    const QString key = name.split(QRegularExpression("[/\\\\]"), Qt::SkipEmptyParts).join('/');
    if (key.isEmpty()) return false;
    const auto disturbs = [&key](const QString& other) {
        return other == key || other == previewKey(key) || other.startsWith(key + '/') ||
               key.startsWith(other + '/');
    };
    const auto isPreset = [&key](const QString& preset) { return preset.trimmed() == key; };
    const QStringList stored = QSettings().allKeys();
    return std::none_of(m_names.begin(), m_names.end(), isPreset) &&
           std::none_of(stored.begin(), stored.end(), disturbs) &&
           std::none_of(std::begin(SettingsKeys::ALL), std::end(SettingsKeys::ALL), disturbs);
}

QByteArray BrushTemplatesLoader::presetAt(const QString& name) const
{
    return QSettings().value(name).toByteArray();
}

QImage BrushTemplatesLoader::presetPreviewAt(const QString& name) const
{
    return QSettings().value(previewKey(name)).value<QImage>();
}

void BrushTemplatesLoader::savePreset(const QString& name, const QByteArray& data,
                                      const QImage& preview)
{
    m_names.append(name);
    QSettings settings;
    settings.setValue(name, data);
    settings.setValue(SettingsKeys::BRUSH_PRESETS, m_names);
    settings.setValue(previewKey(name), preview);
}

void BrushTemplatesLoader::removePreset(const QString& name)
{
    m_names.removeOne(name);
    QSettings settings;
    settings.setValue(SettingsKeys::BRUSH_PRESETS, m_names);
    settings.remove(name);
    settings.remove(previewKey(name));
}
