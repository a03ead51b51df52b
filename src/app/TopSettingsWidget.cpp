#include "app/TopSettingsWidget.h"

#include "app/ToolSettingsContainer.h"
#include "style/HVStyleValues.h"

#include <QApplication>
#include <QFrame>
#include <QHBoxLayout>
#include <QToolButton>

static constexpr int ARROW_WIDTH = 22;

TopSettingsWidget::TopSettingsWidget(QWidget* parent)
    : QWidget(parent)
    , m_content(new QWidget(this))
    , m_more(new QToolButton(this))
    , m_layout(new QHBoxLayout(m_content))
    , m_settingsButton(new ToolSettingsContainer)
{
    m_layout->setContentsMargins(0, 0, 6, 0);
    m_more->setAccessibleName(tr("More Settings"));
    m_more->setToolTip(tr("More Settings"));
    m_more->setAutoFillBackground(true);
    m_more->setFocusPolicy(Qt::NoFocus);
    m_more->hide();
    connect(m_more, &QToolButton::clicked, this, &TopSettingsWidget::showRest);
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* entered) {
        if (entered && m_content->isAncestorOf(entered)) reveal(entered);
    });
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
    const int hidden = hiddenWidth();
    m_offset = qBound(0, m_offset, hidden);
    m_content->setGeometry(-m_offset, 0, qMax(width(), m_content->minimumSizeHint().width()),
                           height());
    m_more->setGeometry(width() - ARROW_WIDTH, 0, ARROW_WIDTH, height());
    // Each icon that is set asks for another layout.
    const QString arrow = m_offset < hidden ? "moreRight" : "moreLeft";
    if (std::exchange(m_arrow, arrow) != arrow) m_more->setIcon(HVStyleValues::pixmap(arrow));
    m_more->setVisible(hidden > 0);
    m_more->raise();
}

int TopSettingsWidget::hiddenWidth() const
{
    const int needed = m_content->minimumSizeHint().width();
    return needed > width() ? needed - width() + ARROW_WIDTH : 0;
}

/// The next part, and from the last one back to the first.
void TopSettingsWidget::showRest()
{
    constexpr int OVERLAP = 60;
    const bool isLast = m_offset == hiddenWidth();
    m_offset = isLast ? 0 : m_offset + qMax(width() - ARROW_WIDTH - OVERLAP, OVERLAP);
    placeContent();
}

void TopSettingsWidget::reveal(QWidget* widget)
{
    const int left = widget->mapTo(m_content, QPoint()).x();
    const int last = left + widget->width() - (width() - ARROW_WIDTH);
    m_offset = qMin(qMax(m_offset, last), left);
    placeContent();
}

bool TopSettingsWidget::event(QEvent* event)
{
    if (event->type() == QEvent::LayoutRequest) {
        // Another tool's settings begin at their start.
        const int width = m_content->minimumSizeHint().width();
        if (std::exchange(m_contentWidth, width) != width) m_offset = 0;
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
