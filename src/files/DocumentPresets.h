#pragma once

#include "files/SizeTemplate.h"

#include <QList>
#include <QMap>
#include <QSettings>
#include <QStringList>

class QIODevice;

/// The program's store of document size presets: the built-in ones of a file in the resources
/// folder and the user's own ones, kept in the settings. Made on first use.
class DocumentPresets
{
public:
    enum Status { Saved = 0, SettingsError = 1, AlreadyExists = 2, IncorrectData = 3 };

    static DocumentPresets* instance();

    /// Category to the menu names filed under it.
    QMap<QString, QStringList> allPresets() const { return m_categories; }
    /// The preset of that name, the last one when there are several; an invalid one when there is
    /// none.
    SizeTemplate sizeTemplateAt(const QString& menuName) const;

    int addCustomPreset(const QString& menuName, const QSize& size, const QString& units);
    void removeCustomPreset(const QString& menuName, const QSize& size, const QString& units);
    /// Outcome of the last addCustomPreset().
    int statusOperation() const { return m_status; }
    bool isCustomTemplate(const SizeTemplate& preset) const;

    void readFromXML(QIODevice* device, bool custom);
    void writeToXML(QIODevice* device) const;
    void setupSourceSettings(const QString& path);
    static QString messageErrorByEnum(QSettings::Status status);

private:
    friend class DocumentPresetsTest;
    DocumentPresets() = default;
    /// Also before each change, since another window may have changed them.
    void readCustomPresets();
    QSettings::Status storeCustomPresets() const;

    static DocumentPresets* m_instance;
    static const QString FILE_NAME;
    static const QString NAME_OF_CUSTOM_CATEGORY;

    QMap<QString, QStringList> m_categories;
    QList<SizeTemplate> m_presets;
    QList<SizeTemplate> m_customPresets;
    QString m_errorText;
    int m_status = Saved;
};
