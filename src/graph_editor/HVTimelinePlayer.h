#pragma once

#include <QThread>

class HVTimeline;

/// Calls for one frame after the other, 40 a second at most. An interruption request stops it; the
/// timeline waits for that before it goes.
class HVTimelinePlayer : public QThread
{
    Q_OBJECT

public:
    explicit HVTimelinePlayer(HVTimeline* timeline)
        : m_timeline(timeline)
    {
    }

protected:
    void run() override;

private:
    HVTimeline* m_timeline;
};
