#include "spare/HVTitleBar.h"

#include "style/HVStyleValues.h"
#include "widgets/HVTitleBarButton.h"

#include <QBoxLayout>
#include <QFrame>
#include <QToolButton>

using namespace HVStyleValues;

HVTitleBar::HVTitleBar(QWidget* parent)
    : QWidget(parent)
    , m_layout(new QHBoxLayout(this))
{
    m_layout->setContentsMargins(0, 0, 0, 2);
    setFixedHeight(27);
}

void HVTitleBar::addWidget(QWidget* widget)
{
    m_layout->addWidget(widget);
}

void HVTitleBar::addToolButton(QToolButton* button)
{
    m_layout->addWidget(button);
}

void HVTitleBar::addTitleBarButton(HVTitleBarButton* button)
{
    m_layout->addWidget(button);
}

void HVTitleBar::addSeparator()
{
    auto* line = new QFrame(this);
    line->setFrameStyle(int(QFrame::VLine) | int(QFrame::Sunken));
    m_layout->addWidget(line);
}

void HVTitleBar::addSpacerItem(QSpacerItem* spacer)
{
    m_layout->addSpacerItem(spacer);
}

QSize HVTitleBar::sizeHint() const
{
    return HVStyleConfig::instance()->value<QSize>("HVTitleBar.sizeHint");
}

void HVTitleBar::paintEvent(QPaintEvent*)
{
    const int w = width();
    const int h = height();
    QPainter painter(this);
    painter.setPen(pen("HVTitleBar.borderTopPen"));
    drawStraight(&painter, 0, 0, w - 1, 0);
    painter.fillRect(0, 1, w, h - 3, gradient("HVTitleBar.backgroundGradient", 1, h - 3));
    painter.setPen(pen("HVTitleBar.borderBottomPen"));
    drawStraight(&painter, 0, h - 2, w - 1, h - 2);
    drawStraight(&painter, 0, h - 1, w - 1, h - 1);
}
