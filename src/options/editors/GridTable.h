#pragma once

#include <QTableWidget>

/// The bare grid of a table option: no headers, no lines, only the widgets in its cells.
class GridTable : public QTableWidget
{
public:
    explicit GridTable(int columns);

    /// As high as its rows; more than a few have to scroll.
    QSize sizeHint() const override;
};
