#include "app/RightPanel.h"

#include "widgets/PressedToolBar.h"

#include <QAction>
#include <QDockWidget>
#include <QScrollArea>
#include <QScrollBar>
#include <QSplitter>
#include <QTimer>
#include <QVBoxLayout>
#include <QWheelEvent>

RightPanel::RightPanel(QWidget* parent)
    : QWidget(parent)
    , m_toolBar(new PressedToolBar)
    , m_splitter(new QSplitter(Qt::Vertical))
    , m_scrollArea(new QScrollArea)
{
    m_toolBar->setWindowTitle(tr("Pages"));
    m_toolBar->setIconSize({21, 21});
    m_toolBar->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    m_splitter->setChildrenCollapsible(false);
    m_scrollArea->setFrameShape(QFrame::NoFrame);
    m_scrollArea->setFocusPolicy(Qt::NoFocus);
    m_scrollArea->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_scrollArea->setWidgetResizable(true);
    m_scrollArea->setWidget(m_splitter);
    m_scrollArea->viewport()->installEventFilter(this);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->setAlignment(Qt::AlignTop);
    layout->addWidget(m_toolBar);
    layout->addWidget(m_scrollArea);
}

void RightPanel::addTool(QAction* action, QWidget* widget)
{
    m_pages.insert(action, widget);
    m_splitter->addWidget(widget);
    m_toolBar->addAction(action);
    connect(action, &QAction::triggered, this, &RightPanel::minimazed);
    widget->setVisible(action->isChecked());
}

QSize RightPanel::minimumSizeHint() const
{
    QSize size = QWidget::minimumSizeHint();
    for (const QWidget* page : m_pages)
        size.setWidth(qMax(size.width(), page->minimumSizeHint().width()));
    size.rwidth() += m_scrollArea->verticalScrollBar()->sizeHint().width();
    return size;
}

void RightPanel::minimazed(bool show)
{
    QWidget* page = m_pages.value(qobject_cast<QAction*>(sender()));
    if (!qobject_cast<QDockWidget*>(page)) return;
    page->setVisible(show);
    if (!show || !isVisible()) return;
    giveRoom(page);
    // Once the column has grown.
    QTimer::singleShot(0, page, [this, page] { m_scrollArea->ensureWidgetVisible(page, 0, 0); });
}

void RightPanel::giveRoom(QWidget* page)
{
    m_splitter->refresh();
    QList<int> sizes = m_splitter->sizes();
    const auto largest = std::max_element(sizes.begin(), sizes.end());
    int& size = sizes[m_splitter->indexOf(page)];
    const QWidget* giver = m_splitter->widget(int(largest - sizes.begin()));
    const int room =
        std::min(page->sizeHint().height() - size, *largest - giver->minimumSizeHint().height());
    if (room <= 0) return;
    *largest -= room;
    size += room;
    m_splitter->setSizes(sizes);
}

bool RightPanel::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() != QEvent::Wheel) return QWidget::eventFilter(watched, event);
    const QWidget* viewport = m_scrollArea->viewport();
    const auto* wheel = static_cast<QWheelEvent*>(event);
    const QWidget* under = viewport->childAt(wheel->position().toPoint());
    for (; under && under != viewport; under = under->parentWidget()) {
        const auto* list = qobject_cast<const QAbstractScrollArea*>(under);
        if (!list || list->verticalScrollBar()->maximum() == 0) continue;
        event->accept();
        return true;
    }
    return false;
}

void RightPanel::showEvent(QShowEvent* event)
{
    QWidget::showEvent(event);
    emit shown();
}

void RightPanel::hideEvent(QHideEvent* event)
{
    QWidget::hideEvent(event);
    emit hidden();
}
