#pragma once

class QString;

namespace HVUtils {

/// Hears how far a long operation is, and may stop it. Worker threads call it, several at once.
class StatusObserver
{
public:
    virtual ~StatusObserver() = default;

    virtual void started() {}
    virtual void statusChanged(const QString&) {}
    virtual void operationStarted(double /*share*/) {}
    /// Both are the part of the work that is done, 0 to 1.
    virtual void completePercentChanged(double /*done*/, double /*total*/) {}
    /// Comes at the end of an operation and again at the end of the whole run.
    virtual void completed() {}
    virtual bool cancelationRequested() = 0;
};

} // namespace HVUtils
