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

BrushTemplatesLoader* BrushTemplatesLoader::instance()
{
    static BrushTemplatesLoader loader;
    return &loader;
}

/// Read each time: the program may run twice.
QStringList BrushTemplatesLoader::presetNameList() const
{
    return QSettings().value(SettingsKeys::BRUSH_PRESETS).toStringList();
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
    const QStringList presets = presetNameList();
    const QStringList stored = QSettings().allKeys();
    return std::none_of(presets.begin(), presets.end(), isPreset) &&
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

bool BrushTemplatesLoader::savePreset(const QString& name, const QByteArray& data,
                                      const QImage& preview)
{
    QSettings settings;
    settings.setValue(name, data);
    settings.setValue(SettingsKeys::BRUSH_PRESETS, presetNameList() << name);
    settings.setValue(previewKey(name), preview);
    // Only writing tells whether the store takes it.
    settings.sync();
    return settings.status() == QSettings::NoError;
}

void BrushTemplatesLoader::removePreset(const QString& name)
{
    QStringList names = presetNameList();
    names.removeOne(name);
    QSettings settings;
    settings.setValue(SettingsKeys::BRUSH_PRESETS, names);
    settings.remove(name);
    settings.remove(previewKey(name));
}
