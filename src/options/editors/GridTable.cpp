#include "options/editors/GridTable.h"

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
    setItemDelegate(new StyledDelegate(this));
    horizontalHeader()->hide();
    verticalHeader()->hide();
    // The columns share the visible width.
    horizontalHeader()->setSectionResizeMode(QHeaderView::Stretch);
    setShowGrid(false);
    setEditTriggers(NoEditTriggers);
    // Cells light up by themselves, and the empty places of the last row must not.
    setSelectionMode(NoSelection);
    // Who passes by on the way to the next control keeps the choice.
    setTabKeyNavigation(false);
}

QSize GridTable::sizeHint() const
{
    constexpr int VISIBLE_ROWS = 5;
    const int rows = std::clamp(rowCount(), 1, VISIBLE_ROWS);
    return {QTableWidget::sizeHint().width(),
            rows * verticalHeader()->defaultSectionSize() + 2 * frameWidth()};
}
