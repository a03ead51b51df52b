#include "app/About.h"

#include <QBoxLayout>
#include <QDialogButtonBox>
#include <QEvent>
#include <QLabel>

About::About(QWidget* parent)
    : QDialog(parent)
    , m_version(new QLabel)
{
    setObjectName("About");
    resize(512, 512);
    setSizeGripEnabled(false);

    auto* logo = new QLabel;
    logo->setObjectName("label_3");
    logo->setMinimumSize(256, 256);
    logo->setAlignment(Qt::AlignCenter);
    logo->setPixmap(QPixmap(":/Tessaro"));
    m_version->setObjectName("versionLabel");
    m_version->setAlignment(Qt::AlignCenter);
    // The style gives every widget its own font first.
    m_version->ensurePolished();
    QFont font = m_version->font();
    font.setPointSize(14);
    font.setBold(true);
    m_version->setFont(font);
    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Ok);
    buttons->setCenterButtons(true);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);

    auto* layout = new QVBoxLayout(this);
    layout->setSpacing(2);
    layout->addSpacing(32);
    layout->addWidget(logo);
    layout->addStretch();
    layout->addWidget(m_version);
    layout->addStretch();
    layout->addWidget(buttons);
    setTexts();
}

void About::setTexts()
{
    setWindowTitle(tr("About Tessaro"));
    m_version->setText(tr("Halvorn Tessaro v") + "1.5");
}

void About::changeEvent(QEvent* event)
{
    QDialog::changeEvent(event);
    if (event->type() == QEvent::LanguageChange) setTexts();
}
