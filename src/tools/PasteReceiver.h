#pragma once

#include <functional>

class QMimeData;

/// A tool that takes clipboard data.
class PasteReceiver
{
public:
    virtual bool checkMime(const QMimeData* data) const = 0;
    /// Calls `makeRoom`, which adds a layer for it, once it knows that there is something to paste.
    /// Without one the selected layer has to take it.
    virtual void paste(const QMimeData* data, const std::function<void()>& makeRoom) = 0;

protected:
    ~PasteReceiver() = default;
};
