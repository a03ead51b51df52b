#pragma once

class QString;

namespace HVUtils {

/// Hears how far a long operation is, and may stop it. Worker threads call it, several at once.
class StatusObserver
{
public:
    virtual ~StatusObserver() = default;

    virtual void started() = 0;
    virtual void statusChanged(const QString& status) = 0;
    virtual void operationStarted(double share) = 0;
    /// The part of the work that is done, 0 to 1. The second number has no reader.
    virtual void completePercentChanged(double done, double total) = 0;
    /// Comes at the end of an operation and again at the end of the whole run.
    virtual void completed() = 0;
    virtual bool cancelationRequested() = 0;
};

} // namespace HVUtils
