#include "style/HVStyleParser.h"

#include "hv_utils/hvu_resources.h"
#include "hv_utils/hvu_variant.h"
#include "style/HVStyleConfig.h"
#include "style/HVTagParser.h"

#include <QDebug>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QXmlStreamReader>

namespace {

/// Enters a folder and returns to the former one at the end of the scope.
class CurrentFolder
{
public:
    explicit CurrentFolder(const QString& folder)
        : m_former(QDir::currentPath())
    {
        QDir::setCurrent(m_former + "/" + folder);
    }
    ~CurrentFolder() { QDir::setCurrent(m_former); }

private:
    const QString m_former;
};

} // namespace

const QString HVStyleParser::TAG_ROOT = "hvstyle";

HVStyleParser::HVStyleParser() = default;

HVStyleParser::~HVStyleParser() = default;

bool HVStyleParser::load(const QString& fileName, HVStyleConfig& config, bool ignoreErrors)
{
    const QString path = HVUtils::resourcesFolder() + fileName;
    if (m_openFiles.contains(fileName)) {
        fail(QString("Style file '%1' includes itself").arg(fileName));
        qDebug() << "Parsing styles failed: " << m_error;
        return false;
    }
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly | QIODevice::Text)) {
        qDebug() << "Can't open file " << path;
        return false;
    }
    if (!readTree(&file)) {
        qDebug() << "Parsing xml file failed: " << m_error;
        return false;
    }
    if (m_parsers.empty()) createSubParsers();
    m_ignoreErrors = ignoreErrors;
    m_openFiles.append(fileName);
    const bool good = parse(m_tree, "", config);
    m_openFiles.removeLast();
    if (!good) qDebug() << "Parsing styles failed: " << m_error;
    return good;
}

bool HVStyleParser::readTree(QIODevice* file)
{
    m_tree.clear();
    std::vector<XmlStanza*> open;
    QXmlStreamReader reader(file);
    while (!reader.atEnd()) {
        switch (reader.readNext()) {
        case QXmlStreamReader::StartElement: {
            XmlStanza* node = open.empty() ? &m_tree : open.back()->addChild(XmlStanza());
            node->tag().setName(reader.qualifiedName().toString());
            node->tag().setUri(reader.namespaceUri().toString());
            node->tag().setAtts(reader.attributes());
            open.push_back(node);
            break;
        }
        case QXmlStreamReader::EndElement:
            open.pop_back();
            break;
        default:
            break;
        }
    }
    if (!reader.hasError()) return true;
    return fail(QString("Fatal error [line %1, column %2]: %3")
                    .arg(reader.lineNumber())
                    .arg(reader.columnNumber())
                    .arg(reader.errorString()));
}

bool HVStyleParser::parse(const XmlStanza& stanza, const QString& prefix, HVStyleConfig& config)
{
    for (const XmlStanza& entry : stanza.childs()) {
        const QString id = entry.tag().attrs().attr("id").value;
        const QString dot = prefix.isEmpty() || id.isEmpty() ? "" : ".";
        if (!parseEntry(entry, prefix + dot + id, config)) return false;
    }
    return true;
}

bool HVStyleParser::parseEntry(const XmlStanza& entry, const QString& key, HVStyleConfig& config)
{
    const QString name = entry.tag().name();
    const QString source = entry.tag().attrs().attr("defined").value;
    if (!source.isEmpty())
        return config.copy(source, key) ||
               fail(QString("Link to predefined variable '%1', but not found").arg(source));
    if (name == "include") return include(entry, config);

    const auto parser = m_parsers.find(name);
    if (parser == m_parsers.end()) return parse(entry, key, config);

    const QVariant value = parser->second->parse(entry, config);
    if (HVUtils::isEmptyVariant(value))
        return m_ignoreErrors || fail(QString("Error parsing tag '%1'").arg(name));
    config.add(key, value);
    return true;
}

bool HVStyleParser::include(const XmlStanza& entry, HVStyleConfig& config)
{
    const QFileInfo file(entry.tag().attrs().attr("filepath").value);
    if (file.filePath().isEmpty())
        return m_ignoreErrors || fail("Tag 'include' required an attribute 'filepath'.");

    // Every style file lies in the resources folder: the path's folder only serves the pictures
    // that the file names without a prefix.
    const CurrentFolder folder(file.dir().path());
    HVStyleParser parser;
    parser.m_openFiles = m_openFiles;
    return parser.load(file.fileName(), config, m_ignoreErrors) || fail(parser.errorString());
}

bool HVStyleParser::fail(const QString& error)
{
    m_error = error;
    return false;
}

void HVStyleParser::createSubParsers()
{
    m_parsers["prefix"] = std::make_unique<HVTagPrefixParser>();
    m_parsers["size"] = std::make_unique<HVTagSizeParser>();
    m_parsers["font"] = std::make_unique<HVTagFontParser>();
    m_parsers["color"] = std::make_unique<HVTagColorParser>();
    m_parsers["pen"] = std::make_unique<HVTagPenParser>();
    m_parsers["linear_gradient"] = std::make_unique<HVTagLinearGradientParser>();
    m_parsers["image"] = std::make_unique<HVTagImageParser>();
    m_parsers["connect_line"] = std::make_unique<HVTagConnectingLineParser>();
    m_parsers["bool"] = std::make_unique<HVTagBoolParser>();
}

void HVStyleParser::destroySubParsers()
{
    m_parsers.clear();
}
