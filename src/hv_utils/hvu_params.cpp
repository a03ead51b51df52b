/*
 * Implements typed settings whose values live either in storage the caller supplies or inside the
 * parameter itself. The number, colour, list and string setters compare and change the value under
 * the write lock, then release it and call notifyUpdate(), which runs the callbacks of the owner
 * and of the referencing containers. Number groups and colours can also be animated: a sorted key
 * list holds at most one key per frame, and setCurrentFrame() works out the value for a frame and
 * passes it through the ordinary setter. That setter also writes a changed value into the key at
 * the current frame, if there is one.
 */
#include "hv_utils/hvu_params.h"

#include "hv_utils/hvu_paramcontainer.h"

#include <QDebug>

#include <algorithm>
#include <cmath>

namespace HVUtils {

static void runCallbacks(IParameterContainer* container, Parameter* parameter)
{
    // A copy: callbacks may register others.
    const QList<ParameterCallback> callbacks = container->paramCallbacks();
    for (const ParameterCallback& callback : callbacks)
        if (callback.function) callback.function(container, parameter, callback.userData);
}

Parameter::Parameter(const QString& name, const QString& uiText, IParameterContainer* owner,
                     int displayFlags)
    : m_name(name)
    , m_uiText(uiText)
    , m_owner(owner)
    , m_displayFlags(displayFlags)
{
}

Parameter::~Parameter()
{
    // The loop walks a copy, so it stays valid if dereferenceParam() leads back to
    // removeRefContainer() and shortens m_references.
    const QList<IParameterContainer*> references = m_references;
    for (IParameterContainer* container : references) {
        if (container)
            container->dereferenceParam(this);
        else
            qDebug() << "Parameter" << m_name << "has NULL referencing container";
    }
}

// Call this without holding m_lock: callbacks run on this thread and may read the parameter, which
// takes the lock again. The owner's callbacks run before those of the referencing containers.
void Parameter::notifyUpdate()
{
    if (m_owner) runCallbacks(m_owner, this);
    // Copied because a callback may add or remove references while the loop runs.
    const QList<IParameterContainer*> references = m_references;
    for (IParameterContainer* container : references) {
        if (container)
            runCallbacks(container, this);
        else
            qDebug() << "Parameter" << m_name << "has NULL referencing container";
    }
}

void Parameter::addRefContainer(IParameterContainer* container)
{
    Q_ASSERT(container);
    // Duplicates are kept: a container added twice gets its callbacks run twice per update, and
    // needs two removals, since removeOne() drops a single entry.
    m_references.append(container);
}

void Parameter::removeRefContainer(IParameterContainer* container)
{
    Q_ASSERT(container);
    m_references.removeOne(container);
}

QString Parameter::userDescription() const
{
    const QReadLocker locker(&m_lock);
    return m_userDescription;
}

void Parameter::setUserDescription(const QString& text)
{
    const QWriteLocker locker(&m_lock);
    m_userDescription = text;
}

int Parameter::currentFrame() const
{
    const QReadLocker locker(&m_lock);
    return m_currentFrame;
}

int Parameter::displayFlags() const
{
    const QReadLocker locker(&m_lock);
    return m_displayFlags;
}

/// Called with the write lock held, which it releases.
void Parameter::changeDisplayFlags(int flags)
{
    const bool changes = flags != m_displayFlags;
    m_displayFlags = flags;
    // Unlocking comes before notifying so that a callback can call displayFlags() or a setter
    // without blocking on this thread's own lock.
    m_lock.unlock();
    if (changes) notifyUpdate();
}

void Parameter::setDisplayFlags(int flags)
{
    m_lock.lockForWrite();
    // Only the three lowest bits can be set here, so 9 is stored as 1. The lock taken above is
    // released inside changeDisplayFlags().
    changeDisplayFlags(flags & 7);
}

void Parameter::setDisplayFlagOne(int bits)
{
    m_lock.lockForWrite();
    const int added = m_displayFlags & bits & 7 ? 0 : bits & 7;
    changeDisplayFlags(m_displayFlags | added);
}

void Parameter::setDisplayFlagZero(int bits)
{
    m_lock.lockForWrite();
    // Masking before inverting means bits above the lowest three are left alone. With flags 7 and
    // bits 2, the result is 5.
    changeDisplayFlags(m_displayFlags & ~(bits & 7));
}

int Parameter::embedData(QDomElement&, QDomDocument&) const
{
    return 0;
}

int Parameter::parseEmbeddedData(const QDomElement&)
{
    return 0;
}

int Parameter::storeSpecific(QDomElement&, QDomDocument&) const
{
    return 0;
}

int Parameter::loadSpecific(const QDomElement&)
{
    return 0;
}

// The frame check comes first, so a key lying beyond the owner's frame count is not reported.
bool Parameter::isKeyframe(int frame) const
{
    return isUsableFrame(frame) && keyframes().contains(frame);
}

// Returns a snapshot, which later key changes do not affect. Parameters without a key list give an
// empty one.
QList<int> Parameter::keyframes() const
{
    const QReadLocker locker(&m_lock);
    return m_keyList ? m_keyList->frames() : QList<int>();
}

int Parameter::setKeyframeAt(int)
{
    return 0;
}

// Returns 0 without doing anything if the parameter has no key list, and -1 if the frame is out of
// range or holds no key.
int Parameter::deleteKeyframe(int frame)
{
    if (!m_keyList) return 0;
    if (!isUsableFrame(frame)) return -1;
    {
        const QWriteLocker locker(&m_lock);
        if (!m_keyList->remove(frame)) return -1;
    }
    // Runs after the block has released the lock, because setCurrentFrame() takes it for writing
    // itself. Applying the same frame again brings the value into line with the keys that are
    // left.
    setCurrentFrame(currentFrame());
    return 0;
}

// A key already at the target frame is replaced. Moving a key onto its own frame, or from a frame
// without a key, gives -1.
int Parameter::moveKeyframe(int from, int to)
{
    if (!m_keyList) return 0;
    if (!isUsableFrame(from) || !isUsableFrame(to)) return -1;
    {
        const QWriteLocker locker(&m_lock);
        if (!m_keyList->move(from, to)) return -1;
    }
    setCurrentFrame(currentFrame());
    return 0;
}

// Stores the frame unchecked, which is enough for values that do not depend on it. The number and
// colour versions check the range and recompute the value.
int Parameter::setCurrentFrame(int frame)
{
    const QWriteLocker locker(&m_lock);
    m_currentFrame = frame;
    return 0;
}

// Frames count from 0, so an owner with 100 frames allows 0 to 99. Without an owner there is no
// upper limit.
bool Parameter::isUsableFrame(int frame) const
{
    return frame >= 0 && (!m_owner || frame < m_owner->numFrames());
}

// Binary search for the first key at or after the frame, or the end if there is none. It relies on
// m_keys being sorted by frame, which insert(), move() and assign() preserve.
template <class Key>
typename std::vector<Key>::iterator KeyframeList<Key>::firstFrom(int frame)
{
    return std::lower_bound(m_keys.begin(), m_keys.end(), frame,
                            [](const Key& key, int frame) { return key.m_frame_num < frame; });
}

template <class Key>
Key* KeyframeList<Key>::at(int frame)
{
    const auto key = firstFrom(frame);
    // The search may land on a later key, so the frame has to be compared as well. The returned
    // pointer is valid only until the list next changes.
    return key != m_keys.end() && key->m_frame_num == frame ? &*key : nullptr;
}

template <class Key>
QList<int> KeyframeList<Key>::frames() const
{
    QList<int> frames;
    for (const Key& key : m_keys) frames.append(key.m_frame_num);
    return frames;
}

template <class Key>
bool KeyframeList<Key>::insert(Key key)
{
    // An existing key is never overwritten here. Callers that want to replace one must remove it
    // first, as move() does.
    if (at(key.m_frame_num)) return false;
    // std::move() is only a cast, so key.m_frame_num can still be read whichever argument is
    // evaluated first.
    m_keys.insert(firstFrom(key.m_frame_num), std::move(key));
    return true;
}

template <class Key>
bool KeyframeList<Key>::remove(int frame)
{
    if (!at(frame)) return false;
    m_keys.erase(firstFrom(frame));
    return true;
}

template <class Key>
bool KeyframeList<Key>::move(int from, int to)
{
    if (from == to || !at(from)) return false;
    // The key is taken out by value before any removal, since erasing shifts the elements that
    // at() points to.
    Key key = std::move(*at(from));
    remove(from);
    // Clears the target frame, as insert() would otherwise refuse and the moved key would be lost.
    remove(to);
    key.m_frame_num = to;
    return insert(std::move(key));
}

// Accepts keys in any order and restores the list's rules: no negative frames, ascending order,
// one key per frame. Of several keys for one frame, the last one given wins.
template <class Key>
void KeyframeList<Key>::assign(std::vector<Key> keys)
{
    std::erase_if(keys, [](const Key& key) { return key.m_frame_num < 0; });
    // std::unique() keeps the first of equal neighbours, so reversing before a stable sort puts
    // the latest duplicate in front. Frames 5a, 3, 5b become 5b, 3, 5a, then 3, 5b, 5a, and
    // finally 3, 5b.
    std::reverse(keys.begin(), keys.end());
    std::stable_sort(keys.begin(), keys.end(),
                     [](const Key& a, const Key& b) { return a.m_frame_num < b.m_frame_num; });
    const auto end = std::unique(keys.begin(), keys.end(), [](const Key& a, const Key& b) {
        return a.m_frame_num == b.m_frame_num;
    });
    keys.erase(end, keys.end());
    m_keys = std::move(keys);
}

// Finds the keys on either side of a frame, with null where there is none. For keys at 10 and 20,
// frame 5 gives null and 10, frame 15 gives 10 and 20, and frame 25 gives 20 and null. A frame
// with its own key gives that key twice.
template <class Key>
std::pair<const Key*, const Key*> KeyframeList<Key>::around(int frame) const
{
    // firstFrom() is not const but changes nothing, so casting const away here does not alter the
    // list.
    const auto next = const_cast<KeyframeList*>(this)->firstFrom(frame);
    const Key* end = next != m_keys.end() ? &*next : nullptr;
    if (end && end->m_frame_num == frame) return {end, end};
    return {next != m_keys.begin() ? &*std::prev(next) : nullptr, end};
}

// The member templates are defined in this source file, so a new key type needs its own line here
// to link from elsewhere.
template class KeyframeList<NumGroupKey<float>>;
template class KeyframeList<NumGroupKey<int>>;
template class KeyframeList<ColorKey>;

template <class T>
NumGroupParameter<T>::NumGroupParameter(const QString& name, const QString& uiText,
                                        IParameterContainer* owner, T* values, int count, T minimum,
                                        T maximum, T defaultValue, bool showAsSlider,
                                        int displayFlags)
    : Parameter(name, uiText, owner, displayFlags)
    , m_count(count)
    , m_values(values)
    , m_minimum(minimum)
    , m_maximum(maximum)
    , m_default(defaultValue)
    , m_showAsSlider(showAsSlider)
{
    // Gives the base class access to the typed keys, so that keyframes(), deleteKeyframe() and
    // moveKeyframe() work for this type.
    m_keyList = &m_keys;
    if (!m_values) {
        m_ownValues.resize(count);
        // Points into m_ownValues, so whatever reallocates that vector must also refresh m_values,
        // as resize() does.
        m_values = m_ownValues.data();
    }
    // Storage supplied by the caller is overwritten with the default too, so count must not exceed
    // its size.
    std::fill_n(m_values, count, defaultValue);
}

template <class T>
ParamType NumGroupParameter<T>::type() const
{
    if constexpr (std::is_same_v<T, float>) return FloatGroupParamType;
    const QReadLocker locker(&m_lock);
    // A single integer limited to 0 and 1 is reported as a boolean.
    return m_count == 1 && m_minimum == 0 && m_maximum == 1 ? BoolParamType : IntGroupParamType;
}

// The copy has its own storage, no owner and display flags 1. It takes over the current values and
// limits but not the keys.
template <class T>
Parameter* NumGroupParameter<T>::clone() const
{
    const QReadLocker locker(&m_lock);
    auto copy = std::make_unique<NumGroupParameter<T>>(name(), uiText(), nullptr, nullptr, m_count,
                                                       m_minimum, m_maximum, m_default, false, 1);
    std::copy_n(m_values, m_count, copy->m_values);
    return copy.release();
}

template <class T>
int NumGroupParameter<T>::numValues() const
{
    const QReadLocker locker(&m_lock);
    return m_count;
}

// The lock covers only fetching the pointer, not later use of the array. resize() can replace the
// array, so fetch the pointer again afterwards.
template <class T>
T* NumGroupParameter<T>::values(int* count) const
{
    const QReadLocker locker(&m_lock);
    if (count) *count = m_count;
    return m_values;
}

template <class T>
T NumGroupParameter<T>::value(int index) const
{
    const QReadLocker locker(&m_lock);
    return m_values[index];
}

template <class T>
int NumGroupParameter<T>::getRange(T* minimum, T* maximum, T* defaultValue) const
{
    const QReadLocker locker(&m_lock);
    if (minimum) *minimum = m_minimum;
    if (maximum) *maximum = m_maximum;
    if (defaultValue) *defaultValue = m_default;
    return 0;
}

template <class T>
int NumGroupParameter<T>::getValues(T* destination, int count) const
{
    if (!destination) return 0;
    const QReadLocker locker(&m_lock);
    // A negative count asks for all values, and a larger one is cut to what exists: asking for 8
    // of 3 copies 3.
    const int copied = count < 0 ? m_count : std::min(count, m_count);
    std::copy_n(m_values, copied, destination);
    return copied;
}

template <class T>
bool NumGroupParameter<T>::isInRange(T value) const
{
    // A minimum above the maximum means no limits, so every value passes. With real limits NaN
    // fails both comparisons and is refused.
    return !(m_minimum <= m_maximum) || (value >= m_minimum && value <= m_maximum);
}

/// What a file may put in place of a value: never anything that setValue() would refuse.
template <class T>
T NumGroupParameter<T>::sanitized(T value) const
{
    // Only NaN differs from itself. The clamp below is reached only if minimum <= maximum, which
    // std::clamp() requires, because isInRange() accepts everything otherwise.
    if (value != value) value = m_default;
    return isInRange(value) ? value : std::clamp(value, m_minimum, m_maximum);
}

template <class T>
int NumGroupParameter<T>::setValue(T value, int index)
{
    {
        const QWriteLocker locker(&m_lock);
        // The range is checked only for a real change, so setting again a value that already lies
        // outside the limits is not an error. The index must be below the value count.
        if (m_values[index] != value) {
            if (!isInRange(value)) return -1;
            m_values[index] = value;
            if (auto* key = m_keys.at(m_currentFrame)) key->values[index] = value;
        }
    }
    notifyUpdate();
    return 0;
}

// All or nothing: one changed value out of range gives -1 and nothing is written. A result of 0
// means that nothing needed changing or source was null; otherwise it is the number of values
// copied.
template <class T>
int NumGroupParameter<T>::setValues(const T* source, int count)
{
    if (!source) return 0;
    int copied = 0;
    {
        const QWriteLocker locker(&m_lock);
        // A negative or too large count stands for the full group, so source must then hold
        // m_count values.
        copied = count >= 0 && count <= m_count ? count : m_count;
        bool changes = false;
        for (int i = 0; i < copied; ++i) {
            if (source[i] == m_values[i]) continue;
            if (!isInRange(source[i])) return -1;
            changes = true;
        }
        if (!changes) return 0;
        std::copy_n(source, copied, m_values);
        if (auto* key = m_keys.at(m_currentFrame))
            std::copy_n(m_values, copied, key->values.begin());
    }
    notifyUpdate();
    return copied;
}

// Moves the values to the given storage, or to the parameter's own if storage is null. Added
// entries get the default in own storage and in the keys, while in caller storage they keep what
// is already there.
template <class T>
int NumGroupParameter<T>::resize(T* storage, int count)
{
    if (count < 0 || count > MAXIMUM_COUNT) return -1;
    {
        const QWriteLocker locker(&m_lock);
        std::vector<T> own(storage ? 0 : count, m_default);
        T* values = storage ? storage : own.data();
        // Must come before m_ownValues is replaced, since the old values may live there. Nothing
        // is copied if the caller passes the array already in use.
        if (values != m_values) std::copy_n(m_values, std::min(m_count, count), values);
        // Moving the vector hands over its buffer, so the pointer taken from own.data() stays
        // valid.
        m_ownValues = std::move(own);
        m_values = values;
        m_count = count;
        std::vector<NumGroupKey<T>> keys = m_keys.keys();
        // Each key must hold m_count values, because calcFrameValues() reads that many from it.
        for (NumGroupKey<T>& key : keys) key.values.resize(count, m_default);
        m_keys.assign(std::move(keys));
    }
    notifyUpdate();
    return 0;
}

template <class T>
int NumGroupParameter<T>::setKeyframeAt(int frame)
{
    std::vector<T> values;
    {
        const QReadLocker locker(&m_lock);
        // Copied under the read lock, which has to be released before the overload below takes the
        // write lock.
        values.assign(m_values, m_values + m_count);
    }
    return setKeyframeAt(frame, values.data());
}

template <class T>
int NumGroupParameter<T>::setKeyframeAt(int frame, const T* values)
{
    if (!isUsableFrame(frame)) return -1;
    {
        const QWriteLocker locker(&m_lock);
        // Fails if the frame already has a key. The values array must hold m_count entries.
        if (!m_keys.insert({frame, std::vector<T>(values, values + m_count)})) return -1;
    }
    // A new key can change the value even away from its frame: a sole key at 30 holding 5 makes
    // the value 5 at frame 0 as well.
    setCurrentFrame(currentFrame());
    return 0;
}

template <class T>
int NumGroupParameter<T>::setCurrentFrame(int frame)
{
    if (!isUsableFrame(frame)) return -1;
    std::vector<T> values;
    {
        const QWriteLocker locker(&m_lock);
        // Set before setValues() runs, because that writes into the key at m_currentFrame. With
        // the old frame still in place, the new values would end up in the key being left.
        m_currentFrame = frame;
        // Without keys the value does not depend on the frame and stays as it is.
        if (m_keys.isEmpty()) return 0;
        values.resize(m_count);
        calcFrameValues(frame, values.data());
    }
    setValues(values.data(), -1);
    return 0;
}

static float interpolated(float start, float end, int toEnd, int fromStart)
{
    return (start * float(toEnd) + end * float(fromStart)) / float(toEnd + fromStart);
}

/// Rounds to nearest, halves away from zero.
static int interpolated(int start, int end, int toEnd, int fromStart)
{
    // 64-bit arithmetic keeps the products from overflowing int. From 0 to 5, halfway across 10
    // frames, the sum is 25, and (25 + 5) / 10 gives 3; towards -5 it gives -3.
    const qint64 distance = qint64(toEnd) + fromStart;
    const qint64 sum = qint64(start) * toEnd + qint64(end) * fromStart;
    return int((sum >= 0 ? sum + distance / 2 : sum - distance / 2) / distance);
}

// Fills destination with m_count values and returns the key if one sits exactly on the frame,
// otherwise null. The caller must hold the lock.
template <class T>
const NumGroupKey<T>* NumGroupParameter<T>::calcFrameValues(int frame, T* destination) const
{
    const auto [start, end] = m_keys.around(frame);
    // Before the first key and after the last, the nearest key's values are held. With no keys at
    // all, the current values are used.
    if (!start || !end || start == end) {
        const NumGroupKey<T>* key = start ? start : end;
        std::copy_n(key ? key->values.data() : m_values, m_count, destination);
        return start == end ? start : nullptr;
    }
    for (int i = 0; i < m_count; ++i)
        destination[i] = interpolated(start->values[i], end->values[i], end->m_frame_num - frame,
                                      frame - start->m_frame_num);
    return nullptr;
}

template class NumGroupParameter<float>;
template class NumGroupParameter<int>;

ColorParameter::ColorParameter(const QString& name, const QString& uiText,
                               IParameterContainer* owner, Color* value, int displayFlags)
    : Parameter(name, uiText, owner, displayFlags)
    , m_value(value ? value : &m_ownValue)
{
    m_keyList = &m_keys;
}

Parameter* ColorParameter::clone() const
{
    auto copy = std::make_unique<ColorParameter>(name(), uiText(), nullptr, nullptr, 1);
    copy->m_ownValue = value();
    return copy.release();
}

Color ColorParameter::value() const
{
    const QReadLocker locker(&m_lock);
    return *m_value;
}

int ColorParameter::setValue(const Color& color)
{
    {
        const QWriteLocker locker(&m_lock);
        if (color == *m_value) return 0;
        // Colour channels may exceed 1 but not go below 0, while alpha must lie within 0 to 1. NaN
        // fails these comparisons and is refused.
        const bool isUsable = color.red >= 0 && color.green >= 0 && color.blue >= 0 &&
                              color.alpha >= 0 && color.alpha <= 1;
        if (!isUsable) return -1;
        *m_value = color;
        if (ColorKey* key = m_keys.at(m_currentFrame))
            *key = {m_currentFrame, color.red, color.green, color.blue, color.alpha};
    }
    notifyUpdate();
    return 0;
}

static float fromByte(unsigned char byte, float gamma)
{
    // Maps 0 to 255 onto 0 to 1 and applies the gamma curve: byte 128 with gamma 2.2 gives about
    // 0.22.
    return float(std::pow(byte / 255.0, double(gamma)));
}

int ColorParameter::setValue(const ScaledRgb& color, float gamma, float inverseGamma)
{
    ScaledRgb current;
    value().to8bitRgb(&current, inverseGamma);
    // Comparing in 8-bit form keeps a finer stored colour from being replaced by its rounded
    // equivalent. The scale below applies to red, green and blue but not to alpha.
    if (current == color) return 0;
    return setValue(Color{fromByte(color.red, gamma) * color.scale,
                          fromByte(color.green, gamma) * color.scale,
                          fromByte(color.blue, gamma) * color.scale, color.alpha / 255.0f});
}

int ColorParameter::setValue(unsigned char red, unsigned char green, unsigned char blue,
                             unsigned char alpha, float gamma, float inverseGamma)
{
    const unsigned char rgba[] = {red, green, blue, alpha};
    if (value().isEqualA(rgba, inverseGamma)) return 0;
    return setValue(
        Color{fromByte(red, gamma), fromByte(green, gamma), fromByte(blue, gamma), alpha / 255.0f});
}

int ColorParameter::setKeyframeAt(int frame)
{
    return setKeyframeAt(frame, value());
}

int ColorParameter::setKeyframeAt(int frame, const Color& color)
{
    if (!isUsableFrame(frame)) return -1;
    {
        const QWriteLocker locker(&m_lock);
        if (!m_keys.insert({frame, color.red, color.green, color.blue, color.alpha})) return -1;
    }
    setCurrentFrame(currentFrame());
    return 0;
}

int ColorParameter::setCurrentFrame(int frame)
{
    if (!isUsableFrame(frame)) return -1;
    Color color;
    {
        const QWriteLocker locker(&m_lock);
        // As with number groups, the frame must change first, so that setValue() updates the key
        // of the new frame and not the old one.
        m_currentFrame = frame;
        if (m_keys.isEmpty()) return 0;
        calcFrameColor(frame, color);
    }
    setValue(color);
    return 0;
}

/// Alpha steps from key to key.
const ColorKey* ColorParameter::calcFrameColor(int frame, Color& destination) const
{
    const auto [start, end] = m_keys.around(frame);
    if (!start || !end || start == end) {
        const ColorKey* key = start ? start : end;
        destination = key ? Color{key->red, key->green, key->blue, key->alpha} : *m_value;
        return start == end ? start : nullptr;
    }
    const float toEnd = float(end->m_frame_num - frame);
    const float fromStart = float(frame - start->m_frame_num);
    // The two weights add up to the distance between the keys. With red 0 at frame 10 and 1 at
    // frame 20, frame 13 gives (0 * 7 + 1 * 3) * 0.1 = 0.3.
    const float share = 1.0f / float(end->m_frame_num - start->m_frame_num);
    destination = {(start->red * toEnd + end->red * fromStart) * share,
                   (start->green * toEnd + end->green * fromStart) * share,
                   (start->blue * toEnd + end->blue * fromStart) * share, start->alpha};
    return nullptr;
}

static QList<ListItem> copied(const QList<ListItem*>& items)
{
    QList<ListItem> copies;
    for (const ListItem* item : items) copies.append(*item);
    return copies;
}

ListParameter::ListParameter(const QString& name, const QString& uiText, IParameterContainer* owner,
                             int* value, const QList<ListItem*>& items, int defaultId,
                             int displayFlags)
    : ListParameter(name, uiText, owner, value, copied(items).constData(), int(items.size()),
                    defaultId, displayFlags)
{
}

ListParameter::ListParameter(const QString& name, const QString& uiText, IParameterContainer* owner,
                             int* value, const ListItem* items, int count, int defaultId,
                             int displayFlags)
    : Parameter(name, uiText, owner, displayFlags)
    , m_items(items, items + count)
    , m_value(value ? value : &m_ownValue)
{
    // If no item has the default id, nothing is selected here and the caller's value is left
    // untouched.
    for (int i = 0; i < count; ++i)
        if (m_items[i].id == defaultId) select(i);
}

Parameter* ListParameter::clone() const
{
    const QReadLocker locker(&m_lock);
    return new ListParameter(name(), uiText(), nullptr, nullptr, m_items.constData(),
                             int(m_items.size()), *m_value, 1);
}

const ListItem* ListParameter::currentItem() const
{
    const QReadLocker locker(&m_lock);
    return m_current >= 0 ? &m_items[m_current] : nullptr;
}

int ListParameter::currentIndex() const
{
    const QReadLocker locker(&m_lock);
    return m_current;
}

int ListParameter::indexOf(int id) const
{
    const auto item = std::find_if(m_items.begin(), m_items.end(),
                                   [id](const ListItem& item) { return item.id == id; });
    return item != m_items.end() ? int(item - m_items.begin()) : -1;
}

// Keeps index and stored id in step. It neither checks the index, nor locks, nor notifies, so
// callers have to do that.
void ListParameter::select(int index)
{
    m_current = index;
    *m_value = m_items[index].id;
}

int ListParameter::setValue(int id)
{
    {
        const QWriteLocker locker(&m_lock);
        // Choosing the current item again succeeds without running callbacks. An id that no item
        // has gives -1 and leaves the selection alone.
        if (m_current >= 0 && m_items[m_current].id == id) return 0;
        const int index = indexOf(id);
        if (index < 0) return -1;
        select(index);
    }
    notifyUpdate();
    return 0;
}

int ListParameter::setValueByIndex(int index)
{
    {
        const QWriteLocker locker(&m_lock);
        if (index < 0 || index >= m_items.size()) return -1;
        if (index == m_current) return 0;
        select(index);
    }
    notifyUpdate();
    return 0;
}

StringParameter::StringParameter(const QString& name, const QString& uiText,
                                 IParameterContainer* owner, QString* value, bool isFileName,
                                 int displayFlags)
    : Parameter(name, uiText, owner, displayFlags)
    , m_value(value ? value : &m_ownValue)
    , m_isFileName(isFileName)
{
}

// The text is copied into the clone's own storage, so later edits to either do not reach the
// other.
Parameter* StringParameter::clone() const
{
    auto copy =
        std::make_unique<StringParameter>(name(), uiText(), nullptr, nullptr, m_isFileName, 1);
    copy->m_ownValue = value();
    return copy.release();
}

QString StringParameter::value() const
{
    const QReadLocker locker(&m_lock);
    return *m_value;
}

int StringParameter::setValue(const QString& text)
{
    {
        const QWriteLocker locker(&m_lock);
        if (text == *m_value) return 0;
        *m_value = text;
    }
    notifyUpdate();
    return 0;
}

ButtonGroupParameter::ButtonGroupParameter(const QString& name, const QString& uiText,
                                           IParameterContainer* owner, QList<Item>& items,
                                           bool vertical, int columns, Style style,
                                           int displayFlags)
    : Parameter(name, uiText, owner, displayFlags)
    , m_items(items)
    , m_vertical(vertical)
    , m_columns(columns)
    , m_style(style)
{
}

void ButtonGroupParameter::pressOnly(int index)
{
    for (int i = 0; i < m_items.size(); ++i) m_items[i].pressed = i == index;
}

void ButtonGroupParameter::press(int index)
{
    if (index < 0 || index >= m_items.size()) return;
    const bool wasPressed = m_items[index].pressed;
    switch (m_style) {
    case PushButtons:
        // Listeners are notified twice for a push button: here while it reads as pressed, and at
        // the end once it is released.
        m_items[index].pressed = true;
        notifyUpdate();
        // The index is checked again in case a callback has shortened the list.
        if (index < m_items.size()) m_items[index].pressed = false;
        break;
    case ToggleButtons:
        m_items[index].pressed = !wasPressed;
        break;
    case RadioButtons:
        // A pressed radio button stays pressed, and as nothing changes no callbacks run.
        if (wasPressed) return;
        pressOnly(index);
        break;
    case ExclusiveButtons:
        // Differs from radio buttons in that pressing the active button releases it, so the group
        // can end up with none pressed.
        if (wasPressed)
            m_items[index].pressed = false;
        else
            pressOnly(index);
        break;
    }
    notifyUpdate();
}

ImageParameter::ImageParameter(const QString& name, const QString& uiText,
                               IParameterContainer* owner, QImage* image)
    : Parameter(name, uiText, owner, 1)
    , m_image(image)
{
}

} // namespace HVUtils
