#pragma once

#include <QColor>

/// The foreground and background colour that all tools share.
class GlobalSettings
{
public:
    virtual ~GlobalSettings() = default;
    virtual QColor foregroundColor() const = 0;
    virtual QColor backgroundColor() const = 0;
};
