#pragma once

#include "hv_utils/hvu_color.h"
#include "hv_utils/hvu_help.h"

#include <QByteArray>
#include <QIcon>
#include <QImage>
#include <QList>
#include <QReadWriteLock>
#include <QString>

#include <memory>
#include <vector>

class QDomDocument;
class QDomElement;

namespace HVUtils {

class AnyKeyframeList;
class ButtonGroupParameter;
class ColorParameter;
class GroupBoxParameter;
class IParameterContainer;
class ImageParameter;
class ListParameter;
template <class T>
class NumGroupParameter;
class StringParameter;

/// The kinds of parameters, as files store them.
enum ParamType {
    AnyParamType = 0, ///< no kind; lookups accept every kind with it
    GroupBoxParamType = 1,
    FloatGroupParamType = 2,
    IntGroupParamType = 3,
    BoolParamType = 5, ///< one whole number from 0 to 1, shown as a check box
    ColorParamType = 6,
    ListParamType = 7,
    StringParamType = 8,
    FileNameParamType = 9,
    ButtonGroupParamType = 10,
    ImageParamType = 11
};

/// Bits of Parameter::displayFlags().
enum ParamDisplayFlag {
    ParamEnabled = 1,  ///< panels enable the editor
    ParamStored = 2,   ///< kept and stored, read by nobody
    ParamImportant = 4 ///< shown in the panel of important parameters
};

/// A setting of a node, with a name, a label and a value whose type depends on the kind. It belongs
/// to one container, which deletes it; further containers may list it too. Its lock guards the
/// value, since panels change it while filter threads read it; the lock is never held when the
/// change callbacks of the containers run. Operations return 0 for success and -1 for a refusal,
/// which changes and announces nothing.
class Parameter
{
public:
    Parameter(const QString& name, const QString& uiText, IParameterContainer* owner,
              int displayFlags);
    virtual ~Parameter();
    Parameter(const Parameter&) = delete;
    Parameter& operator=(const Parameter&) = delete;

    virtual ParamType type() const = 0;

    /// The parameter as its kind, null as every other kind.
    virtual operator GroupBoxParameter*() { return nullptr; }
    virtual operator const GroupBoxParameter*() const { return nullptr; }
    virtual operator NumGroupParameter<int>*() { return nullptr; }
    virtual operator const NumGroupParameter<int>*() const { return nullptr; }
    virtual operator NumGroupParameter<float>*() { return nullptr; }
    virtual operator const NumGroupParameter<float>*() const { return nullptr; }
    virtual operator ColorParameter*() { return nullptr; }
    virtual operator const ColorParameter*() const { return nullptr; }
    virtual operator ListParameter*() { return nullptr; }
    virtual operator const ListParameter*() const { return nullptr; }
    virtual operator StringParameter*() { return nullptr; }
    virtual operator const StringParameter*() const { return nullptr; }
    virtual operator ImageParameter*() { return nullptr; }
    virtual operator const ImageParameter*() const { return nullptr; }
    virtual operator ButtonGroupParameter*() { return nullptr; }
    virtual operator const ButtonGroupParameter*() const { return nullptr; }

    /// Writes the parameter into an element. Without owner it also writes its kind and label, so
    /// that createParameter() can build it again.
    virtual int store(QDomElement& element, QDomDocument& document) const;
    /// Reads the value and its keys and moves to the stored frame.
    virtual int load(const QDomElement& element);
    /// Adds the picture or file that the parameter names to the section, as a "data" element.
    virtual int embedData(QDomElement& section, QDomDocument& document) const;
    virtual int parseEmbeddedData(const QDomElement& data);
    virtual const QByteArray* embeddedData() const { return nullptr; }

    /// A free copy that the caller owns, without keys; null for kinds that cannot be copied.
    virtual Parameter* clone() const { return nullptr; }

    bool supportsKeyframes() const { return m_keyList; }
    bool isKeyframe(int frame) const;
    QList<int> keyframes() const;
    virtual int setKeyframeAt(int frame);
    int deleteKeyframe(int frame);
    int moveKeyframe(int from, int to);
    virtual int setCurrentFrame(int frame);

    QString name() const { return m_name; }
    QString uiText() const { return m_uiText; }
    QString userDescription() const;
    void setUserDescription(const QString& text);
    QIcon icon() const { return m_icon; }
    void setIcon(const QIcon& icon) { m_icon = icon; }
    const HelpItem& helpItem() const { return m_help; }
    HelpItem& helpItem() { return m_help; }
    int currentFrame() const;

    /// The owner; null for free parameters.
    IParameterContainer* container() const { return m_owner; }
    void setContainer(IParameterContainer* owner) { m_owner = owner; }
    /// The containers that list the parameter without owning it.
    const QList<IParameterContainer*>& refContainers() const { return m_references; }
    void addRefContainer(IParameterContainer* container);
    void removeRefContainer(IParameterContainer* container);

    int displayFlags() const;
    void setDisplayFlags(int flags);
    /// Sets the bits, unless one of them is set already: pass single bits.
    void setDisplayFlagOne(int bits);
    void setDisplayFlagZero(int bits);

    /// Runs the change callbacks of the owner, then those of the other containers.
    void notifyUpdate();

protected:
    virtual int storeSpecific(QDomElement& element, QDomDocument& document) const;
    virtual int loadSpecific(const QDomElement& element);
    /// Whether a key may stand at the frame.
    bool isUsableFrame(int frame) const;

    mutable QReadWriteLock m_lock;
    int m_currentFrame = 0;
    /// The list of a kind that can be animated, which sets this in its constructor.
    AnyKeyframeList* m_keyList = nullptr;

private:
    void changeDisplayFlags(int flags);

    QString m_name;
    QString m_uiText;
    QString m_userDescription;
    QIcon m_icon;
    HelpItem m_help;
    IParameterContainer* m_owner;
    QList<IParameterContainer*> m_references;
    int m_displayFlags;
};

/// Heads the parameters that follow it in their list.
class GroupBoxParameter : public Parameter
{
public:
    using Parameter::Parameter;

    ParamType type() const override { return GroupBoxParamType; }
    operator GroupBoxParameter*() override { return this; }
    operator const GroupBoxParameter*() const override { return this; }
};

/// The values of a number group at one frame.
template <class T>
struct NumGroupKey
{
    int m_frame_num = 0;
    std::vector<T> values;
};

/// A colour at one frame.
struct ColorKey
{
    int m_frame_num = 0;
    float red = 0.0f;
    float green = 0.0f;
    float blue = 0.0f;
    float alpha = 1.0f;
};

/// What can be done with keys whatever they hold.
class AnyKeyframeList
{
public:
    virtual ~AnyKeyframeList() = default;
    virtual QList<int> frames() const = 0;
    virtual bool remove(int frame) = 0;
    /// A key that stands at `to` gives way.
    virtual bool move(int from, int to) = 0;
};

/// The keys of an animated parameter, ascending by frame, one a frame.
template <class Key>
class KeyframeList final : public AnyKeyframeList
{
public:
    bool isEmpty() const { return m_keys.empty(); }
    const std::vector<Key>& keys() const { return m_keys; }
    /// The key at exactly this frame, or null.
    Key* at(int frame);
    const Key* at(int frame) const { return const_cast<KeyframeList*>(this)->at(frame); }
    QList<int> frames() const override;
    bool insert(Key key);
    bool remove(int frame) override;
    bool move(int from, int to) override;
    /// Takes keys from a file: in any order, the last of equal frames counts, negative frames
    /// don't.
    void assign(std::vector<Key> keys);
    /// The last key at or before the frame and the first one at or after it; null where none is.
    std::pair<const Key*, const Key*> around(int frame) const;

private:
    typename std::vector<Key>::iterator firstFrom(int frame);

    std::vector<Key> m_keys;
};

/// A group of numbers that share one range, over storage of its creator's, which filter code reads
/// directly, or over a buffer of its own. A minimum above the maximum admits every value.
template <class T>
class NumGroupParameter : public Parameter
{
public:
    /// The most numbers that a group may hold.
    static constexpr int MAXIMUM_COUNT = 0x40000;

    /// Sets every value to the default, in the creator's storage too.
    NumGroupParameter(const QString& name, const QString& uiText, IParameterContainer* owner,
                      T* values, int count, T minimum, T maximum, T defaultValue, bool showAsSlider,
                      int displayFlags);

    ParamType type() const override;
    operator NumGroupParameter<T>*() override { return this; }
    operator const NumGroupParameter<T>*() const override { return this; }
    Parameter* clone() const override;

    bool showAsSlider() const { return m_showAsSlider; }
    int numValues() const;
    /// The live values; reading them takes no lock.
    T* values(int* count = nullptr) const;
    T value(int index) const;
    int getRange(T* minimum, T* maximum, T* defaultValue) const;
    /// Copies at most `count` values, all when it is negative, and returns how many.
    int getValues(T* destination, int count) const;

    /// Announces the value even when the parameter held it before.
    int setValue(T value, int index);
    /// Sets the first `count` values, all of them when it is negative or too large, and returns how
    /// many. One value out of range refuses them all; equal values change and announce nothing, and
    /// return 0.
    int setValues(const T* source, int count);
    int resize(T* storage, int count);

    int setKeyframeAt(int frame) override;
    virtual int setKeyframeAt(int frame, const T* values);
    int setCurrentFrame(int frame) override;
    /// Writes the values at a frame and returns the key there, if any. Takes no lock.
    virtual const NumGroupKey<T>* calcFrameValues(int frame, T* destination) const;

protected:
    int storeSpecific(QDomElement& element, QDomDocument& document) const override;
    int loadSpecific(const QDomElement& element) override;

private:
    bool isInRange(T value) const;
    T sanitized(T value) const;
    void storeValues(QDomElement& element, const T* values) const;
    int loadValues(const QDomElement& element, T* values) const;
    void loadKeys(const QDomElement& element);

    int m_count;
    T* m_values;
    std::vector<T> m_ownValues;
    T m_minimum;
    T m_maximum;
    T m_default;
    bool m_showAsSlider;
    KeyframeList<NumGroupKey<T>> m_keys;
};

extern template class NumGroupParameter<float>;
extern template class NumGroupParameter<int>;

/// A colour, over its creator's storage or its own. The constructor leaves the colour as it is.
class ColorParameter : public Parameter
{
public:
    ColorParameter(const QString& name, const QString& uiText, IParameterContainer* owner,
                   Color* value, int displayFlags);

    ParamType type() const override { return ColorParamType; }
    operator ColorParameter*() override { return this; }
    operator const ColorParameter*() const override { return this; }
    Parameter* clone() const override;

    Color value() const;
    /// Refuses negative parts and an alpha above 1.
    int setValue(const Color& color);
    /// Does nothing when the colour looks like these bytes already: picking the same colour again
    /// keeps its precision.
    int setValue(const ScaledRgb& color, float gamma, float inverseGamma);
    int setValue(unsigned char red, unsigned char green, unsigned char blue, unsigned char alpha,
                 float gamma, float inverseGamma);

    int setKeyframeAt(int frame) override;
    virtual int setKeyframeAt(int frame, const Color& color);
    int setCurrentFrame(int frame) override;
    /// Writes the colour at a frame and returns the key there, if any. Takes no lock.
    virtual const ColorKey* calcFrameColor(int frame, Color& destination) const;

protected:
    int storeSpecific(QDomElement& element, QDomDocument& document) const override;
    int loadSpecific(const QDomElement& element) override;

private:
    Color m_ownValue;
    Color* m_value;
    KeyframeList<ColorKey> m_keys;
};

/// One choice of a ListParameter.
struct ListItem
{
    int id = 0;
    QString name;
};

/// A choice of one item, by its id.
class ListParameter : public Parameter
{
public:
    /// The items are copied; the last one with the default id is selected.
    ListParameter(const QString& name, const QString& uiText, IParameterContainer* owner,
                  int* value, const QList<ListItem*>& items, int defaultId, int displayFlags);
    ListParameter(const QString& name, const QString& uiText, IParameterContainer* owner,
                  int* value, const ListItem* items, int count, int defaultId, int displayFlags);

    ParamType type() const override { return ListParamType; }
    operator ListParameter*() override { return this; }
    operator const ListParameter*() const override { return this; }
    Parameter* clone() const override;

    const QList<ListItem>& items() const { return m_items; }
    /// The selected item; null when none is.
    const ListItem* currentItem() const;
    int currentIndex() const;

    virtual int setValue(int id);
    virtual int setValueByIndex(int index);

protected:
    int storeSpecific(QDomElement& element, QDomDocument& document) const override;
    int loadSpecific(const QDomElement& element) override;

private:
    int indexOf(int id) const;
    void select(int index);

    const QList<ListItem> m_items;
    int m_current = -1;
    int m_ownValue = 0;
    int* m_value;
};

/// A text, or the name of a file whose content may travel with the graph.
class StringParameter : public Parameter
{
public:
    StringParameter(const QString& name, const QString& uiText, IParameterContainer* owner,
                    QString* value, bool isFileName, int displayFlags);

    ParamType type() const override { return m_isFileName ? FileNameParamType : StringParamType; }
    operator StringParameter*() override { return this; }
    operator const StringParameter*() const override { return this; }
    Parameter* clone() const override;
    int embedData(QDomElement& section, QDomDocument& document) const override;
    int parseEmbeddedData(const QDomElement& data) override;
    const QByteArray* embeddedData() const override { return &m_embeddedData; }

    bool isFileName() const { return m_isFileName; }
    QString value() const;
    int setValue(const QString& text);

protected:
    int storeSpecific(QDomElement& element, QDomDocument& document) const override;
    int loadSpecific(const QDomElement& element) override;

private:
    QString m_ownValue;
    QString* m_value;
    bool m_isFileName;
    QByteArray m_embeddedData;
};

/// A row of buttons over its creator's list.
class ButtonGroupParameter : public Parameter
{
public:
    struct Item
    {
        QString name;
        QString text;
        QIcon icon;
        int id = 0;
        bool enabled = true;
        bool pressed = false;
    };

    enum Style {
        PushButtons = 0,     ///< released at once; callbacks see the button pressed, then released
        ToggleButtons = 1,   ///< each on its own
        RadioButtons = 2,    ///< one stays pressed
        ExclusiveButtons = 3 ///< one or none
    };

    ButtonGroupParameter(const QString& name, const QString& uiText, IParameterContainer* owner,
                         QList<Item>& items, bool vertical, int columns, Style style,
                         int displayFlags);

    ParamType type() const override { return ButtonGroupParamType; }
    operator ButtonGroupParameter*() override { return this; }
    operator const ButtonGroupParameter*() const override { return this; }

    const QList<Item>& items() const { return m_items; }
    bool isVertical() const { return m_vertical; }
    int columns() const { return m_columns; }
    Style style() const { return m_style; }
    void press(int index);

protected:
    int storeSpecific(QDomElement& element, QDomDocument& document) const override;
    int loadSpecific(const QDomElement& element) override;

private:
    void pressOnly(int index);

    QList<Item>& m_items;
    bool m_vertical;
    int m_columns;
    Style m_style;
};

/// A picture of its creator's, whose pixels may travel with the graph.
class ImageParameter : public Parameter
{
public:
    ImageParameter(const QString& name, const QString& uiText, IParameterContainer* owner,
                   QImage* image);

    ParamType type() const override { return ImageParamType; }
    operator ImageParameter*() override { return this; }
    operator const ImageParameter*() const override { return this; }
    int embedData(QDomElement& section, QDomDocument& document) const override;
    int parseEmbeddedData(const QDomElement& data) override;

    QImage* image() const { return m_image; }

protected:
    int storeSpecific(QDomElement& element, QDomDocument& document) const override;
    int loadSpecific(const QDomElement& element) override;

private:
    QImage* m_image;
    int m_width = 0;
    int m_height = 0;
    int m_format = -1;
};

/// Builds a free parameter from its own element and loads it; the caller owns it. Null, with a line
/// in the log, for an element without kind or of a kind or size that cannot be built.
Parameter* createParameter(const QDomElement& element);

/// Appends bytes to an element as text; -1 when there are none to read.
int storeBinaryData(QDomDocument& document, QDomElement& element, const QByteArray& data,
                    bool compress);
int storeBinaryData(QDomDocument& document, QDomElement& element, const unsigned char* data,
                    int length);
int storeBinaryData(QDomDocument& document, QDomElement& element, const QString& fileName);
/// Leaves `data` alone when the element holds no text; damaged or oversized data comes out empty.
int loadBinaryData(const QDomElement& element, QByteArray& data);

} // namespace HVUtils
