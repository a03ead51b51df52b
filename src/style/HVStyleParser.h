#pragma once

#include "style/XmlStanza.h"

#include <QStringList>

#include <map>
#include <memory>

class HVStyleConfig;
class HVTagParser;
class QIODevice;

/// Reads a style file into the style table. Elements nest into groups whose ids make up the dotted
/// keys; value elements become typed values; links copy earlier values; includes pull in further
/// files of the resources folder.
class HVStyleParser
{
public:
    /// How the root element is called; any other name does as well.
    static const QString TAG_ROOT;

    HVStyleParser();
    ~HVStyleParser();

    /// With `ignoreErrors`, value elements that make no sense and includes without a path are
    /// skipped; everything else still fails.
    bool load(const QString& fileName, HVStyleConfig& config, bool ignoreErrors);

    /// Why the last load failed; empty when the file could not be opened.
    QString errorString() const { return m_error; }

    /// The entries below `stanza`, their keys starting with `prefix`.
    bool parse(const XmlStanza& stanza, const QString& prefix, HVStyleConfig& config);

    void createSubParsers();
    void destroySubParsers();

private:
    bool readTree(QIODevice* file);
    bool parseEntry(const XmlStanza& entry, const QString& key, HVStyleConfig& config);
    bool include(const XmlStanza& entry, HVStyleConfig& config);
    bool fail(const QString& error);

    QString m_error;
    bool m_ignoreErrors = false;
    std::map<QString, std::unique_ptr<HVTagParser>> m_parsers;
    XmlStanza m_tree;
    QStringList m_openFiles; // this file and those that include it
};
