#include "graphui/HVParamCrucial.h"

#include "graphui/HVNGObject.h"
#include "graphui/HVNodeDescriptionTitle.h"
#include "graphui/HVParamAtom.h"
#include "graphui/KDSynchronizedFormLayout.h"
#include "nodes/hvn_nodegraph.h"

#include <QGroupBox>
#include <QVBoxLayout>

#include <algorithm>

using namespace HVUtils;

HVParamCrucial::HVParamCrucial(HVNGObject* object, QWidget* parent, bool showTitle)
    : QWidget(parent)
    , m_object(object)
    , m_container(new QWidget(this))
{
    createUI(showTitle);
}

HVParamCrucial::~HVParamCrucial()
{
    qDeleteAll(m_atoms);
}

void HVParamCrucial::createUI(bool showTitle)
{
    auto* form = new KDSynchronizedFormLayout;
    m_container->setLayout(form);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    if (showTitle) {
        auto* title = new HVNodeDescriptionTitle;
        title->setText(tr("Important Parameters of %1").arg(m_object->graph()->displayName()));
        layout->addWidget(title);
    }
    layout->addWidget(m_container);

    collectAtoms(m_object);
    const HVNodes::Node* section = nullptr;
    for (HVParamAtom* atom : std::as_const(m_atoms)) {
        if (atom->node() != section) addHeading(form, atom->node(), !section);
        section = atom->node();
        atom->setTargetLayout(form);
        atom->createUI();
    }
}

void HVParamCrucial::addHeading(KDSynchronizedFormLayout* form, const HVNodes::Node* node,
                                bool isFirst)
{
    const auto addGap = [form] {
        form->addItem(new QSpacerItem(0, 2, QSizePolicy::Minimum, QSizePolicy::Fixed));
    };
    if (!isFirst) addGap();
    const QString name = node->displayName().replace("&", "&&"); // no letter to press
    auto* heading = new QGroupBox(tr("Node %1").arg(name));
    heading->setFlat(true);
    form->addRow(heading);
    addGap();
}

void HVParamCrucial::collectAtoms(HVNGObject* object)
{
    const QList<HVNodes::Node*>& nodes = object->graph()->nodes();
    for (auto node = nodes.rbegin(); node != nodes.rend(); ++node) {
        const QUuid& type = (*node)->descriptor()->uuid;
        if (m_collectedTypes.contains(type)) continue;
        m_collectedTypes.append(type);
        collectAtoms(*node);
    }
    for (HVNGObject* child : object->getChildObjectList(false)) collectAtoms(child);
}

void HVParamCrucial::collectAtoms(HVNodes::Node* node)
{
    const QList<ParameterList>& lists = node->paramContainer()->paramLists();
    for (int i = 0; i < lists.size(); ++i) {
        for (Parameter* parameter : lists[i].parameters) {
            if (!(parameter->displayFlags() & ParamImportant)) continue;
            auto* atom = new HVParamAtom(parameter, m_container);
            atom->setOwnsParameter(false);
            atom->setNode(node);
            atom->setListIndex(i);
            connect(atom, &HVParamAtom::aboutToChange, this, &HVParamCrucial::aboutToChange);
            connect(atom, &HVParamAtom::addParamUndo, this, &HVParamCrucial::addParamUndo);
            connect(atom, &HVParamAtom::updateStatusForDependencies, this,
                    &HVParamCrucial::updateStatusForDependencies);
            m_atoms.append(atom);
        }
    }
}

void HVParamCrucial::setInDestruction()
{
    for (HVParamAtom* atom : std::as_const(m_atoms)) atom->setInDestruction(true);
}

bool HVParamCrucial::containsNodeParameter(const HVNodes::Node* node) const
{
    return std::any_of(m_atoms.begin(), m_atoms.end(),
                       [node](const HVParamAtom* atom) { return atom->node() == node; });
}

void HVParamCrucial::checkUpdateNodeParameters(HVNodes::Node* node)
{
    for (const ParameterList& list : node->paramContainer()->paramLists())
        for (Parameter* parameter : list.parameters)
            for (HVParamAtom* atom : std::as_const(m_atoms)) atom->paramChanged(parameter);
}

void HVParamCrucial::updateStatusForDependencies(HVNodes::Node* node, int)
{
    for (HVParamAtom* atom : std::as_const(m_atoms))
        if (atom->node() == node) atom->updateVisibilityStatus();
}
