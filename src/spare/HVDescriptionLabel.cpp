#include "spare/HVDescriptionLabel.h"

#include "graph_editor/HVNodeDescriptionEdit.h"
#include "graphui/HVNodeDescriptionTitle.h"

#include <QLabel>
#include <QVBoxLayout>

HVDescriptionLabel::HVDescriptionLabel(QWidget* parent)
    : QWidget(parent)
    , m_picture(new QLabel)
    , m_text(new HVNodeDescriptionEdit)
{
    auto* title = new HVNodeDescriptionTitle;
    title->setText(tr("Description"));
    m_picture->setMaximumSize(120, 80);
    m_picture->setAlignment(Qt::AlignLeft | Qt::AlignTop);

    auto* left = new QVBoxLayout;
    left->setContentsMargins(12, 9, 9, 9);
    left->addWidget(m_picture);
    left->addStretch(1);
    auto* below = new QHBoxLayout;
    below->addLayout(left);
    below->addWidget(m_text);

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(title);
    layout->addLayout(below);
    setMinimumHeight(200);
}

void HVDescriptionLabel::displayHelpItem(const HVUtils::HelpItem* item)
{
    m_text->showHelp(item);
}

void HVDescriptionLabel::setImage(const QImage* image)
{
    m_picture->setPixmap(QPixmap::fromImage(*image));
}

void HVDescriptionLabel::clear()
{
    m_text->clear();
}
