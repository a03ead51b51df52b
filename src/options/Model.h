#pragma once

#include <QList>

template <class T>
class Model;

/// One view of a model's value. It belongs to one model at most and leaves it when it dies.
template <class T>
class ModelItem
{
public:
    ModelItem() = default;
    virtual ~ModelItem()
    {
        if (m_model) m_model->removeItem(this);
    }
    Q_DISABLE_COPY_MOVE(ModelItem)

    virtual void updateItem(const T& value) = 0;

protected:
    Model<T>* model() const { return m_model; }

private:
    friend class Model<T>;
    Model<T>* m_model = nullptr;
};

/// A value that a tool owns and any number of option widgets share.
template <class T>
class Model
{
public:
    explicit Model(const T& value = T())
        : m_value(value)
    {
    }
    virtual ~Model()
    {
        for (ModelItem<T>* item : std::as_const(m_items)) item->m_model = nullptr;
    }
    Q_DISABLE_COPY_MOVE(Model)

    const T& value() const { return m_value; }

    /// Stores the value and tells every item but `origin`, the one it comes from; a tool passes
    /// none. Unchanged values are announced too.
    void setValue(const T& value, ModelItem<T>* origin = nullptr)
    {
        if (m_busy) return;
        m_value = value;
        const T announced = value;
        const QList<ModelItem<T>*> items = m_items;
        for (ModelItem<T>* item : items)
            if (item != origin && m_items.contains(item)) item->updateItem(announced);
    }

    /// Binds an item and shows it the value. What the item makes of it (a clamped number, say)
    /// never reaches the model.
    void addItem(ModelItem<T>* item)
    {
        if (!item) return;
        if (item->m_model && item->m_model != this) item->m_model->removeItem(item);
        if (!m_items.contains(item)) m_items.append(item);
        item->m_model = this;
        m_busy = true;
        item->updateItem(m_value);
        m_busy = false;
    }

private:
    friend class ModelItem<T>;
    void removeItem(ModelItem<T>* item) { m_items.removeAll(item); }

    bool m_busy = false;
    T m_value;
    QList<ModelItem<T>*> m_items;
};
