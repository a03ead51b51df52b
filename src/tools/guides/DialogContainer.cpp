#include "tools/guides/DialogContainer.h"

#include <QDialogButtonBox>
#include <QPushButton>
#include <QVBoxLayout>

DialogContainer::DialogContainer(QWidget* parent)
    : QDialog(parent)
    , m_layout(new QVBoxLayout)
    , m_buttons(new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel))
{
    setObjectName("DialogContainer");
    setWindowTitle(tr("Dialog"));
    resize(400, 300);
    connect(m_buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(m_buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    auto* outer = new QVBoxLayout(this);
    outer->addLayout(m_layout);
    outer->addWidget(m_buttons);
}

void DialogContainer::setInnerWidget(QWidget* widget)
{
    m_layout->addWidget(widget);
    // The Tab key follows the order in which widgets come in.
    m_buttons->setParent(nullptr);
    QDialog::layout()->addWidget(m_buttons);
}

void DialogContainer::showEvent(QShowEvent* event)
{
    // Return would else open the dialog of the first colour.
    m_buttons->button(QDialogButtonBox::Ok)->setFocus();
    QDialog::showEvent(event);
}
