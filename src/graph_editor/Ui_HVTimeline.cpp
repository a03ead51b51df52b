#include "graph_editor/Ui_HVTimeline.h"

#include "graph_editor/HVTimeline.h"
#include "graph_editor/HVTimelineWidget.h"
#include "style/HVStyleValues.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QSpinBox>
#include <QToolButton>

namespace {

constexpr int HEIGHT = 59;
constexpr int RULER_HEIGHT = 44;
constexpr QSize BUTTON(21, 21);
constexpr QSize FIELD(48, 18);

QSpinBox* addSpinBox(QBoxLayout* layout, const char* name, const QString& what)
{
    auto* box = new QSpinBox;
    box->setObjectName(name);
    box->setSizePolicy(QSizePolicy::Minimum, QSizePolicy::Minimum);
    box->setMinimumSize(FIELD);
    box->setMaximumWidth(FIELD.width());
    box->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    box->setButtonSymbols(QAbstractSpinBox::NoButtons);
    box->setMinimum(1);
    box->setToolTip(what);
    box->setAccessibleName(what);
    layout->addWidget(box);
    return box;
}

QToolButton* addButton(QBoxLayout* layout, const char* name, const char* picture,
                       const QString& what)
{
    auto* button = new QToolButton;
    button->setObjectName(name);
    button->setFixedSize(BUTTON);
    button->setAutoRaise(true);
    button->setIcon(HVStyleValues::pixmap(picture));
    button->setToolTip(what);
    button->setAccessibleName(what);
    layout->addWidget(button);
    return button;
}

template <class Layout>
Layout* addLayout(QBoxLayout* parent, int spacing)
{
    auto* layout = new Layout;
    layout->setSpacing(spacing);
    if (parent) parent->addLayout(layout);
    return layout;
}

} // namespace

void Ui_HVTimeline::setupUi(HVTimeline* panel)
{
    const auto tr = [](const char* text) { return HVTimeline::tr(text); };
    panel->setObjectName("HVTimeline");
    panel->resize(776, HEIGHT);
    panel->setFixedHeight(HEIGHT);
    panel->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);

    auto* outer = new QVBoxLayout(panel);
    outer->setContentsMargins(3, 12, 3, 0);
    auto* row = addLayout<QHBoxLayout>(outer, 8);

    auto* left = addLayout<QVBoxLayout>(row, 4);
    firstFrameSB = addSpinBox(left, "firstFrameSB", tr("First frame"));
    currentFrameSB = addSpinBox(left, "currentFrameSB", tr("Current frame"));
    left->addItem(new QSpacerItem(20, 40, QSizePolicy::Minimum, QSizePolicy::Expanding));

    timeline = new HVTimelineWidget(panel);
    timeline->setObjectName("timeline");
    timeline->setAccessibleName(tr("Frames and keyframes"));
    QSizePolicy wide(QSizePolicy::MinimumExpanding, QSizePolicy::Fixed);
    wide.setHorizontalStretch(10);
    timeline->setSizePolicy(wide);
    timeline->setFixedHeight(RULER_HEIGHT);
    row->addWidget(timeline);

    auto* controls = new QWidget;
    controls->setObjectName("controlsWidget");
    row->addWidget(controls);
    auto* right = new QVBoxLayout(controls);
    right->setSpacing(1);
    right->setContentsMargins(0, 0, 0, 0);

    auto* keys = addLayout<QHBoxLayout>(right, 0);
    endFrameSB = addSpinBox(keys, "endFrameSB", tr("End frame"));
    autoAnimationTB =
        addButton(keys, "autoAnimationTB", "timelineAutoAnimation", tr("Auto Animation"));
    addKeyframeTB = addButton(keys, "addKeyframeTB", "timelineAddKeyframe", tr("Add Keyframe"));
    removeKeyframeTB =
        addButton(keys, "removeKeyframeTB", "timelineRemoveKeyframe", tr("Remove Keyframe"));
    keys->addItem(new QSpacerItem(40, 20, QSizePolicy::Expanding, QSizePolicy::Minimum));
    durationLabel = new QLabel;
    durationLabel->setObjectName("durationLabel");
    durationLabel->setFixedSize(BUTTON);
    durationLabel->setPixmap(HVStyleValues::pixmap("timelineDuration"));
    keys->addWidget(durationLabel);
    durationSB = addSpinBox(keys, "durationSB", tr("Animation Length"));

    auto* play = addLayout<QHBoxLayout>(right, 0);
    play->setContentsMargins(4, 0, 0, 0);
    gotoFirstFrameTB =
        addButton(play, "gotoFirstFrameTB", "timelineGotoStart", tr("Goto First Frame"));
    gotoPrevKeyframeTB =
        addButton(play, "gotoPrevKeyframeTB", "timelineGotoPrevKey", tr("Goto Previous Keyframe"));
    playBackwardTB = addButton(play, "playBackwardTB", "timelinePlayBackward", tr("Play Backward"));
    stopTB = addButton(play, "stopTB", "timelineStop", tr("Stop"));
    playForwardTB = addButton(play, "playForwardTB", "timelinePlayForward", tr("Play Forward"));
    gotoNextKeyframeTB =
        addButton(play, "gotoNextKeyframeTB", "timelineGotoNextKey", tr("Goto Next Keyframe"));
    gotoEndFrameTB = addButton(play, "gotoEndFrameTB", "timelineGotoEnd", tr("Goto End Frame"));
    play->addItem(new QSpacerItem(21, 20, QSizePolicy::Fixed, QSizePolicy::Minimum));
    playLoopTB = addButton(play, "playLoopTB", "timelinePlayLoop", tr("Play Loop"));
    playPingPongTB =
        addButton(play, "playPingPongTB", "timelinePlayPingPong", tr("Play Ping Pong"));
    playOnceTB = addButton(play, "playOnceTB", "timelinePlayOnce", tr("Play Once"));
    right->addItem(new QSpacerItem(20, 40, QSizePolicy::Minimum, QSizePolicy::Expanding));
}
