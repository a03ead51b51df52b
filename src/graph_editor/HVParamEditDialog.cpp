#include "graph_editor/HVParamEditDialog.h"

#include "hv_utils/hvu_paramcontainer.h"

#include <QDialogButtonBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QTreeWidget>
#include <QVBoxLayout>

using namespace HVUtils;

namespace {

enum Column { Name, Type, Description, Important };

QString typeName(ParamType type)
{
    static const QMap<ParamType, const char*> NAMES{
        {GroupBoxParamType, QT_TRANSLATE_NOOP("HVParamEditDialog", "Group Box")},
        {FloatGroupParamType, QT_TRANSLATE_NOOP("HVParamEditDialog", "Float Value")},
        {IntGroupParamType, QT_TRANSLATE_NOOP("HVParamEditDialog", "Int Value")},
        {BoolParamType, QT_TRANSLATE_NOOP("HVParamEditDialog", "Check Box")},
        {ColorParamType, QT_TRANSLATE_NOOP("HVParamEditDialog", "Color")},
        {ListParamType, QT_TRANSLATE_NOOP("HVParamEditDialog", "List Box")},
        {StringParamType, QT_TRANSLATE_NOOP("HVParamEditDialog", "String")},
        {FileNameParamType, QT_TRANSLATE_NOOP("HVParamEditDialog", "Filename")},
        {ButtonGroupParamType, QT_TRANSLATE_NOOP("HVParamEditDialog", "Button")},
        {ImageParamType, QT_TRANSLATE_NOOP("HVParamEditDialog", "Image")},
    };
    return HVParamEditDialog::tr(
        NAMES.value(type, QT_TRANSLATE_NOOP("HVParamEditDialog", "Unknown")));
}

/// Null for the item of a list.
Parameter* parameterOf(const QTreeWidgetItem* item)
{
    return item ? static_cast<Parameter*>(item->data(Name, Qt::UserRole).value<void*>()) : nullptr;
}

QTreeWidgetItem* createItem(Parameter* parameter)
{
    auto* item =
        new QTreeWidgetItem({parameter->name(), typeName(parameter->type()), parameter->uiText()});
    item->setData(Name, Qt::UserRole, QVariant::fromValue<void*>(parameter));
    if (parameter->type() != GroupBoxParamType) {
        const bool isImportant = parameter->displayFlags() & ParamImportant;
        item->setCheckState(Important, isImportant ? Qt::Checked : Qt::Unchecked);
    }
    return item;
}

} // namespace

HVParamEditDialog::HVParamEditDialog(QWidget* parent, IParameterContainer* container)
    : QDialog(parent)
{
    createUI();
    fillTree(container);
    // A click and the keyboard both end here.
    connect(m_tree, &QTreeWidget::itemChanged, this, &HVParamEditDialog::on_treeWidget_itemChanged);
    connect(m_tree, &QTreeWidget::currentItemChanged, this,
            &HVParamEditDialog::on_treeWidget_currentItemChanged);
    connect(m_descriptionEdit, &QLineEdit::editingFinished, this,
            &HVParamEditDialog::on_userDescriptionEdit_editingFinished);
}

void HVParamEditDialog::createUI()
{
    setWindowTitle(tr("Parameter Dialog"));
    resize(836, 410);
    m_tree = new QTreeWidget;
    m_tree->setObjectName("treeWidget");
    m_tree->setAccessibleName(tr("Parameters"));
    m_tree->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::MinimumExpanding);
    m_tree->setHeaderLabels({tr("Name"), tr("Type"), tr("Description"), tr("Important")});
    m_tree->setColumnWidth(Name, 280);
    m_tree->setColumnWidth(Type, 220);
    m_tree->setColumnWidth(Description, 180);

    m_descriptionEdit = new QLineEdit;
    m_descriptionEdit->setObjectName("userDescriptionEdit");
    m_descriptionEdit->setMinimumWidth(300);
    m_descriptionLabel = new QLabel(tr("Custom Description:"));
    m_descriptionLabel->setBuddy(m_descriptionEdit);
    on_treeWidget_currentItemChanged(nullptr);
    auto* form = new QFormLayout;
    form->setFieldGrowthPolicy(QFormLayout::FieldsStayAtSizeHint);
    form->addRow(m_descriptionLabel, m_descriptionEdit);

    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Ok);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);

    auto* layout = new QVBoxLayout(this);
    layout->addWidget(m_tree, 10);
    layout->addLayout(form);
    layout->addWidget(buttons);
}

void HVParamEditDialog::fillTree(IParameterContainer* container)
{
    for (const ParameterList& list : container->paramLists()) {
        auto* top = new QTreeWidgetItem(m_tree, {list.name, tr("Parameter List")});
        QTreeWidgetItem* parent = top;
        for (Parameter* parameter : list.parameters) {
            QTreeWidgetItem* item = createItem(parameter);
            const bool isGroup = parameter->type() == GroupBoxParamType;
            (isGroup ? top : parent)->addChild(item);
            if (isGroup) parent = item;
        }
    }
    m_tree->expandAll();
}

void HVParamEditDialog::on_treeWidget_itemChanged(QTreeWidgetItem* item, int column)
{
    Parameter* parameter = parameterOf(item);
    if (column != Important || !parameter) return;
    const int others = parameter->displayFlags() & ~ParamImportant;
    const bool isImportant = item->checkState(Important) == Qt::Checked;
    parameter->setDisplayFlags(others | (isImportant ? ParamImportant : 0));
}

void HVParamEditDialog::on_treeWidget_currentItemChanged(QTreeWidgetItem* item)
{
    m_parameter = parameterOf(item);
    m_descriptionEdit->setText(m_parameter ? m_parameter->userDescription() : QString());
    m_descriptionEdit->setEnabled(m_parameter);
    m_descriptionLabel->setEnabled(m_parameter);
}

void HVParamEditDialog::on_userDescriptionEdit_editingFinished()
{
    if (m_parameter) m_parameter->setUserDescription(m_descriptionEdit->text());
}
