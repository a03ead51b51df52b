#include "layers/TableWidget.h"

#include "layers/DragPreview.h"
#include "layers/LayerView.h"

#include <QAccessibleWidget>
#include <QHeaderView>
#include <QMouseEvent>

/// Assistive tools see the rows' controls; in a table they would find empty cells.
static QAccessibleInterface* accessibleList(const QString& className, QObject* object)
{
    if (className != "TableWidget") return nullptr;
    return new QAccessibleWidget(static_cast<QWidget*>(object), QAccessible::List);
}

TableWidget::TableWidget(QWidget* parent)
    : QTableWidget(0, 1, parent)
    , m_preview(new DragPreview(this))
{
    QAccessible::installFactory(accessibleList);
    setFrameShape(NoFrame);
    setShowGrid(false);
    setSelectionMode(NoSelection);
    setEditTriggers(NoEditTriggers);
    // Who has chosen a layer chooses a tool next, by its key.
    setFocusPolicy(Qt::NoFocus);
    setVerticalScrollMode(ScrollPerPixel);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    horizontalHeader()->hide();
    horizontalHeader()->setMinimumSectionSize(0);
    horizontalHeader()->setStretchLastSection(true);
    verticalHeader()->hide();
    verticalHeader()->setMinimumSectionSize(0);
    verticalHeader()->setDefaultSectionSize(LayerView::HEIGHT);
}

QWidget* TableWidget::widgetAt(const QPoint& point) const
{
    return cellWidget(rowAt(point.y()), 0);
}

int TableWidget::firstRowInSight() const
{
    return std::max(0, rowAt(0));
}

int TableWidget::lastRowInSight() const
{
    const int partly = viewport()->height() / LayerView::HEIGHT + 1;
    return std::min(firstRowInSight() + partly, rowCount() - 1);
}

void TableWidget::resizeEvent(QResizeEvent* event)
{
    QTableWidget::resizeEvent(event);
    emit otherRowsInSight();
}

void TableWidget::startDraggin(int layerId, const QPoint& pressPoint)
{
    auto* row = qobject_cast<LayerView*>(cellWidget(rowCount() - 1 - layerId, 0));
    if (m_sourceId != NONE || !row) return;
    m_sourceId = m_targetId = layerId;
    m_pressPoint = pressPoint;
    m_preview->setPixmap(row->grab());
    m_preview->move(viewport()->mapTo(this, row->pos()));
    m_preview->show();
    m_preview->raise();
}

void TableWidget::mouseMoveEvent(QMouseEvent* event)
{
    if (m_sourceId == NONE) return;
    m_pointer = event->position().toPoint();
    // Brings the rows beyond the list's edge into reach.
    if (const LayerView* row = aim()) scrollTo(indexAt(row->geometry().center()));
    m_preview->move(m_preview->x(), viewport()->mapTo(this, m_pointer - m_pressPoint).y());
}

void TableWidget::scrollContentsBy(int dx, int dy)
{
    QTableWidget::scrollContentsBy(dx, dy);
    emit otherRowsInSight();
    if (m_sourceId != NONE) aim();
}

LayerView* TableWidget::aim()
{
    auto* row = qobject_cast<LayerView*>(widgetAt(m_pointer));
    if (!row) return nullptr;
    m_targetId = row->layerId();
    mark(m_targetId == m_sourceId ? nullptr : row);
    return row;
}

void TableWidget::mark(LayerView* row)
{
    if (m_markedRow == row) return;
    if (m_markedRow) m_markedRow->dragLeave();
    m_markedRow = row;
    if (row) row->dragEnter(m_sourceId);
}

void TableWidget::stopDraggin()
{
    m_preview->hide();
    mark(nullptr);
    const int source = std::exchange(m_sourceId, NONE);
    const int target = std::exchange(m_targetId, NONE);
    if (target != source) emit swapLayers(target, source);
}

// Other buttons belong to the widgets around, for their context menu.

void TableWidget::mousePressEvent(QMouseEvent* event)
{
    event->setAccepted(event->button() == Qt::LeftButton);
}

void TableWidget::mouseReleaseEvent(QMouseEvent* event)
{
    event->setAccepted(event->button() == Qt::LeftButton);
}
