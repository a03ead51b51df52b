#pragma once

#include <QImage>
#include <QStringList>

/// The saved brush presets, one store for all brush tools, kept in the program's settings: each
/// preset under its name, its picture under the name with "_preview", the order in "preset_list".
class BrushTemplatesLoader
{
public:
    static BrushTemplatesLoader* instance();

    /// In the order in which they were saved.
    QStringList presetNameList() const;
    /// Whether a new preset can have this name without touching another preset or setting.
    bool isFree(const QString& name) const;
    /// Empty for an unknown name.
    QByteArray presetAt(const QString& name) const;
    QImage presetPreviewAt(const QString& name) const;
    /// False when the settings can't be written.
    bool savePreset(const QString& name, const QByteArray& data, const QImage& preview);
    void removePreset(const QString& name);

private:
    BrushTemplatesLoader() = default;
};
