#include "webapi/ShippedCatalogue.h"

#include "hv_utils/hvu_base64.h"
#include "hv_utils/hvu_file.h"
#include "hv_utils/hvu_xml.h"
#include "webapi/AbstractApiMethod.h"
#include "webapi/ApiSettings.h"

#include <QDir>

ShippedCatalogue::ShippedCatalogue(const QString& folder)
{
    for (const QFileInfo& file : QDir(folder).entryInfoList(QDir::Files, QDir::Name))
        add(file.filePath());
}

const ShippedCatalogue& ShippedCatalogue::instance()
{
    static const ShippedCatalogue catalogue(ApiSettings::catalogueFolder());
    return catalogue;
}

void ShippedCatalogue::add(const QString& path)
{
    const auto document = HVUtils::parsedXmlFile(path);
    if (!document) return;
    const QDomElement top = document->documentElement();
    const bool isScript = top.hasAttribute("code");
    const QDomElement record = isScript ? top : HVUtils::firstDescendant(top, "template");
    const auto text = [&record](const char* name) {
        return HVUtils::fromBase64(record.attribute(name));
    };
    const QString uuid = isScript ? QFileInfo(path).completeBaseName() : text("uuid");
    const QVariantMap entry{{"version", text("version")}, {"id", uuid}, {"uuid", uuid}};
    (isScript ? m_scripts : m_filters).insert(text("name"), entry);
    m_paths.insert(uuid, path);
}

QVariant ShippedCatalogue::answer(const AbstractApiMethod& method) const
{
    return answer(method.methodName(), method.params().value("uuid").value);
}

QVariant ShippedCatalogue::answer(const QString& call, const QString& uuid) const
{
    const auto content = [&](const QString& record) -> QVariant {
        if (!m_paths.contains(uuid)) return {};
        const QString text = QString::fromUtf8(HVUtils::contentOf(m_paths.value(uuid)));
        return QVariantMap{{record, QVariantMap{{"xml_content", text}}}};
    };
    if (call == "get_available_kyxen") return m_filters;
    if (call == "get_available_kyx_script_nodes") return m_scripts;
    if (call == "download_kyxen_xml_content") return content("live_kyxen");
    if (call == "download_kyx_script_xml_content") return content("kyx_script_node");
    return {};
}
