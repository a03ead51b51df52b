#pragma once

#include "hv_utils/hvu_params.h"

#include <QMap>
#include <QVariant>

namespace HVUtils {

class IParameterContainer;

/// Is called after a parameter changed; a null parameter stands for all of them.
///
/// What a callback may do: read and change any parameter, look parameters up, register and
/// unregister callbacks. It may run while its container is locked (during loadState() and every
/// frame and key operation), so it must not call the locking operations of that container:
/// storeState(), loadState(), isKeyframe(), keyframes(), setNumFrames(), setCurrentFrame(),
/// setKeyframeAt(), deleteKeyframe(), moveKeyframe(). They would wait for ever. Do such work later,
/// from the event loop.
struct ParameterCallback
{
    using Function = void (*)(IParameterContainer*, Parameter*, void*);

    Function function = nullptr;
    void* userData = nullptr;

    bool operator==(const ParameterCallback&) const = default;
};

/// Calls paramChanged(Parameter*) of the T that the user data points to.
template <class T>
void paramChangeCallback(IParameterContainer*, Parameter* parameter, void* data)
{
    if (data) static_cast<T*>(data)->paramChanged(parameter);
}

/// Hears of the begin and the end of a series of edits that make one undo step.
struct UndoBlockCallback
{
    using BeginFunction = void (*)(IParameterContainer*, const QString&, int, void*);
    using EndFunction = void (*)(IParameterContainer*, bool, void*);

    BeginFunction begin = nullptr;
    EndFunction end = nullptr;
    void* userData = nullptr;
};

template <class T>
void undoBlockBeginCallback(IParameterContainer* container, const QString& text, int id, void* data)
{
    if (data) static_cast<T*>(data)->undoBlockBegin(container, text, id);
}

template <class T>
void undoBlockEndCallback(IParameterContainer* container, bool commit, void* data)
{
    if (data) static_cast<T*>(data)->undoBlockEnd(container, commit);
}

/// Fills a "custom" element of the container's section. It runs while the container is locked for
/// reading.
struct ParamStoreCallback
{
    using Function = void (*)(const IParameterContainer*, QDomElement&, void*);

    Function function = nullptr;
    void* userData = nullptr;
};

/// A named list of parameters, in panel order. Copies share the parameters.
struct ParameterList
{
    QString name;
    bool active = true;
    QList<Parameter*> parameters;

    /// Adds a copy of the list to the container and makes it the owner of the parameters.
    void moveToContainer(IParameterContainer* container) const;
};

/// What panels and nodes see of a parameter container. Lookups by name take the first parameter of
/// a fitting kind with exactly that name, else the first whose name begins with it. Operations
/// return 0 for success and -1 for failure unless they say otherwise; typed getters and setters of
/// a missing parameter return 0 or an empty value.
class IParameterContainer
{
public:
    virtual ~IParameterContainer() = default;

    virtual QString name() const = 0;
    virtual QString text() const = 0;

    /// Appends the container's section to `parent`. `callbacks` goes to the section's maker,
    /// `embed` adds the pictures and files that parameters name.
    virtual int storeState(QDomDocument& document, QDomElement& parent, bool callbacks,
                           bool embed) const = 0;
    /// Fills the existing lists and parameters from a section, then tells every container concerned
    /// that all parameters may have changed.
    virtual int loadState(const QDomElement& section) = 0;

    virtual QList<ParameterList>& paramLists() = 0;
    virtual const QList<ParameterList>& paramLists() const = 0;
    virtual void setParamListState(int index, bool active, bool notify) = 0;

    virtual Parameter* getParamByName(const QString& name, ParamType kind1 = AnyParamType,
                                      ParamType kind2 = AnyParamType) = 0;
    virtual const Parameter* getParamByName(const QString& name, ParamType kind1 = AnyParamType,
                                            ParamType kind2 = AnyParamType) const = 0;
    virtual int groupParamSize(const QString& name) const = 0;

    virtual int setIntParam(const QString& name, int value, int index = 0) = 0;
    virtual int getIntParam(const QString& name, int index = 0) const = 0;
    virtual int setIntGroupParam(const QString& name, const int* values) = 0;
    virtual const int* getIntGroupParam(const QString& name) const = 0;
    virtual int getIntGroupParam(const QString& name, int* destination) const = 0;
    virtual int setFloatParam(const QString& name, float value, int index = 0) = 0;
    virtual float getFloatParam(const QString& name, int index = 0) const = 0;
    virtual int setFloatGroupParam(const QString& name, const float* values) = 0;
    virtual const float* getFloatGroupParam(const QString& name) const = 0;
    virtual int getFloatGroupParam(const QString& name, float* destination) const = 0;
    virtual int setColorParam(const QString& name, const Color& color) = 0;
    virtual Color getColorParam(const QString& name) const = 0;
    virtual int setStringParam(const QString& name, const QString& text) = 0;
    virtual QString getStringParam(const QString& name) const = 0;
    virtual int setListParam(const QString& name, int id) = 0;
    virtual const ListItem* getListParam(const QString& name) const = 0;

    /// Holds the change callbacks back. Unblocking calls them once for each parameter that changed
    /// meanwhile.
    virtual void blockSignals(bool block) = 0;
    /// There is one at most; null removes it.
    virtual void setUndoBlockCallback(const UndoBlockCallback* callback) = 0;
    virtual const UndoBlockCallback& undoBlockCallback() const = 0;
    virtual int undoBlockBegin(const QString& text, int id) = 0;
    virtual int undoBlockEnd(bool commit) = 0;
    virtual bool undoBlockActive() const = 0;
    /// Append callbacks here, while signals are not blocked.
    virtual QList<ParameterCallback>& paramCallbacks() = 0;
    virtual QList<ParamStoreCallback>& storeCallbacks() = 0;

    /// Containers whose parameters count as this one's.
    virtual const QList<IParameterContainer*>& children() const = 0;
    virtual QList<IParameterContainer*>& children() = 0;
    /// Values that others keep with the container; never stored.
    virtual QMap<QString, QVariant>& auxData() = 0;

    virtual int numFrames() const = 0;
    virtual void setNumFrames(int count) = 0;
    virtual bool isKeyframe(int frame) const = 0;
    virtual QList<int> keyframes() const = 0;
    virtual int setKeyframeAt(int frame) = 0;
    virtual int deleteKeyframe(int frame) = 0;
    virtual int moveKeyframe(int from, int to) = 0;
    virtual int setCurrentFrame(int frame) = 0;
    virtual int currentFrame() const = 0;

    virtual HelpItem* helpItem() = 0;
    /// Forgets a parameter that somebody else owns.
    virtual void dereferenceParam(Parameter* parameter) = 0;
    /// A new container, the caller's, that lists the same parameters and hears of their changes.
    virtual IParameterContainer* referenceCopy() = 0;
};

/// The parameters of one node, graph or script, in named lists. It deletes those that it owns.
class ParameterContainer : public IParameterContainer
{
public:
    ParameterContainer(const QString& name, const QString& text);
    ~ParameterContainer() override;
    ParameterContainer(const ParameterContainer&) = delete;
    ParameterContainer& operator=(const ParameterContainer&) = delete;

    QString name() const override { return m_name; }
    QString text() const override { return m_text; }
    int storeState(QDomDocument& document, QDomElement& parent, bool callbacks,
                   bool embed) const override;
    int loadState(const QDomElement& section) override;

    QList<ParameterList>& paramLists() override { return m_lists; }
    const QList<ParameterList>& paramLists() const override { return m_lists; }
    void setParamListState(int index, bool active, bool notify) override;
    Parameter* getParamByName(const QString& name, ParamType kind1 = AnyParamType,
                              ParamType kind2 = AnyParamType) override;
    const Parameter* getParamByName(const QString& name, ParamType kind1 = AnyParamType,
                                    ParamType kind2 = AnyParamType) const override;
    int groupParamSize(const QString& name) const override;

    int setIntParam(const QString& name, int value, int index = 0) override;
    int getIntParam(const QString& name, int index = 0) const override;
    int setIntGroupParam(const QString& name, const int* values) override;
    const int* getIntGroupParam(const QString& name) const override;
    int getIntGroupParam(const QString& name, int* destination) const override;
    int setFloatParam(const QString& name, float value, int index = 0) override;
    float getFloatParam(const QString& name, int index = 0) const override;
    int setFloatGroupParam(const QString& name, const float* values) override;
    const float* getFloatGroupParam(const QString& name) const override;
    int getFloatGroupParam(const QString& name, float* destination) const override;
    int setColorParam(const QString& name, const Color& color) override;
    Color getColorParam(const QString& name) const override;
    int setStringParam(const QString& name, const QString& text) override;
    QString getStringParam(const QString& name) const override;
    int setListParam(const QString& name, int id) override;
    const ListItem* getListParam(const QString& name) const override;

    void blockSignals(bool block) override;
    void setUndoBlockCallback(const UndoBlockCallback* callback) override;
    const UndoBlockCallback& undoBlockCallback() const override { return m_undoBlock; }
    int undoBlockBegin(const QString& text, int id) override;
    int undoBlockEnd(bool commit) override;
    bool undoBlockActive() const override { return m_undoBlockActive; }
    QList<ParameterCallback>& paramCallbacks() override;
    QList<ParamStoreCallback>& storeCallbacks() override { return m_storeCallbacks; }

    const QList<IParameterContainer*>& children() const override { return m_children; }
    QList<IParameterContainer*>& children() override { return m_children; }
    QMap<QString, QVariant>& auxData() override { return m_auxData; }

    int numFrames() const override { return m_numFrames; }
    void setNumFrames(int count) override;
    bool isKeyframe(int frame) const override;
    QList<int> keyframes() const override;
    int setKeyframeAt(int frame) override;
    int deleteKeyframe(int frame) override;
    int moveKeyframe(int from, int to) override;
    int setCurrentFrame(int frame) override;
    int currentFrame() const override { return m_currentFrame; }

    HelpItem* helpItem() override { return &m_help; }
    void dereferenceParam(Parameter* parameter) override;
    IParameterContainer* referenceCopy() override;

    /// Hooks for "param" and "paramset" elements of a section that match nothing here.
    virtual int unknownParam(const QDomElement& element);
    virtual int unknownParamList(const QDomElement& element);
    /// Makes the element that storeState() fills; its tag is the container's name.
    virtual QDomElement createXmlSection(QDomDocument& document, bool callbacks, bool embed) const;

    int paramFlags(const QString& name) const;
    void setParamFlags(const QString& name, int flags);

    /// Notes a change while signals are blocked.
    static void paramChangeStore(IParameterContainer* container, Parameter* parameter, void* data);

protected:
    mutable QReadWriteLock m_lock;
    int m_currentFrame = 0;

private:
    QList<Parameter*> keyframableParams() const;
    void loadParamList(const QDomElement& element, QList<IParameterContainer*>* changed);

    QString m_name;
    QString m_text;
    HelpItem m_help;
    QList<ParameterList> m_lists;
    QList<ParameterCallback> m_callbacks;
    QList<ParamStoreCallback> m_storeCallbacks;
    UndoBlockCallback m_undoBlock;
    bool m_undoBlockActive = false;
    QMap<QString, QVariant> m_auxData;
    int m_numFrames = 100;
    bool m_signalsBlocked = false;
    QList<IParameterContainer*> m_children;
    QList<ParameterCallback> m_recorder;
    QList<Parameter*> m_changed;
};

/// Has a parameter container.
class ParameterContainerInstance
{
public:
    virtual ~ParameterContainerInstance() = default;

    virtual int groupParamSize(const QString& name) const;
    virtual IParameterContainer* paramContainer() = 0;
    virtual const IParameterContainer* paramContainer() const = 0;
};

/// Look a parameter up by name alone, as containers do.
Parameter* getParamByName(const QList<ParameterList>& lists, const QString& name);
Parameter* getParamByName(const QList<Parameter*>& parameters, const QString& name);

} // namespace HVUtils
