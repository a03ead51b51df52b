#include "graph_editor/HVTimelinePlayer.h"

#include "graph_editor/HVTimeline.h"

void HVTimelinePlayer::run()
{
    constexpr int FRAME_TIME = 25;
    bool goesOn = m_timeline->playNextFrame(true);
    while (goesOn && !isInterruptionRequested()) {
        // Frames that take long to show must not pile up.
        do {
            msleep(FRAME_TIME);
        } while (m_timeline->isFrameWaiting() && !isInterruptionRequested());
        if (!isInterruptionRequested()) goesOn = m_timeline->playNextFrame(false);
    }
}
