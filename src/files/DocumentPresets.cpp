#include "files/DocumentPresets.h"

#include "hv_utils/SettingsKeys.h"
#include "hv_utils/hvu_resources.h"

#include <QBuffer>
#include <QFile>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

namespace {

SizeTemplate readTemplate(const QXmlStreamAttributes& attributes)
{
    const auto text = [&](const char* name) { return attributes.value(name).toString(); };
    return {text("menu_name"), QSize(text("width").toInt(), text("height").toInt()),
            text("category"), text("units")};
}

} // namespace

DocumentPresets* DocumentPresets::m_instance = nullptr;
const QString DocumentPresets::FILE_NAME = "/document_presets.xml";
const QString DocumentPresets::NAME_OF_CUSTOM_CATEGORY = QObject::tr("Custom presets");

DocumentPresets* DocumentPresets::instance()
{
    if (!m_instance) {
        m_instance = new DocumentPresets;
        m_instance->setupSourceSettings(HVUtils::resourcesFolder() + FILE_NAME);
    }
    return m_instance;
}

void DocumentPresets::setupSourceSettings(const QString& path)
{
    QFile file(path);
    if (file.open(QIODevice::ReadOnly)) readFromXML(&file, false);
    readCustomPresets();
}

void DocumentPresets::readCustomPresets()
{
    m_presets.removeIf([this](const SizeTemplate& preset) { return isCustomTemplate(preset); });
    m_categories.remove(NAME_OF_CUSTOM_CATEGORY);
    m_customPresets.clear();
    QByteArray custom = QSettings().value(SettingsKeys::SIZE_PRESETS).toByteArray();
    if (custom.isEmpty()) return;
    QBuffer buffer(&custom);
    buffer.open(QIODevice::ReadOnly);
    readFromXML(&buffer, true);
}

void DocumentPresets::readFromXML(QIODevice* device, bool custom)
{
    QXmlStreamReader reader(device);
    while (!reader.atEnd()) {
        if (reader.readNext() != QXmlStreamReader::StartElement || reader.name() != u"size")
            continue;
        const SizeTemplate preset = readTemplate(reader.attributes());
        if (!preset.isValid() || preset.width() < 0 || preset.height() < 0) continue;
        if (!m_presets.contains(preset)) {
            m_presets.append(preset);
            m_categories[preset.category()].append(preset.menuName());
        }
        if (custom) m_customPresets.append(preset);
    }
}

void DocumentPresets::writeToXML(QIODevice* device) const
{
    QXmlStreamWriter writer(device);
    writer.setAutoFormatting(true);
    writer.writeStartDocument();
    writer.writeStartElement("document");
    for (const SizeTemplate& preset : m_customPresets) {
        writer.writeEmptyElement("size");
        writer.writeAttribute("width", QString::number(preset.width()));
        writer.writeAttribute("height", QString::number(preset.height()));
        writer.writeAttribute("units", preset.units());
        writer.writeAttribute("menu_name", preset.menuName());
        writer.writeAttribute("category", preset.category());
    }
    writer.writeEndElement();
    writer.writeEndDocument();
}

SizeTemplate DocumentPresets::sizeTemplateAt(const QString& menuName) const
{
    const auto found =
        std::find_if(m_presets.crbegin(), m_presets.crend(),
                     [&](const auto& preset) { return preset.menuName() == menuName; });
    return found != m_presets.crend() ? *found : SizeTemplate({}, QSize(-1, -1), {}, QString());
}

bool DocumentPresets::isCustomTemplate(const SizeTemplate& preset) const
{
    return preset.category() == NAME_OF_CUSTOM_CATEGORY;
}

int DocumentPresets::addCustomPreset(const QString& menuName, const QSize& size,
                                     const QString& units)
{
    const SizeTemplate preset(menuName, size, NAME_OF_CUSTOM_CATEGORY, units);
    if (size.width() <= 0 || size.height() <= 0) return m_status = IncorrectData;
    readCustomPresets();
    if (m_presets.contains(preset)) return m_status = AlreadyExists;
    m_categories[NAME_OF_CUSTOM_CATEGORY].append(menuName);
    m_presets.append(preset);
    m_customPresets.append(preset);

    const QSettings::Status stored = storeCustomPresets();
    if (stored != QSettings::NoError) m_errorText = messageErrorByEnum(stored);
    return m_status = stored == QSettings::NoError ? Saved : SettingsError;
}

void DocumentPresets::removeCustomPreset(const QString& menuName, const QSize& size,
                                         const QString& units)
{
    const SizeTemplate preset(menuName, size, NAME_OF_CUSTOM_CATEGORY, units);
    readCustomPresets();
    m_categories[NAME_OF_CUSTOM_CATEGORY].removeOne(menuName);
    m_presets.removeOne(preset);
    m_customPresets.removeOne(preset);
    storeCustomPresets();
}

QSettings::Status DocumentPresets::storeCustomPresets() const
{
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    writeToXML(&buffer);
    QSettings settings;
    settings.setValue(SettingsKeys::SIZE_PRESETS, buffer.data());
    // Only writing tells whether the store takes it.
    settings.sync();
    return settings.status();
}

QString DocumentPresets::messageErrorByEnum(QSettings::Status status)
{
    switch (status) {
    case QSettings::AccessError:
        return QObject::tr("An access error occurred");
    case QSettings::FormatError:
        return QObject::tr("A format error occurred");
    default:
        return {};
    }
}
