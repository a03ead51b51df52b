/*
 * Sets up a bare table that starts without rows and serves as a grid for cell widgets, with no
 * headers, grid lines or editing.
 */
#include "options/GridTable.h"

#include <QHeaderView>
#include <QStyledItemDelegate>

namespace {

/// The cells' widgets paint themselves.
class StyledDelegate : public QStyledItemDelegate
{
public:
    using QStyledItemDelegate::QStyledItemDelegate;
    void paint(QPainter*, const QStyleOptionViewItem&, const QModelIndex&) const override {}
};

} // namespace

GridTable::GridTable(int columns)
    : QTableWidget(0, columns)
{
    // The view does not take ownership of a delegate; the parent does.
    setItemDelegate(new StyledDelegate(this));
    horizontalHeader()->hide();
    verticalHeader()->hide();
    setShowGrid(false);
    setEditTriggers(NoEditTriggers);
}

void GridTable::resizeEvent(QResizeEvent* event)
{
    // The base class goes first, so listeners to resized() meet a table that has handled its new
    // size.
    QTableWidget::resizeEvent(event);
    emit resized();
}
