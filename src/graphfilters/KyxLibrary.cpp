#include "graphfilters/KyxLibrary.h"

#include "hv_utils/hvu_xml.h"

#include <QDir>

using HVKYXNodes::KYXScriptNode;

static ScriptPtr readScript(const QString& path)
{
    const std::optional<QDomDocument> document = HVUtils::parsedXmlFile(path);
    if (!document) return nullptr;
    const QDomElement root = document->documentElement();
    const auto text = [&root](const char* name) {
        return HVTemplate::fromBase64(root.attribute(name));
    };
    auto script = std::make_shared<KYXScriptNode>(QFileInfo(path).fileName());
    script->name = text("name");
    script->version = text("version");
    script->createdBy = text("createdBy");
    script->description = text("description");
    script->code = text("code");
    return script;
}

QString KyxLibrary::templatesLocation()
{
    return HVTemplate::getStorageLocation() + "/templates";
}

QString KyxLibrary::scriptsLocation()
{
    return HVTemplate::getStorageLocation() + "/scripts";
}

template <class T>
bool KyxLibrary::update(Files<T>* files, const QString& folder, T (*read)(const QString& path))
{
    bool isChanged = false;
    Files<T> found;
    for (const QFileInfo& info : QDir(folder).entryInfoList(QDir::Files | QDir::NoSymLinks)) {
        const QString name = info.fileName();
        const auto known = files->constFind(name);
        const bool isKnown = known != files->constEnd() && known->size == info.size() &&
                             known->time == info.lastModified();
        isChanged |= !isKnown;
        found.insert(name, isKnown ? *known
                                   : File<T>{info.lastModified(), info.size(),
                                             read(info.absoluteFilePath())});
    }
    isChanged |= found.size() != files->size();
    *files = std::move(found);
    return isChanged;
}

bool KyxLibrary::load()
{
    const bool hasNewScripts = update(&m_scripts, scriptsLocation(), readScript);
    return update(&m_templates, templatesLocation(), GraphFilter::fromTemplate) || hasNewScripts;
}

QList<GraphFilterPtr> KyxLibrary::filters(const QString& type) const
{
    QList<GraphFilterPtr> filters;
    for (const auto& file : m_templates)
        if (file.content && file.content->info().type == type) filters.append(file.content);
    std::stable_sort(filters.begin(), filters.end(),
                     [](const GraphFilterPtr& first, const GraphFilterPtr& second) {
                         return first->info().name.localeAwareCompare(second->info().name) < 0;
                     });
    return filters;
}

GraphFilterPtr KyxLibrary::findTemplateByUuid(const QString& uuid) const
{
    for (const auto& file : m_templates)
        if (file.content && !file.content->info().uuid.compare(uuid, Qt::CaseInsensitive))
            return file.content;
    return nullptr;
}

ScriptPtr KyxLibrary::findScriptByUuid(const QString& uuid) const
{
    for (const auto& file : m_scripts)
        if (file.content && !file.content->uuid.compare(uuid, Qt::CaseInsensitive))
            return file.content;
    return nullptr;
}
