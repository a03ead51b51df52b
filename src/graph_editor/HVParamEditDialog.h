#pragma once

#include <QDialog>

class QLabel;
class QLineEdit;
class QTreeWidget;
class QTreeWidgetItem;

namespace HVUtils {
class IParameterContainer;
class Parameter;
} // namespace HVUtils

/// Lists the parameters of a container, says which of them are important and describes them in the
/// user's own words. Every change counts at once, however the dialog is closed.
class HVParamEditDialog : public QDialog
{
    Q_OBJECT

public:
    HVParamEditDialog(QWidget* parent, HVUtils::IParameterContainer* container);

private slots:
    void on_treeWidget_itemChanged(QTreeWidgetItem* item, int column);
    void on_treeWidget_currentItemChanged(QTreeWidgetItem* item);
    void on_userDescriptionEdit_editingFinished();

private:
    void createUI();
    void fillTree(HVUtils::IParameterContainer* container);

    QTreeWidget* m_tree;
    QLabel* m_descriptionLabel;
    QLineEdit* m_descriptionEdit;
    HVUtils::Parameter* m_parameter = nullptr; ///< that of the current item
};
