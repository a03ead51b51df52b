#include "app/TitleBarWidget.h"

#include "style/HVStyleValues.h"
#include "widgets/DockWidgetTitleBar.h"
#include "widgets/PressedButtonsToolBar.h"
#include "widgets/PressedToolBar.h"

#include <QContextMenuEvent>
#include <QDockWidget>
#include <QHBoxLayout>
#include <QMenu>
#include <QPainter>

namespace {

constexpr int HEIGHT = 40;

} // namespace

TitleBarWidget::TitleBarWidget(QWidget* parent)
    : QWidget(parent)
    , m_closeAction(new QAction("close", this))
    , m_restoreAction(new QAction("restore", this))
    , m_minimazeAction(new QAction("minimaze", this))
    , m_widgetLayout(new QHBoxLayout)
    , m_rightToolBar(new PressedToolBar)
    , m_centralToolBar(new PressedButtonsToolBar)
    , m_rightColumnSwitches(new TitleToolBar)
    , m_leftToolBar(new TitleToolBar)
    , m_rightColumnBar(new TitleToolBar)
{
    m_closeAction->setShortcut(Qt::ALT | Qt::Key_F4);
    setFixedHeight(HEIGHT);
    m_centralToolBar->setIconSize({25, 25});
    m_centralToolBar->layout()->setSpacing(2);
    // Its separator has this height before there are buttons, too.
    m_centralToolBar->setMinimumHeight(34);
    m_centralToolBar->addSeparator();
    m_leftToolBar->setWindowTitle(tr("Document"));
    m_centralToolBar->setWindowTitle(tr("View"));
    m_rightToolBar->setWindowTitle(tr("Adjustments"));
    m_rightToolBar->hide();
    m_rightColumnSwitches->setWindowTitle(tr("Panels"));
    m_rightColumnBar->setWindowTitle(tr("Window"));

    auto* layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_leftToolBar);
    layout->addWidget(m_centralToolBar);
    layout->addLayout(m_widgetLayout);
    layout->addStretch();
    layout->addWidget(m_rightToolBar);
    layout->addWidget(createSeparatorBar());
    layout->addWidget(m_rightColumnSwitches);
    layout->addWidget(createSeparatorBar());
    layout->addWidget(m_rightColumnBar);
    layout->addSpacing(5);
}

TitleToolBar* TitleBarWidget::createSeparatorBar()
{
    auto* bar = new TitleToolBar;
    bar->addSeparator();
    bar->setFixedHeight(HEIGHT);
    return bar;
}

QToolBar* TitleBarWidget::centralToolBar() const
{
    return m_centralToolBar;
}

QToolBar* TitleBarWidget::rightToolBar() const
{
    return m_rightToolBar;
}

void TitleBarWidget::addWidget(QWidget* widget)
{
    m_widgetLayout->addWidget(widget);
}

QSize TitleBarWidget::sizeHint() const
{
    return {0, HEIGHT};
}

void TitleBarWidget::mousePressEvent(QMouseEvent* event)
{
    if (event->button() == Qt::LeftButton && !qobject_cast<QDockWidget*>(parentWidget())) {
        m_pressPoint = event->position().toPoint();
    } else {
        QWidget::mousePressEvent(event);
    }
}

void TitleBarWidget::mouseReleaseEvent(QMouseEvent* event)
{
    if (event->button() == Qt::LeftButton && !m_pressPoint.isNull()) {
        m_pressPoint = QPoint();
    } else {
        QWidget::mouseReleaseEvent(event);
    }
}

void TitleBarWidget::mouseMoveEvent(QMouseEvent* event)
{
    // The window has the system's own frame to be moved by.
    if (m_pressPoint.isNull() || !(event->buttons() & Qt::LeftButton))
        QWidget::mouseMoveEvent(event);
}

void TitleBarWidget::paintEvent(QPaintEvent*)
{
    // As long as the bar is wide: only the first colours show.
    QPainter(this).fillRect(
        rect(), HVStyleValues::gradient("MenuBarEmptyArea.backgroundGradient", 0, width() - 1));
}

void TitleBarWidget::contextMenuEvent(QContextMenuEvent* event)
{
    event->ignore();
    QMenu menu;
    if (!titleBarButtonRect(this, Qt::WindowMinimizeButtonHint).isNull())
        menu.addActions({m_restoreAction, m_minimazeAction});
    menu.addSeparator();
    if (!titleBarButtonRect(this, Qt::WindowCloseButtonHint).isNull())
        menu.addAction(m_closeAction);
    menu.exec(event->globalPos());
    event->accept();
}
