/*
 * Builds the panel of an option group and passes streaming, enabling and view mode down to its
 * leaves. Adding an option flattens it: its leaves are listed here and their widgets move into
 * this panel, while the option itself is not kept. The panel is created with the first widget, as
 * a form or a row, and then keeps that layout. The group does not own its leaves through this
 * list, so it skips those that have died.
 */
#include "options/Option.h"

#include "options/BoolOption.h"

#include <QCheckBox>
#include <QDebug>
#include <QFormLayout>
#include <QHBoxLayout>
#include <QLabel>

Option::Option(QObject* parent)
    : QObject(parent)
{
}

Option::Option(const QString& name, QObject* parent)
    : Option(Form, name, parent)
{
}

Option::Option(Layout layout, const QString& name, QObject* parent)
    : QObject(parent)
    , m_name(name)
    , m_layout(layout)
{
}

Option::~Option()
{
    // Deletes the controls shown in the panel too, so a leaf may outlive its own widget.
    delete m_panel;
}

QWidget* Option::widget() const
{
    return m_panel;
}

QList<Option*> Option::leaves() const
{
    QList<Option*> living;
    for (const QPointer<Option>& option : m_suboptions)
        if (option) living.append(option);
    return living;
}

QList<Option*> Option::suboptions() const
{
    const QList<Option*> all = leaves();
    // The cast is needed because callers get options that they may change.
    return all.isEmpty() ? QList<Option*>{const_cast<Option*>(this)} : all;
}

void Option::serialize(QDataStream* stream) const
{
    // Nothing marks where one leaf ends and the next begins. Reading works only with the same
    // leaves in the same order, so adding or moving one changes the format.
    for (const Option* option : leaves()) option->serialize(stream);
}

void Option::deserialize(QDataStream* stream)
{
    for (Option* option : leaves()) option->deserialize(stream);
}

void Option::addSuboption(Option* option, BoolOption* enabler, bool enableWhenChecked)
{
    const QList<Option*> added = option->suboptions();
    // True if this option was added to `option` as a leaf, or is `option` itself while still
    // empty. It would become its own leaf, and serialize() would never return.
    if (added.contains(this)) {
        qDebug() << "Detected circular dependencies: Option `" << option->name()
                 << "` already contains option `" << m_name << "`";
        return;
    }
    for (Option* leaf : added) m_suboptions.append(leaf);

    if (enabler) {
        // With enableWhenChecked false, an unchecked box gives false == false, so the option
        // starts enabled; changed(true) then calls setDisabled(true).
        option->setEnabled(enabler->value() == enableWhenChecked);
        connect(enabler, &BoolOption::changed, option,
                enableWhenChecked ? &Option::setEnabled : &Option::setDisabled);
    }
    for (const Option* leaf : added) {
        QWidget* control = leaf->widget();
        // A group that is still empty has no panel; it gets no row but stays among the leaves that
        // are streamed.
        if (!control) continue;
        // A row shows every name; a form leaves it to check boxes and to options that draw their
        // own title.
        auto* checkBox = qobject_cast<QCheckBox*>(control);
        if (checkBox) checkBox->setText(m_layout == Form ? leaf->name() : QString());
        const bool labelled = m_layout == Horizontal || !(leaf->m_hasOwnLabel || checkBox);
        addWidget(control, labelled ? leaf->name() : QString());
    }
}

void Option::addWidget(QWidget* widget, const QString& label)
{
    if (!m_panel) createPanel();
    // A name that the option has given its control itself is kept.
    if (!label.isEmpty() && widget->accessibleName().isEmpty()) widget->setAccessibleName(label);

    if (m_formLayout) {
        if (label.isEmpty()) {
            m_formLayout->addRow(widget);
        } else {
            m_formLayout->addRow(label, widget);
        }
        return;
    }
    if (!label.isEmpty()) {
        auto* text = new QLabel(label);
        // labelOf() finds the label of a row by its buddy.
        text->setBuddy(widget);
        m_rowLayout->addWidget(text);
    }
    m_rowLayout->addWidget(widget);
}

void Option::createPanel()
{
    m_panel = new ToolWidget;
    // The mode may have been set before there was a panel.
    m_panel->viewMode = m_viewMode;
    if (m_layout == Horizontal) {
        m_rowLayout = new QHBoxLayout(m_panel);
    } else {
        m_formLayout = new QFormLayout(m_panel);
        m_formLayout->setLabelAlignment(Qt::AlignLeft | Qt::AlignVCenter);
        constexpr int ROW_SPACING = 4;
        m_formLayout->setVerticalSpacing(ROW_SPACING);
        m_formLayout->setFieldGrowthPolicy(QFormLayout::AllNonFixedFieldsGrow);
    }
}

QWidget* Option::labelOf(QWidget* widget) const
{
    if (m_formLayout) return m_formLayout->labelForField(widget);
    const QList<QLabel*> labels = m_panel ? m_panel->findChildren<QLabel*>() : QList<QLabel*>();
    for (QLabel* label : labels)
        if (label->buddy() == widget) return label;
    return nullptr;
}

void Option::setSuboptionVisible(Option* option, bool visible)
{
    const QList<Option*> shown = option->suboptions();
    for (const Option* leaf : leaves()) {
        QWidget* control = leaf->widget();
        // Matches the option itself or, for a group, the leaves it has now, since those are what
        // this group lists.
        if (!control || (leaf != option && !shown.contains(leaf))) continue;
        control->setVisible(visible);
        if (QWidget* label = labelOf(control)) label->setVisible(visible);
    }
}

void Option::setLayoutMargins(const QMargins& margins)
{
    if (m_panel) m_panel->layout()->setContentsMargins(margins);
}

void Option::setWidgetViewMode(ToolWidget::ViewMode mode)
{
    m_viewMode = mode;
    if (m_panel) {
        m_panel->viewMode = mode;
        m_panel->update();
    }
    for (Option* option : leaves()) option->setWidgetViewMode(mode);
}

void Option::setEnabled(bool enabled)
{
    if (m_panel) m_panel->setEnabled(enabled);
    // The loop matters for a group added with an enabler: its controls have moved to the outer
    // panel, where its own panel no longer reaches them.
    for (Option* option : leaves()) option->setEnabled(enabled);
}

void Option::setDisabled(bool disabled)
{
    if (m_panel) m_panel->setDisabled(disabled);
    for (Option* option : leaves()) option->setDisabled(disabled);
}
