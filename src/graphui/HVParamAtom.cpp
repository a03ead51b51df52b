/*
 * Links a parameter to the controls that edit it and, after setNode(), to the container of a node.
 * Changes in the container arrive through a callback and refresh the controls; an edit in the
 * controls saves the earlier state and then emits it for undo. Without a node there is no undo
 * state, and the visibility is left alone.
 */
#include "graphui/HVParamAtom.h"

#include "graphui/KDSynchronizedFormLayout.h"
#include "graphui/ParamControls.h"
#include "graphui/ParamState.h"
#include "graphui/ValueField.h"
#include "nodes/hvn_node.h"

#include <QBuffer>
#include <QPointer>

using namespace HVUtils;

HVParamAtom::HVParamAtom(Parameter* parameter, QWidget* parent)
    : QWidget(parent)
    , m_parameter(parameter)
{
}

HVParamAtom::HVParamAtom(const HVParamAtom& other)
    : QWidget(other.parentWidget())
    , m_parameter(other.m_parameter ? other.m_parameter->clone() : nullptr)
    , m_listIndex(other.m_listIndex)
{
    // Set before the controls are made, because createUI() brings them up to date only if there is
    // a node.
    if (other.m_node) setNode(other.m_node);
    createUI();
}

HVParamAtom::~HVParamAtom()
{
    // The callback goes first, or the container could call a widget that is being destroyed. The
    // controls go before the parameter they work on.
    unbind();
    delete m_controls;
    if (m_ownsParameter) delete m_parameter;
}

IParameterContainer* HVParamAtom::container() const
{
    return m_node ? m_node->paramContainer() : nullptr;
}

void HVParamAtom::setNode(HVNodes::Node* node)
{
    // Removes the earlier registration, so that a second call does not leave two.
    unbind();
    m_node = node;
    if (IParameterContainer* params = container())
        params->paramCallbacks().append({paramChangeCallback<HVParamAtom>, this});
}

void HVParamAtom::unbind()
{
    if (IParameterContainer* params = container())
        params->paramCallbacks().removeOne({paramChangeCallback<HVParamAtom>, this});
    m_node = nullptr;
}

void HVParamAtom::createUI()
{
    if (!m_parameter || m_controls) return;
    m_controls = new ParamControls(m_parameter, this);
    connect(m_controls, &ParamControls::changing, this, [this] {
        emit aboutToChange();
        // Taken before the value changes; announce() passes it on afterwards.
        m_before.reset(storeParamState());
    });
    connect(m_controls, &ParamControls::changed, this, &HVParamAtom::announce);
    connect(m_controls, &ParamControls::fileWanted, this, &HVParamAtom::chooseFile);
    if (m_targetLayout) {
        hide(); // the row is elsewhere
        m_controls->addTo(m_targetLayout);
    } else {
        auto* form = new KDSynchronizedFormLayout;
        setLayout(form);
        m_controls->addTo(form);
    }
    if (!m_node) return;
    updateVisibilityStatus();
    applyParamStateToUI();
}

void HVParamAtom::setInDestruction(bool isInDestruction)
{
    m_isInDestruction = isInDestruction;
    // The node is let go whichever value is passed, so after false it has to be set again.
    unbind();
    if (isInDestruction && m_controls) m_controls->detach();
}

void HVParamAtom::paramChanged(Parameter* parameter)
{
    // A null parameter concerns every atom, another one's parameter is ignored.
    if (m_isInDestruction || (parameter && parameter != m_parameter)) return;
    updateVisibilityStatus();
    applyParamStateToUI();
}

void HVParamAtom::applyParamStateToUI()
{
    if (!m_controls || m_isInDestruction) return;
    m_controls->refresh();
    if (m_node && m_parameter->type() == ListParamType)
        emit updateStatusForDependencies(m_node, m_listIndex);
}

void HVParamAtom::updateVisibilityStatus()
{
    const IParameterContainer* params = container();
    if (!params || !m_controls || m_isInDestruction) return;
    const QList<ParameterList>& lists = params->paramLists();
    // An index beyond the lists leaves the visibility as it is.
    if (m_listIndex < lists.size()) m_controls->setVisible(lists[m_listIndex].active);
}

// The caller owns the buffer, which is null without a node.
QBuffer* HVParamAtom::storeParamState() const
{
    const IParameterContainer* params = container();
    return params ? ParamState::store(params) : nullptr;
}

QString HVParamAtom::floatToString(float value)
{
    return ValueField::toText(value);
}

void HVParamAtom::announce()
{
    // Ownership of the state passes to the receiver of the signal.
    if (m_node) emit addParamUndo(this, m_before.release());
}

void HVParamAtom::chooseFile()
{
    std::unique_ptr<QBuffer> before(storeParamState());
    const QPointer<HVParamAtom> self = this;
    const QString path =
        ParamControls::chooseFile(window(), tr("Open Texture"), tr("Image File (*.jpg)"));
    // The widget can be deleted while the file dialog is open, so no member may be touched before
    // this check.
    if (!self || m_isInDestruction) return;
    emit aboutToChange();
    if (!path.isEmpty()) static_cast<StringParameter*>(*m_parameter)->setValue(path);
    applyParamStateToUI();
    m_before = std::move(before);
    announce();
}
