#pragma once

#include <QTimer>

class SelectionItem;

/// Moves the dashes of all selection outlines, as long as one of them is seen.
class Flicker : public QTimer
{
    Q_OBJECT

public:
    static Flicker* instance();

    void addItem(SelectionItem* item) { m_items.append(item); }
    void removeItem(SelectionItem* item) { m_items.removeOne(item); }
    /// How far the dashes have moved, in pixels.
    int offset() const { return m_offset; }

private:
    explicit Flicker(QObject* parent);
    void onTimeout();

    QList<SelectionItem*> m_items;
    int m_offset = 0;
};
