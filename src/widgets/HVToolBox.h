#pragma once

#include "widgets/HVToolBoxButton.h"

#include <QWidget>

class QVBoxLayout;

/// A column of sections, each a header with a page below it. A click on a header opens or closes
/// its page; any number may be open, and a whole section can be hidden.
class HVToolBox : public QWidget
{
    Q_OBJECT

public:
    explicit HVToolBox(QWidget* parent = nullptr);

    int count() const { return int(m_items.size()); }
    QWidget* widget(int index) const;
    /// The section of a page or of a header; -1 when there is none.
    int indexOf(const QWidget* widget) const;

    bool isExpanded(int index) const;
    bool isExpanded(const QWidget* widget) const { return isExpanded(indexOf(widget)); }
    void setExpanded(int index, bool expanded);
    void setExpanded(const QWidget* widget, bool expanded)
    {
        setExpanded(indexOf(widget), expanded);
    }

    // The functions of QWidget show and hide the whole box.
    using QWidget::isVisible;
    using QWidget::setVisible;
    bool isVisible(int index) const;
    bool isVisible(const QWidget* widget) const { return isVisible(indexOf(widget)); }
    void setVisible(int index, bool visible);
    void setVisible(const QWidget* widget, bool visible) { setVisible(indexOf(widget), visible); }

    void setItemText(int index, const QString& text);

    /// Inserts a closed section and returns its index; an index outside the list appends.
    int insertItem(int index, QWidget* widget, const QString& text);
    int addItem(QWidget* widget, const QString& text) { return insertItem(count(), widget, text); }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    struct Item
    {
        HVToolBoxButton* button;
        QWidget* widget;
    };

    bool has(int index) const { return index >= 0 && index < count(); }

    QList<Item> m_items;
    QVBoxLayout* m_layout;
};
