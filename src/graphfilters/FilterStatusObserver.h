#pragma once

#include "hv_utils/hvu_status.h"

#include <QElapsedTimer>
#include <QMutex>
#include <QObject>

/// Tells how far a render is, at most twice a second, and stops it when cancel() was called. All
/// threads of the render use it.
class FilterStatusObserver : public QObject, public HVUtils::StatusObserver
{
    Q_OBJECT

public:
    void started() override;
    void completePercentChanged(double done, double total) override;
    void completed() override;
    bool cancelationRequested() override;

    /// The time of the last report, or that of the whole run once it is over.
    qint64 milliseconds() const;

public slots:
    /// Has no effect on a run that is yet to start.
    void cancel();

signals:
    void percentCompleted(int percent);

private:
    mutable QMutex m_mutex;
    bool m_isCancelled = false;
    double m_lastDone = 0;
    QElapsedTimer m_timer;
    qint64 m_lastTime = 0;
};
