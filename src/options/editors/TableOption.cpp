#include "options/editors/TableOption.h"

#include "options/editors/GridTable.h"
#include "options/editors/GridTableCell.h"

#include <QHeaderView>
#include <QLabel>
#include <QVBoxLayout>

TableOption::TableOption(int columns, const QString& name, QObject* parent)
    : Option(name, parent)
    , m_panel(new QWidget)
    , m_grid(new GridTable(columns))
{
    setOwnLabel(true);
    auto* layout = new QVBoxLayout(m_panel);
    layout->setContentsMargins(0, 0, 0, 0);
    if (!name.isEmpty()) {
        auto* caption = new QLabel(name);
        caption->setAlignment(Qt::AlignLeft);
        layout->addWidget(caption);
    }
    layout->addWidget(m_grid);
    m_grid->setAccessibleName(name);
    connect(m_grid, &QTableWidget::currentCellChanged, this, &TableOption::onCellSelected);
}

TableOption::~TableOption()
{
    delete m_panel;
}

QWidget* TableOption::widget() const
{
    return m_panel;
}

int TableOption::columnCount() const
{
    return m_panel ? m_grid->columnCount() : 0;
}

int TableOption::rowCount() const
{
    return m_panel ? m_grid->rowCount() : 0;
}

void TableOption::setCellSizeHint(const QSize& size)
{
    if (!m_panel) return;
    m_grid->verticalHeader()->setDefaultSectionSize(size.height());
    m_grid->verticalHeader()->setSectionResizeMode(QHeaderView::Fixed);
    m_grid->horizontalHeader()->setMinimumSectionSize(size.width());
}

void TableOption::append(GridTableCell* cell, const QString& name)
{
    if (!m_panel) return;
    const int row = int(m_cells.size()) / m_grid->columnCount();
    const int column = int(m_cells.size()) % m_grid->columnCount();
    if (row >= m_grid->rowCount()) m_grid->insertRow(row);
    m_cells.append(cell);
    m_grid->setCellWidget(row, column, cell);
    if (name.isEmpty()) return;
    cell->setToolTip(name);
    QAbstractItemModel* model = m_grid->model();
    model->setData(model->index(row, column), name, Qt::AccessibleTextRole);
}

GridTableCell* TableOption::cellAt(int row, int column) const
{
    const bool inGrid = row >= 0 && column >= 0 && row < rowCount() && column < columnCount();
    return inGrid ? m_cells.value(row * columnCount() + column) : nullptr;
}

QLabel* TableOption::getCellWidget(int row, int column) const
{
    const GridTableCell* cell = cellAt(row, column);
    return cell ? qobject_cast<QLabel*>(cell->content()) : nullptr;
}

void TableOption::setCurrentCell(int row, int column)
{
    if (row < rowCount() && column < columnCount()) m_grid->setCurrentCell(row, column);
}

void TableOption::selectCell(int row, int column)
{
    if (!m_panel) return;
    onCellSelected(row, column, m_grid->currentRow(), m_grid->currentColumn());
    m_grid->setCurrentCell(row, column);
}

void TableOption::onCellSelected(int currentRow, int currentColumn, int previousRow,
                                 int previousColumn)
{
    GridTableCell* current = cellAt(currentRow, currentColumn);
    GridTableCell* previous = cellAt(previousRow, previousColumn);
    if (!current) {
        // An empty place of the last row: the cell before stays selected and tells so again.
        if (previous) m_grid->setCurrentCell(previousRow, previousColumn);
        return;
    }
    if (previous) previous->setSelected(false);
    current->setSelected(true);
    emit cellSelected(currentRow, currentColumn);
}

void TableOption::setEnabled(bool enabled)
{
    if (m_panel) m_panel->setEnabled(enabled);
}
