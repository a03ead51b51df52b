#include "app/TopSettingsWidget.h"

#include "app/ToolSettingsContainer.h"

#include <QFrame>
#include <QHBoxLayout>

TopSettingsWidget::TopSettingsWidget(QWidget* parent)
    : QWidget(parent)
    , m_content(new QWidget(this))
    , m_layout(new QHBoxLayout(m_content))
    , m_settingsButton(new ToolSettingsContainer)
{
    m_layout->setContentsMargins(0, 0, 6, 0);
    rebuildLayout();
}

void TopSettingsWidget::addWidget(QWidget* widget, Position position)
{
    if (position == BeforeButton) m_firstGroup.append(widget);
    if (position == BehindButton) m_secondGroup.append(widget);
    rebuildLayout();
}

QFrame* TopSettingsWidget::addSeparator(Position position)
{
    auto* line = new QFrame(m_content);
    line->setObjectName("line");
    line->setFrameShape(QFrame::VLine);
    line->setFrameShadow(QFrame::Sunken);
    addWidget(line, position);
    return line;
}

void TopSettingsWidget::rebuildLayout()
{
    constexpr int REST = 5;
    while (QLayoutItem* item = m_layout->takeAt(0)) delete item;
    for (QWidget* widget : std::as_const(m_firstGroup))
        m_layout->addWidget(widget, 0, Qt::AlignLeft);
    m_layout->addWidget(m_settingsButton);
    for (QWidget* widget : std::as_const(m_secondGroup)) m_layout->addWidget(widget);
    m_layout->addStretch(REST);
}

QSize TopSettingsWidget::sizeHint() const
{
    return m_content->sizeHint();
}

QSize TopSettingsWidget::minimumSizeHint() const
{
    return {0, m_content->minimumSizeHint().height()};
}

void TopSettingsWidget::placeContent()
{
    m_content->setGeometry(0, 0, qMax(width(), m_content->minimumSizeHint().width()), height());
}

bool TopSettingsWidget::event(QEvent* event)
{
    if (event->type() == QEvent::LayoutRequest) {
        updateGeometry();
        placeContent();
    }
    return QWidget::event(event);
}

void TopSettingsWidget::resizeEvent(QResizeEvent*)
{
    placeContent();
}

ToolWidgetsContainer* TopSettingsWidget::settingsContainer() const
{
    return m_settingsButton->container();
}
