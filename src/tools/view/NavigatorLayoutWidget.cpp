#include "tools/view/NavigatorLayoutWidget.h"

#include "tools/view/NavigatorWidget.h"

#include <QHBoxLayout>

NavigatorLayoutWidget::NavigatorLayoutWidget(QWidget* navigator, QWidget* parent)
    : QWidget(parent)
    , m_navigator(navigator)
{
    constexpr int indent = 10;
    constexpr int rest = 20;
    auto row = new QHBoxLayout(this);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(0);
    row->addSpacerItem(new QSpacerItem(indent, 0, QSizePolicy::Minimum, QSizePolicy::Minimum));
    row->addWidget(m_navigator);
    row->addSpacerItem(new QSpacerItem(rest, rest, QSizePolicy::Expanding, QSizePolicy::Minimum));
    setLayoutDirection(Qt::LeftToRight);
    setFixedHeight(NavigatorWidget::DEFAULT_SIZE);
}
