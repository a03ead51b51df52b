#pragma once

class HVTimeline;
class HVTimelineWidget;
class QLabel;
class QSpinBox;
class QToolButton;

/// The controls of a timeline, on both sides of its ruler.
class Ui_HVTimeline
{
public:
    void setupUi(HVTimeline* panel);

    HVTimelineWidget* timeline;
    QSpinBox* firstFrameSB;
    QSpinBox* currentFrameSB;
    QSpinBox* endFrameSB;
    QSpinBox* durationSB;
    QLabel* durationLabel;
    QToolButton* autoAnimationTB;
    QToolButton* addKeyframeTB;
    QToolButton* removeKeyframeTB;
    QToolButton* gotoFirstFrameTB;
    QToolButton* gotoPrevKeyframeTB;
    QToolButton* playBackwardTB;
    QToolButton* stopTB;
    QToolButton* playForwardTB;
    QToolButton* gotoNextKeyframeTB;
    QToolButton* gotoEndFrameTB;
    QToolButton* playLoopTB;
    QToolButton* playPingPongTB;
    QToolButton* playOnceTB;
};
