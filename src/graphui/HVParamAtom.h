#pragma once

#include <QWidget>

#include <memory>

class KDSynchronizedFormLayout;
class ParamControls;
class QBuffer;

namespace HVNodes {
class Node;
}
namespace HVUtils {
class IParameterContainer;
class Parameter;
} // namespace HVUtils

/// The editor of one parameter: a row with a label and controls. It owns the parameter unless told
/// otherwise, and puts its row into itself unless it is given a form. Bound to a node, it follows
/// changes from elsewhere, hides with the parameter's list and announces each edit. Set it up, then
/// call createUI() once.
class HVParamAtom : public QWidget
{
    Q_OBJECT

public:
    explicit HVParamAtom(HVUtils::Parameter* parameter, QWidget* parent = nullptr);
    /// An editor under the same widget, bound to the same node, of a copy of the parameter.
    HVParamAtom(const HVParamAtom& other);
    HVParamAtom& operator=(const HVParamAtom&) = delete;
    ~HVParamAtom() override;

    void setNode(HVNodes::Node* node);
    /// Of the parameter's list in the node's container.
    void setListIndex(int index) { m_listIndex = index; }
    void setOwnsParameter(bool ownsIt) { m_ownsParameter = ownsIt; }
    void setTargetLayout(KDSynchronizedFormLayout* layout) { m_targetLayout = layout; }
    void createUI();

    HVUtils::Parameter* parameter() const { return m_parameter; }
    HVNodes::Node* node() const { return m_node; }

    /// Ends all contact with the parameter and the node, which may go before the editor does.
    void setInDestruction(bool isInDestruction);

    /// Null stands for all parameters.
    void paramChanged(HVUtils::Parameter* parameter);
    void applyParamStateToUI();
    void updateVisibilityStatus();

    /// The parameters of the node as XML; the caller owns the buffer. Null without a node.
    QBuffer* storeParamState() const;
    static QString floatToString(float value);

signals:
    /// Nobody may read the parameter in another thread from here on.
    void aboutToChange();
    /// The user edited the parameter. The buffer holds the state of the node's parameters before;
    /// the receiver owns it.
    void addParamUndo(HVParamAtom* atom, QBuffer* state);
    /// The editor of a list shows another choice: lists of parameters may have come or gone.
    void updateStatusForDependencies(HVNodes::Node* node, int listIndex);

private:
    HVUtils::IParameterContainer* container() const;
    void unbind();
    void announce();
    void chooseFile();

    HVUtils::Parameter* m_parameter;
    HVNodes::Node* m_node = nullptr;
    int m_listIndex = 0;
    KDSynchronizedFormLayout* m_targetLayout = nullptr;
    bool m_ownsParameter = true;
    bool m_isInDestruction = false;
    ParamControls* m_controls = nullptr;
    std::unique_ptr<QBuffer> m_before; ///< the state when an edit began
};
