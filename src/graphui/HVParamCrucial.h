#pragma once

#include <QList>
#include <QUuid>
#include <QWidget>

class HVNGObject;
class HVParamAtom;
class KDSynchronizedFormLayout;
class QBuffer;

namespace HVNodes {
class Node;
class NodeGraph;
} // namespace HVNodes

/// The settings of a graph filter: the important parameters of its nodes and of those in the graphs
/// inside it, a section for each type of nodes, all in one form. Of several nodes of a type only
/// the last one is shown. Edits go straight into the nodes. Call setInDestruction() before the
/// graph or the panel goes.
class HVParamCrucial : public QWidget
{
    Q_OBJECT

public:
    HVParamCrucial(HVNGObject* object, QWidget* parent, bool showTitle);
    ~HVParamCrucial() override;

    /// From now on nothing here follows the nodes or changes them.
    void setInDestruction();
    bool containsNodeParameter(const HVNodes::Node* node) const;
    /// Shows the values of a node's parameters again.
    void checkUpdateNodeParameters(HVNodes::Node* node);
    /// One for each row.
    const QList<HVParamAtom*>& atoms() const { return m_atoms; }

public slots:
    void updateStatusForDependencies(HVNodes::Node* node, int listIndex);

signals:
    /// Nobody may run the graph in another thread from here on.
    void aboutToChange();
    /// The user edited a parameter; the receiver owns the buffer with the node's state before.
    void addParamUndo(HVParamAtom* atom, QBuffer* state);

private:
    void createUI(bool showTitle);
    void collectAtoms(HVNGObject* object);
    void collectAtoms(HVNodes::Node* node);
    void addHeading(KDSynchronizedFormLayout* form, const HVNodes::Node* node, bool isFirst);

    HVNGObject* m_object;
    QList<HVParamAtom*> m_atoms;
    QList<QUuid> m_collectedTypes;
    QWidget* m_container;
};
