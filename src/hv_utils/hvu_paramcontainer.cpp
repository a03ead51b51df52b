#include "hv_utils/hvu_paramcontainer.h"

#include <QDomDocument>

namespace HVUtils {

void ParameterList::moveToContainer(IParameterContainer* container) const
{
    container->paramLists().append(*this);
    for (Parameter* parameter : parameters) parameter->setContainer(container);
}

int ParameterContainerInstance::groupParamSize(const QString& name) const
{
    return paramContainer()->groupParamSize(name);
}

static bool isOfKind(const Parameter* parameter, ParamType kind1, ParamType kind2)
{
    if (kind1 == AnyParamType) return true;
    const ParamType type = parameter->type();
    return type == kind1 || (kind2 != AnyParamType && type == kind2);
}

/// Exact names win over names that merely begin with the text.
template <class Visit>
static Parameter* findParam(const QString& name, ParamType kind1, ParamType kind2, Visit visit)
{
    Parameter* prefixed = nullptr;
    Parameter* exact = nullptr;
    visit([&](Parameter* parameter) {
        const QString candidate = parameter->name();
        if (!candidate.startsWith(name) || !isOfKind(parameter, kind1, kind2)) return false;
        if (candidate.size() == name.size())
            exact = parameter;
        else if (!prefixed)
            prefixed = parameter;
        return exact != nullptr;
    });
    return exact ? exact : prefixed;
}

template <class Test>
static bool visitParams(const QList<ParameterList>& lists, Test test)
{
    for (const ParameterList& list : lists)
        for (Parameter* parameter : list.parameters)
            if (test(parameter)) return true;
    return false;
}

/// The container's own parameters, then those of its children.
template <class Test>
static bool visitParams(const IParameterContainer& container, Test test)
{
    if (visitParams(container.paramLists(), test)) return true;
    for (const IParameterContainer* child : container.children())
        if (visitParams(child->paramLists(), test)) return true;
    return false;
}

Parameter* getParamByName(const QList<ParameterList>& lists, const QString& name)
{
    return findParam(name, AnyParamType, AnyParamType,
                     [&](const auto& test) { visitParams(lists, test); });
}

Parameter* getParamByName(const QList<Parameter*>& parameters, const QString& name)
{
    return getParamByName({{QString(), true, parameters}}, name);
}

ParameterContainer::ParameterContainer(const QString& name, const QString& text)
    : m_name(name.isEmpty() ? "ParamSet" : name)
    , m_text(text)
    , m_recorder{{paramChangeStore, this}}
{
}

ParameterContainer::~ParameterContainer()
{
    QSet<Parameter*> owned; // a parameter may stand in several lists
    for (const ParameterList& list : std::exchange(m_lists, {})) {
        for (Parameter* parameter : list.parameters) {
            if (parameter->container() == this)
                owned.insert(parameter);
            else
                parameter->removeRefContainer(this);
        }
    }
    qDeleteAll(owned);
}

void ParameterContainer::setParamListState(int index, bool active, bool notify)
{
    if (m_lists[index].active == active) return;
    m_lists[index].active = active;
    if (!notify) return;
    GroupBoxParameter signal("paramListState",
                             "Fake parameter used to signal activation/deactivation of parameter "
                             "lists",
                             nullptr, 1);
    const QList<ParameterCallback> callbacks = m_callbacks;
    for (const ParameterCallback& callback : callbacks)
        if (callback.function) callback.function(this, &signal, callback.userData);
}

const Parameter* ParameterContainer::getParamByName(const QString& name, ParamType kind1,
                                                    ParamType kind2) const
{
    return findParam(name, kind1, kind2, [this](const auto& test) { visitParams(*this, test); });
}

Parameter* ParameterContainer::getParamByName(const QString& name, ParamType kind1, ParamType kind2)
{
    return const_cast<Parameter*>(std::as_const(*this).getParamByName(name, kind1, kind2));
}

template <class Kind>
static const Kind* findAs(const ParameterContainer* container, const QString& name, ParamType kind1,
                          ParamType kind2 = AnyParamType)
{
    const Parameter* parameter = container->getParamByName(name, kind1, kind2);
    return parameter ? static_cast<const Kind*>(*parameter) : nullptr;
}

template <class Kind>
static Kind* findAs(ParameterContainer* container, const QString& name, ParamType kind1,
                    ParamType kind2 = AnyParamType)
{
    return const_cast<Kind*>(
        findAs<Kind>(const_cast<const ParameterContainer*>(container), name, kind1, kind2));
}

using IntGroup = NumGroupParameter<int>;
using FloatGroup = NumGroupParameter<float>;

int ParameterContainer::groupParamSize(const QString& name) const
{
    if (const auto* group = findAs<IntGroup>(this, name, IntGroupParamType, BoolParamType))
        return group->numValues();
    const auto* group = findAs<FloatGroup>(this, name, FloatGroupParamType);
    return group ? group->numValues() : 0;
}

int ParameterContainer::setIntParam(const QString& name, int value, int index)
{
    auto* group = findAs<IntGroup>(this, name, IntGroupParamType, BoolParamType);
    return group ? group->setValue(value, index) : 0;
}

int ParameterContainer::getIntParam(const QString& name, int index) const
{
    const auto* group = findAs<IntGroup>(this, name, IntGroupParamType, BoolParamType);
    return group ? group->value(index) : 0;
}

int ParameterContainer::setIntGroupParam(const QString& name, const int* values)
{
    auto* group = findAs<IntGroup>(this, name, IntGroupParamType, BoolParamType);
    return group ? group->setValues(values, -1) : 0;
}

const int* ParameterContainer::getIntGroupParam(const QString& name) const
{
    const auto* group = findAs<IntGroup>(this, name, IntGroupParamType, BoolParamType);
    return group ? group->values() : nullptr;
}

int ParameterContainer::getIntGroupParam(const QString& name, int* destination) const
{
    const auto* group = findAs<IntGroup>(this, name, IntGroupParamType, BoolParamType);
    return group ? group->getValues(destination, -1) : 0;
}

int ParameterContainer::setFloatParam(const QString& name, float value, int index)
{
    auto* group = findAs<FloatGroup>(this, name, FloatGroupParamType);
    return group ? group->setValue(value, index) : 0;
}

float ParameterContainer::getFloatParam(const QString& name, int index) const
{
    const auto* group = findAs<FloatGroup>(this, name, FloatGroupParamType);
    return group ? group->value(index) : 0.0f;
}

int ParameterContainer::setFloatGroupParam(const QString& name, const float* values)
{
    auto* group = findAs<FloatGroup>(this, name, FloatGroupParamType);
    return group ? group->setValues(values, -1) : 0;
}

const float* ParameterContainer::getFloatGroupParam(const QString& name) const
{
    const auto* group = findAs<FloatGroup>(this, name, FloatGroupParamType);
    return group ? group->values() : nullptr;
}

int ParameterContainer::getFloatGroupParam(const QString& name, float* destination) const
{
    const auto* group = findAs<FloatGroup>(this, name, FloatGroupParamType);
    return group ? group->getValues(destination, -1) : 0;
}

int ParameterContainer::setColorParam(const QString& name, const Color& color)
{
    auto* parameter = findAs<ColorParameter>(this, name, ColorParamType);
    return parameter ? parameter->setValue(color) : 0;
}

Color ParameterContainer::getColorParam(const QString& name) const
{
    const auto* parameter = findAs<ColorParameter>(this, name, ColorParamType);
    return parameter ? parameter->value() : Color{0, 0, 0, 1};
}

int ParameterContainer::setStringParam(const QString& name, const QString& text)
{
    auto* parameter = findAs<StringParameter>(this, name, StringParamType, FileNameParamType);
    if (parameter) parameter->setValue(text);
    return 0;
}

QString ParameterContainer::getStringParam(const QString& name) const
{
    const auto* parameter = findAs<StringParameter>(this, name, StringParamType, FileNameParamType);
    return parameter ? parameter->value() : QString();
}

int ParameterContainer::setListParam(const QString& name, int id)
{
    auto* parameter = findAs<ListParameter>(this, name, ListParamType);
    if (parameter) parameter->setValue(id);
    return 0;
}

const ListItem* ParameterContainer::getListParam(const QString& name) const
{
    const auto* parameter = findAs<ListParameter>(this, name, ListParamType);
    return parameter ? parameter->currentItem() : nullptr;
}

int ParameterContainer::paramFlags(const QString& name) const
{
    const Parameter* parameter = getParamByName(name);
    return parameter ? parameter->displayFlags() : 0;
}

void ParameterContainer::setParamFlags(const QString& name, int flags)
{
    if (Parameter* parameter = getParamByName(name)) parameter->setDisplayFlags(flags);
}

QList<ParameterCallback>& ParameterContainer::paramCallbacks()
{
    return m_signalsBlocked ? m_recorder : m_callbacks;
}

void ParameterContainer::paramChangeStore(IParameterContainer* container, Parameter* parameter,
                                          void*)
{
    QList<Parameter*>& changed = static_cast<ParameterContainer*>(container)->m_changed;
    if (!changed.contains(parameter)) changed.append(parameter);
}

void ParameterContainer::blockSignals(bool block)
{
    if (block == m_signalsBlocked) return;
    m_signalsBlocked = block;
    if (block) {
        m_changed.clear();
        return;
    }
    const QList<ParameterCallback> callbacks = m_callbacks;
    const QList<Parameter*> changed = m_changed;
    for (const ParameterCallback& callback : callbacks) {
        if (!callback.function) continue;
        for (Parameter* parameter : changed) callback.function(this, parameter, callback.userData);
    }
}

void ParameterContainer::setUndoBlockCallback(const UndoBlockCallback* callback)
{
    m_undoBlock = callback ? *callback : UndoBlockCallback();
}

int ParameterContainer::undoBlockBegin(const QString& text, int id)
{
    if (m_undoBlockActive) undoBlockEnd(true);
    m_undoBlockActive = true;
    if (m_undoBlock.begin) m_undoBlock.begin(this, text, id, m_undoBlock.userData);
    return 0;
}

int ParameterContainer::undoBlockEnd(bool commit)
{
    m_undoBlockActive = false;
    if (m_undoBlock.end) m_undoBlock.end(this, commit, m_undoBlock.userData);
    return 0;
}

IParameterContainer* ParameterContainer::referenceCopy()
{
    auto copy = std::make_unique<ParameterContainer>(m_name, m_text);
    copy->m_help = m_help;
    copy->m_lists = m_lists;
    for (const ParameterList& list : std::as_const(m_lists))
        for (Parameter* parameter : list.parameters) parameter->addRefContainer(copy.get());
    return copy.release();
}

static bool removeParam(QList<ParameterList>& lists, Parameter* parameter)
{
    return std::any_of(lists.begin(), lists.end(), [parameter](ParameterList& list) {
        return list.parameters.removeOne(parameter);
    });
}

void ParameterContainer::dereferenceParam(Parameter* parameter)
{
    Q_ASSERT(parameter);
    m_changed.removeOne(parameter);
    if (removeParam(m_lists, parameter)) return;
    for (IParameterContainer* child : std::as_const(m_children))
        if (removeParam(child->paramLists(), parameter)) return;
}

QList<Parameter*> ParameterContainer::keyframableParams() const
{
    QList<Parameter*> parameters;
    visitParams(*this, [&](Parameter* parameter) {
        if (parameter->supportsKeyframes()) parameters.append(parameter);
        return false;
    });
    return parameters;
}

void ParameterContainer::setNumFrames(int count)
{
    if (count < 0) return;
    const QWriteLocker locker(&m_lock);
    m_numFrames = count;
    for (IParameterContainer* child : std::as_const(m_children)) child->setNumFrames(count);
}

bool ParameterContainer::isKeyframe(int frame) const
{
    const QReadLocker locker(&m_lock);
    const QList<Parameter*> parameters = keyframableParams();
    return std::any_of(parameters.begin(), parameters.end(), [frame](const Parameter* parameter) {
        return parameter->isKeyframe(frame);
    });
}

QList<int> ParameterContainer::keyframes() const
{
    const QReadLocker locker(&m_lock);
    QSet<int> frames;
    for (const Parameter* parameter : keyframableParams()) {
        for (int frame : parameter->keyframes())
            if (frame < m_numFrames) frames.insert(frame);
    }
    QList<int> sorted = frames.values();
    std::sort(sorted.begin(), sorted.end());
    return sorted;
}

int ParameterContainer::setKeyframeAt(int frame)
{
    const QWriteLocker locker(&m_lock);
    for (Parameter* parameter : keyframableParams())
        if (parameter->setKeyframeAt(frame) < 0) return -1;
    return 0;
}

int ParameterContainer::deleteKeyframe(int frame)
{
    const QWriteLocker locker(&m_lock);
    for (Parameter* parameter : keyframableParams())
        if (parameter->deleteKeyframe(frame) < 0) return -1;
    return 0;
}

int ParameterContainer::moveKeyframe(int from, int to)
{
    const QWriteLocker locker(&m_lock);
    for (Parameter* parameter : keyframableParams())
        if (parameter->moveKeyframe(from, to) < 0) return -1;
    return 0;
}

int ParameterContainer::setCurrentFrame(int frame)
{
    if (frame == m_currentFrame) return 0;
    const QWriteLocker locker(&m_lock);
    m_currentFrame = frame;
    for (Parameter* parameter : keyframableParams())
        if (parameter->setCurrentFrame(frame) < 0) return -1;
    return 0;
}

int ParameterContainer::unknownParam(const QDomElement&)
{
    return 0;
}

int ParameterContainer::unknownParamList(const QDomElement&)
{
    return 0;
}

QDomElement ParameterContainer::createXmlSection(QDomDocument& document, bool, bool) const
{
    return document.createElement(m_name);
}

static QDomElement appendChild(QDomElement& parent, QDomDocument& document, const QString& tag)
{
    return parent.appendChild(document.createElement(tag)).toElement();
}

int ParameterContainer::storeState(QDomDocument& document, QDomElement& parent, bool callbacks,
                                   bool embed) const
{
    QDomElement section = createXmlSection(document, callbacks, embed);
    parent.appendChild(section);
    const QReadLocker locker(&m_lock);
    if (m_currentFrame != 0)
        appendChild(section, document, "keyframes").setAttribute("curr_frame", m_currentFrame);
    for (const ParameterList& list : m_lists) {
        QDomElement set = appendChild(section, document, "paramset");
        set.setAttribute("name", list.name);
        set.setAttribute("active", int(list.active));
        for (const Parameter* parameter : list.parameters) {
            QDomElement element = appendChild(set, document, "param");
            parameter->store(element, document);
        }
    }
    if (embed) {
        visitParams(m_lists, [&](const Parameter* parameter) {
            parameter->embedData(section, document);
            return false;
        });
    }
    for (const ParamStoreCallback& callback : m_storeCallbacks) {
        if (!callback.function) continue;
        QDomElement custom = document.createElement("custom");
        callback.function(this, custom, callback.userData);
        section.appendChild(custom);
    }
    return 0;
}

int ParameterContainer::loadState(const QDomElement& section)
{
    const QWriteLocker locker(&m_lock);
    m_currentFrame = 0;
    QList<IParameterContainer*> changed;
    QDomElement child = section.firstChildElement();
    for (; !child.isNull(); child = child.nextSiblingElement()) {
        const QString tag = child.tagName();
        if (tag == "keyframes") {
            const QString frame = child.attribute("curr_frame");
            if (!frame.isEmpty()) m_currentFrame = frame.toInt();
        } else if (tag == "data") {
            const QString owner = child.attribute("owner");
            Parameter* parameter = owner.isEmpty() ? nullptr : getParamByName(owner);
            if (parameter) parameter->parseEmbeddedData(child);
        } else if (tag == "paramset") {
            loadParamList(child, &changed);
        }
    }
    for (IParameterContainer* container : std::as_const(changed)) {
        const QList<ParameterCallback> callbacks = container->paramCallbacks();
        for (const ParameterCallback& callback : callbacks)
            if (callback.function) callback.function(container, nullptr, callback.userData);
    }
    return 0;
}

static void addOnce(QList<IParameterContainer*>* containers, IParameterContainer* container)
{
    if (container && !containers->contains(container)) containers->append(container);
}

void ParameterContainer::loadParamList(const QDomElement& element,
                                       QList<IParameterContainer*>* changed)
{
    const QString name = element.attribute("name");
    const auto list = std::find_if(m_lists.begin(), m_lists.end(), [&](const ParameterList& list) {
        return !name.isEmpty() && list.name == name;
    });
    if (list == m_lists.end()) {
        if (name.isEmpty() || !m_lists.isEmpty()) unknownParamList(element);
        return;
    }
    const QString active = element.attribute("active");
    if (!active.isEmpty()) list->active = active.toInt() != 0;
    const QList<Parameter*> parameters = list->parameters;
    QDomElement child = element.firstChildElement();
    for (; !child.isNull(); child = child.nextSiblingElement()) {
        const QString paramName = child.attribute("name");
        const auto found =
            std::find_if(parameters.begin(), parameters.end(), [&](const Parameter* parameter) {
                return !paramName.isEmpty() && parameter->name() == paramName;
            });
        if (found == parameters.end()) {
            if (paramName.isEmpty() || !parameters.isEmpty()) unknownParam(child);
            continue;
        }
        (*found)->load(child);
        addOnce(changed, (*found)->container());
        for (IParameterContainer* container : (*found)->refContainers())
            addOnce(changed, container);
    }
}

} // namespace HVUtils
