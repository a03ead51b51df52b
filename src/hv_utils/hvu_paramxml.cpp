/*
 * Writes parameters into XML elements and reads them back. store() and load() handle what the
 * kinds share under the parameter's lock, then hand the value to storeSpecific() and
 * loadSpecific(), which rely on that lock and take none themselves. Pictures and file contents
 * travel apart from the values, as compressed base64 text in "data" elements; a picture can take
 * its bytes only after load() has read its size and format. A free parameter also stores its kind,
 * label and limits or items, from which createParameter() builds it before load() fills it.
 */
#include "hv_utils/hvu_base64.h"
#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_params.h"
#include "hv_utils/hvu_stream.h"
#include "hv_utils/hvu_xml.h"

#include <QDebug>
#include <QDomDocument>
#include <QFile>

#include <cmath>

namespace HVUtils {

static QString toText(int value)
{
    return QString::number(value);
}

/// Without the characters that XML cannot hold: one of them would make the whole file unreadable.
static QString withoutControls(QString text)
{
    // Tab, line feed and carriage return are the only characters below the space that XML 1.0
    // allows; U+FFFE and U+FFFF are barred too.
    return text.removeIf([](QChar c) {
        return (c < ' ' && c != '\t' && c != '\n' && c != '\r') || c.unicode() >= 0xfffe;
    });
}

// Text that is no number gives 0, but "inf" and "nan" are read as such, so callers have to deal
// with both.
static void parse(const QString& text, float* value)
{
    *value = text.toFloat();
}

// Text such as "1.5" or a number too large for an int gives 0.
static void parse(const QString& text, int* value)
{
    *value = text.toInt();
}

/// An empty attribute counts as missing; `value` stays then.
template <class T>
static bool readAttribute(const QDomElement& element, const QString& name, T* value)
{
    const QString text = element.attribute(name);
    if (text.isEmpty()) return false;
    // The result tells that the attribute was there, not that it held a number: "abc" sets the
    // value to 0 and still returns true.
    parse(text, value);
    return true;
}

int Parameter::store(QDomElement& element, QDomDocument& document) const
{
    const ParamType kind = type();
    // Held through storeSpecific(), so that frame, value and keys in the file come from the same
    // moment.
    const QReadLocker locker(&m_lock);
    element.setAttribute("name", withoutControls(m_name));
    if (!m_userDescription.isEmpty())
        element.setAttribute("user_desc", withoutControls(m_userDescription));
    if (!m_owner) {
        element.setAttribute("type", int(kind));
        element.setAttribute("ui_text", withoutControls(m_uiText));
    }
    element.setAttribute("flags", m_displayFlags);
    if (supportsKeyframes()) element.setAttribute("frame_num", m_currentFrame);
    return storeSpecific(element, document);
}

int Parameter::load(const QDomElement& element)
{
    int frame = 0;
    {
        // The braces release the lock before setCurrentFrame(), which is called without it: the
        // lock must not be held when change callbacks run.
        const QWriteLocker locker(&m_lock);
        m_userDescription = element.attribute("user_desc");
        // Missing flags leave the present ones, whereas a missing description clears the old one.
        readAttribute(element, "flags", &m_displayFlags);
        if (supportsKeyframes()) readAttribute(element, "frame_num", &frame);
        // Kinds without keys end at frame 0 here, whatever the element says.
        m_currentFrame = frame;
        if (loadSpecific(element) < 0) return -1;
    }
    setCurrentFrame(frame);
    return 0;
}

template <class T>
int NumGroupParameter<T>::storeSpecific(QDomElement& element, QDomDocument& document) const
{
    // Only createNumGroup() needs the count; an owned group already has its own.
    if (!container()) element.setAttribute("num_vals", m_count);
    element.setAttribute("min", toText(m_minimum));
    element.setAttribute("max", toText(m_maximum));
    element.setAttribute("def", toText(m_default));
    storeValues(element, m_values);
    for (const NumGroupKey<T>& key : m_keys.keys()) {
        QDomElement child = document.createElement("keyframe");
        element.appendChild(child);
        child.setAttribute("frame_num", key.m_frame_num);
        storeValues(child, key.values.data());
    }
    return 0;
}

template <class T>
void NumGroupParameter<T>::storeValues(QDomElement& element, const T* values) const
{
    // A single number is stored as "value", three as "value0", "value1" and "value2". loadValues()
    // chooses the names by the same count, so both must change together.
    if (m_count == 1) element.setAttribute("value", toText(values[0]));
    for (int i = 0; i < m_count && m_count > 1; ++i)
        element.setAttribute("value" + QString::number(i), toText(values[i]));
}

/// Returns how many values the element holds; the others stay as they are.
template <class T>
int NumGroupParameter<T>::loadValues(const QDomElement& element, T* values) const
{
    // Returns 1 or 0, so that the calls can be summed. Only numbers that the element holds pass
    // through sanitized().
    const auto readValue = [&](const QString& name, T* value) {
        if (!readAttribute(element, name, value)) return 0;
        *value = sanitized(*value);
        return 1;
    };
    if (m_count == 1) return readValue("value", values);
    int found = 0;
    for (int i = 0; i < m_count; ++i) found += readValue("value" + QString::number(i), &values[i]);
    return found;
}

template <class T>
int NumGroupParameter<T>::loadSpecific(const QDomElement& element)
{
    // The code fixes a proper range, files the others.
    if (!(m_minimum < m_maximum)) {
        // Runs for a minimum at or above the maximum and, because the comparison is negated, for a
        // NaN bound. A group built in code with the range 0 to 10 ignores a stored range of 5 to
        // 8.
        readAttribute(element, "min", &m_minimum);
        readAttribute(element, "max", &m_maximum);
        readAttribute(element, "def", &m_default);
        // Only NaN differs from itself; such a default becomes 0.
        if (m_default != m_default) m_default = {};
    }
    // The values must come before the keys, because loadKeys() fills the gaps of a key from
    // m_values.
    loadValues(element, m_values);
    loadKeys(element);
    return 0;
}

template <class T>
void NumGroupParameter<T>::loadKeys(const QDomElement& element)
{
    std::vector<NumGroupKey<T>> keys;
    // Counts the numbers that keys leave out: a key that names one of four adds 3. The limit is
    // checked before each key, so the one that crosses it is kept and the rest are dropped. A
    // group of 262144 numbers, the most allowed, thus gets at most two empty keys.
    qint64 missing = 0;
    QDomElement child = element.firstChildElement("keyframe");
    // Keys without values cost a file nothing, but memory here.
    for (; !child.isNull() && missing <= MAXIMUM_COUNT;
         child = child.nextSiblingElement("keyframe")) {
        // Starts as a copy of the group's values, which stand wherever the child names none.
        // Without "frame_num" the key lies at frame 0.
        NumGroupKey<T> key{0, std::vector<T>(m_values, m_values + m_count)};
        readAttribute(child, "frame_num", &key.m_frame_num);
        missing += m_count - loadValues(child, key.values.data());
        keys.push_back(std::move(key));
    }
    m_keys.assign(std::move(keys));
}

// The header declares both groups as extern templates, so other files don't instantiate their
// members. The bodies of these five stand here, hence they must be instantiated here; a new member
// template body in this file needs a line too.
#define STORE_GROUPS_OF(T)                                                                         \
    template int NumGroupParameter<T>::storeSpecific(QDomElement&, QDomDocument&) const;           \
    template void NumGroupParameter<T>::storeValues(QDomElement&, const T*) const;                 \
    template int NumGroupParameter<T>::loadSpecific(const QDomElement&);                           \
    template int NumGroupParameter<T>::loadValues(const QDomElement&, T*) const;                   \
    template void NumGroupParameter<T>::loadKeys(const QDomElement&);
STORE_GROUPS_OF(float)
STORE_GROUPS_OF(int)
#undef STORE_GROUPS_OF

/// Both colours and their keys have these four parts.
template <class Rgba>
static void storeRgba(QDomElement& element, const Rgba& color)
{
    element.setAttribute("r", toText(color.red));
    element.setAttribute("g", toText(color.green));
    element.setAttribute("b", toText(color.blue));
    element.setAttribute("a", toText(color.alpha));
}

template <class Rgba>
static void loadRgba(const QDomElement& element, Rgba* color)
{
    constexpr float BRIGHTEST = std::numeric_limits<float>::max();
    const auto load = [&](const char* name, float* part, float largest) {
        float value = *part;
        // A missing part stays as it is. Negative numbers and NaN fail the comparison and become
        // 0, infinity becomes the largest float, and an alpha of 1.5 becomes 1.
        if (readAttribute(element, name, &value)) *part = value > 0 ? std::min(value, largest) : 0;
    };
    load("r", &color->red, BRIGHTEST);
    load("g", &color->green, BRIGHTEST);
    load("b", &color->blue, BRIGHTEST);
    load("a", &color->alpha, 1.0f);
}

int ColorParameter::storeSpecific(QDomElement& element, QDomDocument& document) const
{
    storeRgba(element, *m_value);
    for (const ColorKey& key : m_keys.keys()) {
        QDomElement child = document.createElement("keyframe");
        element.appendChild(child);
        child.setAttribute("frame_num", key.m_frame_num);
        storeRgba(child, key);
    }
    return 0;
}

int ColorParameter::loadSpecific(const QDomElement& element)
{
    // An element without "a" means an opaque colour, not the alpha held before; the other parts
    // keep their values when missing.
    m_value->alpha = 1.0f;
    loadRgba(element, m_value);
    std::vector<ColorKey> keys;
    QDomElement child = element.firstChildElement("keyframe");
    for (; !child.isNull(); child = child.nextSiblingElement("keyframe")) {
        // Parts that the child lacks come from the defaults of the key, opaque black, not from the
        // current colour.
        ColorKey key;
        loadRgba(child, &key);
        if (readAttribute(child, "frame_num", &key.m_frame_num)) keys.push_back(key);
    }
    m_keys.assign(std::move(keys));
    return 0;
}

int ListParameter::storeSpecific(QDomElement& element, QDomDocument&) const
{
    // The items are needed only by createList(); an owned list has them from its constructor.
    if (!container()) {
        element.setAttribute("num_items", int(m_items.size()));
        for (int i = 0; i < m_items.size(); ++i) {
            element.setAttribute("item_id" + QString::number(i), m_items[i].id);
            element.setAttribute("item_name" + QString::number(i),
                                 withoutControls(m_items[i].name));
        }
    }
    // The id is stored rather than the index, so the choice survives a change in the order of the
    // items.
    if (m_current >= 0) element.setAttribute("value", m_items[m_current].id);
    return 0;
}

int ListParameter::loadSpecific(const QDomElement& element)
{
    int id = 0;
    // A missing value and an unknown id both give -1; the selection then stays as it was.
    const int index = readAttribute(element, "value", &id) ? indexOf(id) : -1;
    if (index < 0) return -1;
    select(index);
    return 0;
}

int StringParameter::storeSpecific(QDomElement& element, QDomDocument&) const
{
    // Base64 also carries characters that XML cannot hold, so the text needs no withoutControls().
    element.setAttribute("value", toBase64(*m_value));
    return 0;
}

int StringParameter::loadSpecific(const QDomElement& element)
{
    *m_value = fromBase64(element.attribute("value"));
    return 0;
}

static QDomElement appendDataElement(QDomElement& section, QDomDocument& document,
                                     const QString& owner)
{
    QDomElement data = document.createElement("data");
    // A QDomElement is a handle to a shared node, so what is added to it after this call still
    // lands in the document.
    section.appendChild(data);
    data.setAttribute("owner", owner);
    return data;
}

int StringParameter::embedData(QDomElement& section, QDomDocument& document) const
{
    // Copied once, so that the check and the reading use the same name even if the parameter
    // changes in between.
    const QString fileName = value();
    if (!m_isFileName || !QFile::exists(fileName)) return 0;
    QDomElement data = appendDataElement(section, document, name());
    // If the file cannot be opened, this returns -1 and the data element stays without text, which
    // loadBinaryData() passes over.
    return storeBinaryData(document, data, fileName);
}

/// Plain texts have no file. A short one in their name could unpack to gigabytes.
int StringParameter::parseEmbeddedData(const QDomElement& data)
{
    if (!m_isFileName) return 0;
    const QWriteLocker locker(&m_lock);
    return loadBinaryData(data, m_embeddedData);
}

/// The first button is the highest bit in use, the last one bit 0.
int ButtonGroupParameter::storeSpecific(QDomElement& element, QDomDocument&) const
{
    unsigned int pressed = 0;
    // Three buttons with the first and the last pressed give 1, then 2, then 5.
    for (const Item& item : m_items) pressed = pressed * 2 + (item.pressed ? 1 : 0);
    element.setAttribute("pressed", pressed);
    return 0;
}

int ButtonGroupParameter::loadSpecific(const QDomElement& element)
{
    // A missing or unreadable number counts as 0 and releases all buttons.
    unsigned int pressed = element.attribute("pressed").toUInt();
    // Goes backwards, since bit 0 belongs to the last button; 5 presses the third, releases the
    // second and presses the first.
    for (auto item = m_items.rbegin(); item != m_items.rend(); ++item, pressed >>= 1)
        item->pressed = pressed & 1;
    return 0;
}

int ImageParameter::storeSpecific(QDomElement& element, QDomDocument&) const
{
    // Only the shape is stored here; the pixels go through embedData().
    element.setAttribute("width", m_image->width());
    element.setAttribute("height", m_image->height());
    element.setAttribute("format", int(m_image->format()));
    return 0;
}

int ImageParameter::loadSpecific(const QDomElement& element)
{
    *m_image = QImage();
    int width = 0;
    int height = 0;
    int format = 0;
    const bool isComplete = readAttribute(element, "width", &width) &&
                            readAttribute(element, "height", &height) &&
                            readAttribute(element, "format", &format);
    // Format 0 is QImage's invalid format. Size and format are kept together or not at all, and
    // parseEmbeddedData() refuses the bytes without them.
    const bool isUsable = isComplete && width > 0 && height > 0 && format > 0;
    m_width = isUsable ? width : 0;
    m_height = isUsable ? height : 0;
    m_format = isUsable ? format : -1;
    return 0;
}

int ImageParameter::embedData(QDomElement& section, QDomDocument& document) const
{
    const QReadLocker locker(&m_lock);
    if (m_image->isNull()) return 0;
    QDomElement data = appendDataElement(section, document, name());
    // Takes the whole buffer with the padding at the line ends, which parseEmbeddedData() counts
    // as well.
    return storeBinaryData(document, data, m_image->constBits(), int(m_image->sizeInBytes()));
}

/// The bytes come first: a size that they don't bear out never takes memory.
int ImageParameter::parseEmbeddedData(const QDomElement& data)
{
    const QWriteLocker locker(&m_lock);
    if (m_width <= 0 || m_height <= 0 || m_format <= 0) {
        qDebug() << "unexpected embedded image data";
        return -1;
    }
    QByteArray bytes;
    // A format or size that fails here leaves the bytes empty, which ends in the error below.
    if (m_format < QImage::NImageFormats && isUsableImageSize({m_width, m_height}))
        loadBinaryData(data, bytes);
    const auto format = QImage::Format(m_format);
    // Empty bytes give 0 without asking for the pixel format, as the format number may be out of
    // range then.
    const qint64 bitsPerLine =
        bytes.isEmpty() ? 0 : qint64(m_width) * QImage::toPixelFormat(format).bitsPerPixel();
    // QImage pads each line to 32 bits. A line of 5 pixels with 24 bits has 120 bits, which makes
    // 4 words or 16 bytes; 3 such lines need 48.
    const qint64 expected = (bitsPerLine + 31) / 32 * 4 * m_height;
    QImage image;
    if (expected > 0 && expected == bytes.size()) image = QImage(m_width, m_height, format);
    // Compares with the size that QImage really took, since the copy below writes exactly as many
    // bytes as were read.
    if (image.isNull() || image.sizeInBytes() != bytes.size()) {
        qDebug() << "embedded image data loading error";
        return -1;
    }
    // Fills a local image first, so that the parameter's picture is replaced only once the pixels
    // are complete.
    std::copy(bytes.begin(), bytes.end(), image.bits());
    *m_image = image;
    return 0;
}

template <class T>
static Parameter* createNumGroup(const QDomElement& element)
{
    int count = 0;
    T minimum{};
    T maximum{};
    T defaultValue{};
    readAttribute(element, "num_vals", &count);
    readAttribute(element, "min", &minimum);
    readAttribute(element, "max", &maximum);
    readAttribute(element, "def", &defaultValue);
    if (defaultValue != defaultValue) defaultValue = {};
    // A missing count is still 0 and is refused here too. The check has to precede the
    // constructor, which takes memory for that many numbers.
    if (count < 1 || count > NumGroupParameter<T>::MAXIMUM_COUNT) return nullptr;
    // Without storage from a creator the group uses its own buffer. The final 1 is ParamEnabled,
    // which load() replaces with the stored flags.
    return new NumGroupParameter<T>(element.attribute("name"), element.attribute("ui_text"),
                                    nullptr, nullptr, count, minimum, maximum, defaultValue, false,
                                    1);
}

static Parameter* createList(const QDomElement& element)
{
    constexpr int MOST_ITEMS = 999;
    int count = 0;
    readAttribute(element, "num_items", &count);
    if (count < 1 || count > MOST_ITEMS) return nullptr;
    QList<ListItem> items(count);
    for (int i = 0; i < count; ++i) {
        readAttribute(element, "item_id" + QString::number(i), &items[i].id);
        items[i].name = element.attribute("item_name" + QString::number(i));
    }
    // The first id serves as the default until load() selects the stored one. The constructor
    // copies the items, so the local list may go.
    return new ListParameter(element.attribute("name"), element.attribute("ui_text"), nullptr,
                             nullptr, items.constData(), count, items.first().id, 1);
}

static Parameter* createOfType(int type, const QDomElement& element)
{
    const QString name = element.attribute("name");
    const QString uiText = element.attribute("ui_text");
    switch (type) {
    case FloatGroupParamType:
        return createNumGroup<float>(element);
    case IntGroupParamType:
    // A check box is a group of whole numbers, so both kinds share one way.
    case BoolParamType:
        return createNumGroup<int>(element);
    case ColorParamType:
        return new ColorParameter(name, uiText, nullptr, nullptr, 1);
    case ListParamType:
        return createList(element);
    case StringParamType:
        return new StringParameter(name, uiText, nullptr, nullptr, false, 1);
    // Group boxes, file names, button groups and pictures end here, like unknown numbers.
    default:
        return nullptr;
    }
}

Parameter* createParameter(const QDomElement& element)
{
    int type = 0;
    if (!readAttribute(element, "type", &type)) {
        qDebug() << "createParameter() failure, type attribute not found";
        return nullptr;
    }
    // Takes only what the constructor needs; load() reads value, flags and keys from the same
    // element afterwards. Null also stands for a count out of range, which is logged with the same
    // message.
    Parameter* parameter = createOfType(type, element);
    if (parameter)
        parameter->load(element);
    else
        qDebug() << "createParameter() failure, parameter type " << type << "is not supported";
    return parameter;
}

int storeBinaryData(QDomDocument& document, QDomElement& element, const QByteArray& data,
                    bool compress)
{
    // Tests for null, not for empty: an empty array that is not null is stored.
    if (data.isNull()) return -1;
    const QByteArray bytes = compress ? qCompress(data, 9) : data;
    // Base64 is plain ASCII, so Latin-1 loses nothing.
    element.appendChild(document.createTextNode(QString::fromLatin1(bytes.toBase64())));
    return 0;
}

int storeBinaryData(QDomDocument& document, QDomElement& element, const unsigned char* data,
                    int length)
{
    // Compressed already, hence false: loadBinaryData() unpacks only once.
    return storeBinaryData(document, element, qCompress(data, length, 9), false);
}

int storeBinaryData(QDomDocument& document, QDomElement& element, const QString& fileName)
{
    QFile file(fileName);
    if (!file.open(QIODevice::ReadOnly)) return -1;
    return storeBinaryData(document, element, file.readAll(), true);
}

int loadBinaryData(const QDomElement& element, QByteArray& data)
{
    const QByteArray text = element.text().toLatin1();
    if (text.isEmpty()) return 0;
    // The limit for unpacked data is that of the largest image, and it holds for embedded files as
    // well. Failure shows only as empty data, since the result is 0 either way.
    data = uncompressed(QByteArray::fromBase64(text), largestImageMemory()).value_or(QByteArray());
    return 0;
}

} // namespace HVUtils
