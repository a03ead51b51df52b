#pragma once

#include "filters/GflFilters.h"

/// The library filters without a setting: each changes the layer at once.
class SimpleGFLFilters : public GflFilters
{
    Q_OBJECT

public:
    static inline const QString UUID = "96857bbc-cb55-4b03-8782-635725e1f787";

    explicit SimpleGFLFilters(QObject* parent);

    QString uuid() const override { return UUID; }
};
