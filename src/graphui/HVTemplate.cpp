#include "graphui/HVTemplate.h"

#include "graphui/HVAdjective.h"
#include "graphui/HVNGObject.h"
#include "hv_utils/hvu_base64.h"
#include "hv_utils/hvu_file.h"
#include "hv_utils/hvu_params.h"
#include "hv_utils/hvu_xml.h"
#include "nodes/hvn_nodegraph.h"
#include "style/HVStyleValues.h"

#include <QDir>
#include <QFile>
#include <QIcon>
#include <QSettings>
#include <QStandardPaths>

using HVNodes::Node;
using HVNodes::NodeGraph;

namespace {

constexpr char DEFAULT_SCRIPT[] = "void defaultScript( Instance &instance, "
                                  "DefaultScriptContext& context )\n"
                                  "{\n"
                                  "  //string text=\"\";\n"
                                  "\n"
                                  "  //context.setLanguage( text );\n"
                                  "}";
constexpr char INTERFACE_SEPARATOR[] = "::";
/// An editor has a field for each number of its parameter.
constexpr int MOST_FIELDS = 16;

/// A text and its attribute, where it stands in Base64.
struct TextField
{
    const char* attribute;
    QString HVTemplate::*text;
    bool isAnnounced = false;
};
constexpr TextField TEXTS[] = {
    {"name", &HVTemplate::name, true},
    {"alternativeNames", &HVTemplate::alternativeNames},
    {"type", &HVTemplate::type},
    {"timeFrom", &HVTemplate::timeFrom},
    {"timeTo", &HVTemplate::timeTo},
    {"version", &HVTemplate::version, true},
    {"style", &HVTemplate::style},
    {"tags", &HVTemplate::tags},
    {"uuid", &HVTemplate::uuid, true},
    {"createdBy", &HVTemplate::createdBy},
    {"description", &HVTemplate::description, true},
    {"defaultText", &HVTemplate::defaultText},
    {"defaultScript", &HVTemplate::defaultScript},
};

struct NumberField
{
    const char* attribute;
    int HVTemplate::*number;
};
constexpr NumberField NUMBERS[] = {
    {"iconQuality", &HVTemplate::iconQuality},
    {"positionModifier", &HVTemplate::positionModifier},
    {"embeddedPosition", &HVTemplate::embeddedPosition},
    {"defaultTextScriptMode", &HVTemplate::defaultTextScriptMode},
};

struct PointField
{
    const char* attribute; ///< followed by X, Y and Z
    float (HVTemplate::*point)[3];
};
constexpr PointField POINTS[] = {
    {"iconPosition", &HVTemplate::iconPosition},
    {"iconLooksAt", &HVTemplate::iconLooksAt},
    {"iconUpDirection", &HVTemplate::iconUpDirection},
};

QString axisName(const PointField& field, int axis)
{
    return QString(field.attribute) + "XYZ"[axis];
}

/// Nothing for values that files don't keep.
QString toAttribute(const QVariant& value)
{
    switch (value.typeId()) {
    case QMetaType::Bool:
        return value.toBool() ? "1" : "0";
    case QMetaType::Int:
        return QString::number(value.toInt());
    case QMetaType::Double:
        return QString::number(value.toDouble(), 'g', 17);
    case QMetaType::QString:
        return HVUtils::toBase64(value.toString());
    default:
        return {};
    }
}

QVariant fromAttribute(const QString& text)
{
    bool isNumber = false;
    const double number = text.toDouble(&isNumber);
    return isNumber ? QVariant(number) : QVariant(HVUtils::fromBase64(text));
}

HVAttribute loadAttribute(const QDomElement& element)
{
    HVAttribute attribute;
    // The last one counts. Large groups are not even made: a short file may ask for thousands.
    const QDomNodeList parameters = element.elementsByTagName("parameter");
    for (int i = parameters.size() - 1; i >= 0 && !attribute.parameter(); --i) {
        const QDomElement parameter = parameters.at(i).toElement();
        if (parameter.attribute("num_vals").toInt() > MOST_FIELDS) continue;
        attribute.setParameter(
            std::unique_ptr<HVUtils::Parameter>(HVUtils::createParameter(parameter)));
    }
    const QDomNamedNodeMap values = element.attributes();
    for (int i = 0; i < values.size(); ++i) {
        const QDomAttr value = values.item(i).toAttr();
        attribute.setValue(value.name(), fromAttribute(value.value()));
    }
    return attribute;
}

void storeAttribute(const HVAttribute& attribute, QDomDocument& document, QDomElement& parent)
{
    QDomElement element = document.createElement("attribute");
    parent.appendChild(element);
    const QMap<QString, QVariant>& values = attribute.values();
    for (auto value = values.begin(); value != values.end(); ++value) {
        const QString text = toAttribute(value.value());
        if (!text.isEmpty()) element.setAttribute(value.key(), text);
    }
    const HVUtils::Parameter* parameter = attribute.parameter();
    if (!parameter || attribute.type() != HVAttribute::NodeParameter) return;
    QDomElement child = document.createElement("parameter");
    element.appendChild(child);
    parameter->store(child, document);
}

std::unique_ptr<HVAdjective> loadAdjective(const QDomElement& element)
{
    auto adjective = std::make_unique<HVAdjective>();
    adjective->name = HVUtils::fromBase64(element.attribute("name"));
    adjective->groupName = HVUtils::fromBase64(element.attribute("groupName"));
    adjective->alternativeNames = HVUtils::fromBase64(element.attribute("alternativeNames"));
    const QDomNodeList attributes = element.elementsByTagName("attribute");
    for (int i = 0; i < attributes.size(); ++i)
        adjective->setAttribute(loadAttribute(attributes.at(i).toElement()));
    return adjective;
}

void storeAdjective(const HVAdjective& adjective, QDomDocument& document, QDomElement& parent)
{
    QDomElement element = document.createElement("adjective");
    parent.appendChild(element);
    element.setAttribute("groupName", HVUtils::toBase64(adjective.groupName));
    element.setAttribute("alternativeNames", HVUtils::toBase64(adjective.alternativeNames));
    element.setAttribute("name", HVUtils::toBase64(adjective.name));
    for (const HVAttribute& attribute : adjective.attributes())
        storeAttribute(attribute, document, element);
}

/// The nodes that a graph element describes, at all depths.
int storedNodes(const QDomElement& graph)
{
    int count = 0;
    QDomElement node = HVUtils::firstDescendant(graph, "nodes").firstChildElement();
    for (; !node.isNull(); node = node.nextSiblingElement())
        count += 1 + (node.tagName() == "graph" ? storedNodes(node) : 0);
    return count;
}

/// Where the icon of a template of one kind is kept: "materials" or "objects".
class IconFile
{
public:
    IconFile(const HVTemplate& owner, const QString& kind)
        : m_folder(HVTemplate::getStorageLocation() + "/templates/" + kind + "/")
        , m_uuid(HVUtils::isPlainFileName(owner.uuid) ? owner.uuid : QString())
    {
    }

    void save(const QPixmap& icon, const QString& version, bool isForced) const
    {
        if (m_uuid.isEmpty()) return;
        const bool isMissing = QFile::exists(m_folder + m_uuid) && !QFile::exists(path());
        if (!isForced && !isMissing && isCurrent(version)) return;
        QDir().mkpath(m_folder + "icons");
        if (icon.save(path())) QSettings().setValue(key(), version);
    }
    bool load(QPixmap* icon, const QString& version) const
    {
        if (m_uuid.isEmpty()) return false;
        if (isCurrent(version)) return icon->load(path());
        QFile::remove(path());
        return false;
    }

private:
    QString path() const { return m_folder + "icons/" + m_uuid + ".png"; }
    QString key() const { return "Icon_" + m_uuid; }
    bool isCurrent(const QString& version) const
    {
        const QSettings settings;
        return settings.contains(key()) && settings.value(key()).toString() == version;
    }

    QString m_folder;
    QString m_uuid;
};

void deleteInstance(HVNGObject** instance)
{
    HVNGObject* object = std::exchange(*instance, nullptr);
    if (!object) return;
    object->deleteUIItems();
    NodeGraph* around = object->graph()->parentGraph();
    delete object;
    if (!around) return;
    if (NodeGraph* parent = around->parentGraph())
        parent->removeNode(around);
    else
        delete around;
}

} // namespace

HVTemplate::HVTemplate(const QString& filePath)
    : filePath(filePath)
    , defaultScript(DEFAULT_SCRIPT)
{
}

HVTemplate::HVTemplate(const HVTemplate& other)
    : QObject()
{
    *this = other;
}

HVTemplate& HVTemplate::operator=(const HVTemplate& other)
{
    if (this == &other) return *this;
    for (const TextField& field : TEXTS) {
        this->*field.text = other.*field.text;
        if (field.isAnnounced) emit updated();
    }
    for (const NumberField& field : NUMBERS) this->*field.number = other.*field.number;
    for (const PointField& field : POINTS) std::copy_n(other.*field.point, 3, this->*field.point);
    iconViewAngle = other.iconViewAngle;
    iconCreationText = other.iconCreationText;
    interfaces = other.interfaces;
    isNotSaved = other.isNotSaved;
    filePath = other.filePath;
    materialInstance = objectInstance = nullptr;
    for (const auto& adjective : other.m_adjectives)
        m_adjectives.emplace_back(cloneAdjective(adjective.get()));
    return *this;
}

HVTemplate::~HVTemplate() = default;

QString HVTemplate::getStorageLocation()
{
    return QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + "/Tessaro";
}

QString HVTemplate::toBase64(const QString& text)
{
    return HVUtils::toBase64(text);
}

QString HVTemplate::fromBase64(const QString& encoded)
{
    return HVUtils::fromBase64(encoded);
}

void HVTemplate::store(QDomDocument& document, QDomElement& parent, int nodeId) const
{
    QDomElement element = document.createElement("template");
    for (const TextField& field : TEXTS)
        element.setAttribute(field.attribute, HVUtils::toBase64(this->*field.text));
    for (const NumberField& field : NUMBERS)
        element.setAttribute(field.attribute, this->*field.number);
    for (const PointField& field : POINTS)
        for (int axis = 0; axis < 3; ++axis)
            element.setAttribute(axisName(field, axis),
                                 HVUtils::toText((this->*field.point)[axis]));
    element.setAttribute("iconViewAngle", HVUtils::toText(iconViewAngle));
    element.setAttribute("iconCreationText", iconCreationText);
    if (!interfaces.isEmpty())
        element.setAttribute("interfaces", HVUtils::toBase64(interfaces.join(INTERFACE_SEPARATOR)));
    element.setAttribute("nodeid", nodeId);
    for (const auto& adjective : m_adjectives) storeAdjective(*adjective, document, element);
    parent.appendChild(element);
}

void HVTemplate::loadContent(const QDomElement& element)
{
    for (const TextField& field : TEXTS) {
        this->*field.text = HVUtils::fromBase64(element.attribute(field.attribute));
        if (field.isAnnounced) emit updated();
    }
    for (const NumberField& field : NUMBERS)
        this->*field.number = element.attribute(field.attribute).toInt();
    for (const PointField& field : POINTS)
        for (int axis = 0; axis < 3; ++axis)
            (this->*field.point)[axis] = element.attribute(axisName(field, axis)).toFloat();
    iconViewAngle = element.attribute("iconViewAngle").toFloat();
    iconCreationText = element.attribute("iconCreationText");
    // Older files only know whether there is a default text.
    if (!element.hasAttribute("defaultTextScriptMode"))
        defaultTextScriptMode = element.attribute("instantiateWithDefaultText").toInt() ? 1 : 0;
    if (element.hasAttribute("interfaces"))
        interfaces =
            HVUtils::fromBase64(element.attribute("interfaces")).split(INTERFACE_SEPARATOR);

    const QDomNodeList adjectives = element.elementsByTagName("adjective");
    for (int i = 0; i < adjectives.size(); ++i)
        m_adjectives.push_back(loadAdjective(adjectives.at(i).toElement()));
}

void HVTemplate::load(const NodeGraph*, const QDomElement& parent)
{
    const QDomElement element = parent.firstChildElement("template");
    if (!element.isNull()) loadContent(element);
}

NodeGraph* HVTemplate::loadNodeGraphFromFile(NodeGraph* target, bool readsTemplates, bool,
                                             bool keepsUids)
{
    const std::optional<QDomDocument> document = HVUtils::parsedXmlFile(filePath);
    if (!document) return nullptr;
    const QDomElement root = document->documentElement();

    QList<Node*> loaded;
    const int result = target->load(root, keepsUids, HVNodes::LoadNewConnections, &loaded);
    // Graphs inside stop at an unknown node without a word.
    if (result < 0 || loaded.size() != storedNodes(root)) {
        QList<Node*> own;
        for (Node* node : std::as_const(loaded))
            if (node->parentGraph() == target) own.append(node);
        for (Node* node : std::as_const(own)) target->removeNode(node);
        return nullptr;
    }
    if (readsTemplates) {
        const QDomNodeList templates = root.elementsByTagName("template");
        for (int i = 0; i < templates.size(); ++i) loadContent(templates.at(i).toElement());
    }
    for (const Node* node : std::as_const(loaded)) {
        if (!node->toNodeGraph()) continue;
        name = node->displayName();
        isGraphLoaded = true;
    }
    return loaded.isEmpty() ? nullptr : loaded.last()->toNodeGraph();
}

HVAdjective* HVTemplate::addAdjective()
{
    auto adjective = std::make_unique<HVAdjective>();
    adjective->setAttribute(HVAttribute());
    m_adjectives.push_back(std::move(adjective));
    return m_adjectives.back().get();
}

HVAdjective* HVTemplate::cloneAdjective(const HVAdjective* source)
{
    auto* adjective = new HVAdjective;
    for (const HVAttribute& attribute : source->attributes())
        adjective->setAttribute(attribute.clone());
    adjective->name = source->name;
    adjective->groupName = source->groupName;
    adjective->alternativeNames = source->alternativeNames;
    return adjective;
}

void HVTemplate::setMaterialIcon(const QPixmap& icon, const QString& iconVersion, bool isForced)
{
    materialIcon = icon;
    IconFile(*this, "materials").save(icon, iconVersion, isForced);
}

bool HVTemplate::loadMaterialIcon(const QString& iconVersion)
{
    return IconFile(*this, "materials").load(&materialIcon, iconVersion);
}

void HVTemplate::setObjectIcon(const QPixmap& icon, const QString& iconVersion, bool isForced)
{
    objectIcon = icon;
    IconFile(*this, "objects").save(icon, iconVersion, isForced);
    emit updated();
}

bool HVTemplate::loadObjectIcon(const QString& iconVersion)
{
    return IconFile(*this, "objects").load(&objectIcon, iconVersion);
}

void HVTemplate::applyNewMaterialIcon()
{
    constexpr QPoint BADGE(115, 70);
    QPixmap icon = materialIcon;
    const HVTemplate* shown = materialInstance->ownTemplate();
    if (shown && shown->isNotSaved && !icon.isNull())
        QPainter(&icon).drawPixmap(BADGE, HVStyleValues::pixmap("templatenotsaved"));
    materialInstance->applyNewMaterialIcon(icon);
}

void HVTemplate::deleteMaterialInstance()
{
    deleteInstance(&materialInstance);
}

void HVTemplate::deleteObjectInstance()
{
    deleteInstance(&objectInstance);
}
