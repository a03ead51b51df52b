#pragma once

#include "options/Option.h"

class GridTable;
class GridTableCell;
class QLabel;

/// A grid of cells below the option's name, one of which is selected.
class TableOption : public Option
{
    Q_OBJECT

public:
    TableOption(int columns, const QString& name, QObject* parent = nullptr);
    ~TableOption() override;

    int columnCount() const;
    int rowCount() const;
    /// The least width of the columns and the height of the rows.
    void setCellSizeHint(const QSize& size);
    /// Fills the grid row by row. The name tells what the cell shows, to the eye in a tip.
    void append(GridTableCell* cell, const QString& name = QString());
    void setCurrentCell(int row, int column);
    /// What the cell shows; null where there is none.
    QLabel* getCellWidget(int row, int column) const;

    QWidget* widget() const override;

public slots:
    void setEnabled(bool enabled) override;
    void setDisabled(bool disabled) override { setEnabled(!disabled); }

signals:
    void cellSelected(int row, int column);

protected:
    /// Selects a cell and tells so, even when it is selected already.
    void selectCell(int row, int column);

private:
    void onCellSelected(int currentRow, int currentColumn, int previousRow, int previousColumn);
    GridTableCell* cellAt(int row, int column) const;

    QPointer<QWidget> m_panel;
    GridTable* m_grid;
    QList<GridTableCell*> m_cells;
};
