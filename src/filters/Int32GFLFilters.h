#pragma once

#include "filters/GflFilters.h"

/// The library filters with a strength, which a dialog asks for.
class Int32GFLFilters : public GflFilters
{
    Q_OBJECT

public:
    static inline const QString UUID = "be3fdf31-c4ce-4be2-9ce7-6aee2f4f9c12";

    explicit Int32GFLFilters(QObject* parent);

    QString uuid() const override { return UUID; }
};
