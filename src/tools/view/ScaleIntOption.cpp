#include "tools/view/ScaleIntOption.h"

#include "style/HVStyleValues.h"

#include <QToolButton>

ScaleIntOption::ScaleIntOption(int value, const QString& name, QObject* parent)
    : Option(name, parent)
    , TemplateOption(name.isEmpty() ? tr("Zoom") : name, 1)
    , m_outerRow(new QWidget)
{
    auto* layout = new QHBoxLayout(m_outerRow);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(row());
    addButton("scale_plus", tr("Increase Zoom"), &ScaleIntOption::increaseByStep);
    addButton("scale_minus", tr("Reduce Zoom"), &ScaleIntOption::reduceByStep);
    waitForTyping();
    connectSignals(this);
    setValue(value);
}

ScaleIntOption::~ScaleIntOption()
{
    delete m_outerRow;
}

void ScaleIntOption::addButton(const QString& picture, const QString& text,
                               void (ScaleIntOption::*slot)())
{
    auto* button = new QToolButton;
    button->setIcon(HVStyleValues::pixmap(picture));
    button->setToolTip(text);
    button->setStatusTip(text);
    button->setAccessibleName(text);
    connect(button, &QToolButton::pressed, this, slot);
    m_outerRow->layout()->addWidget(button);
}
