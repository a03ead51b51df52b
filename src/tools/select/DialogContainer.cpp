#include "tools/select/DialogContainer.h"

#include <QDialogButtonBox>
#include <QPushButton>
#include <QVBoxLayout>

DialogContainer::DialogContainer(QWidget* parent)
    : QDialog(parent)
    , m_layout(new QVBoxLayout)
{
    setObjectName("DialogContainer");
    setWindowTitle(tr("Dialog"));
    resize(400, 300);
    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    buttons->button(QDialogButtonBox::Ok)->setDefault(true);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    auto* outer = new QVBoxLayout(this);
    outer->addLayout(m_layout);
    outer->addWidget(buttons);
}

void DialogContainer::setInnerWidget(QWidget* widget)
{
    m_layout->addWidget(widget);
}
