#pragma once

class QMimeData;

/// A tool that takes clipboard data.
class PasteReceiver
{
public:
    virtual bool checkMime(const QMimeData* data) const = 0;
    virtual void paste(const QMimeData* data) = 0;

protected:
    ~PasteReceiver() = default;
};
