#pragma once

#include "hv_utils/Unit.h"

#include <QSize>
#include <QString>

/// A named document size in a unit of its own, filed under a category.
class SizeTemplate
{
public:
    SizeTemplate(const QString& menuName, const QSize& size, const QString& category,
                 const QString& units)
        : m_menuName(menuName)
        , m_size(size)
        , m_category(category)
        , m_unit(units)
    {
    }

    QString menuName() const { return m_menuName; }
    QSize size() const { return m_size; }
    int width() const { return m_size.width(); }
    int height() const { return m_size.height(); }
    QString category() const { return m_category; }
    QString units() const { return m_unit.toString(); }
    bool isValid() const { return m_unit.isValid(); }

    /// Names don't count: the same size in the same unit is the same preset.
    bool operator==(const SizeTemplate& other) const
    {
        return units() == other.units() && m_size == other.m_size;
    }

private:
    QString m_menuName;
    QSize m_size;
    QString m_category;
    Unit m_unit;
};
