#pragma once

#include <QWidget>

/// A framed cell around one widget; the selected one is lit.
class GridTableCell : public QWidget
{
    Q_OBJECT

public:
    explicit GridTableCell(QWidget* content);

    QWidget* content() const { return m_content; }
    bool isSelected() const { return m_selected; }
    void setSelected(bool selected);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QWidget* m_content;
    bool m_selected = false;
};
