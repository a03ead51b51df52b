#include "graph_editor/HVTimeline.h"

#include "graph_editor/HVTimelineWidget.h"
#include "hv_utils/hvu_paramcontainer.h"
#include "style/HVStyleValues.h"

#include <QButtonGroup>
#include <QEvent>
#include <QSignalBlocker>
#include <QSpinBox>
#include <QToolButton>

#include <algorithm>

using HVUtils::IParameterContainer;

namespace {

constexpr int LAST_FRAME = 65565;
constexpr int LENGTH = 1000;

void setUp(QSpinBox* box, int minimum, int maximum, int value)
{
    const QSignalBlocker blocker(box);
    box->setRange(minimum, maximum);
    box->setValue(value);
}

} // namespace

HVTimeline::HVTimeline(QWidget* parent)
    : QWidget(parent)
{
    m_ui.setupUi(this);
    m_ui.timeline->setTimeline(this);
    m_ui.currentFrameSB->installEventFilter(this);
    m_ui.autoAnimationTB->setEnabled(false); // there is nothing behind it
    auto* modes = new QButtonGroup(this);
    for (QToolButton* button : {m_ui.playLoopTB, m_ui.playPingPongTB, m_ui.playOnceTB}) {
        button->setCheckable(true);
        modes->addButton(button);
    }
    m_ui.playLoopTB->setChecked(true);
    connectControls();
    adjustUI();
}

HVTimeline::~HVTimeline()
{
    m_player.requestInterruption();
    m_player.wait();
}

void HVTimeline::connectControls()
{
    using Panel = HVTimeline;
    const auto onEdit = [this](QSpinBox* box, void (Panel::*slot)()) {
        connect(box, &QSpinBox::editingFinished, this, slot);
    };
    const auto onClick = [this](QToolButton* button, void (Panel::*slot)()) {
        connect(button, &QToolButton::clicked, this, slot);
    };
    onEdit(m_ui.currentFrameSB, &Panel::on_currentFrameSB_editingFinished);
    onEdit(m_ui.endFrameSB, &Panel::on_endFrameSB_editingFinished);
    onClick(m_ui.addKeyframeTB, &Panel::on_addKeyframeTB_clicked);
    onClick(m_ui.removeKeyframeTB, &Panel::on_removeKeyframeTB_clicked);
    onClick(m_ui.playBackwardTB, &Panel::on_playBackwardTB_clicked);
    onClick(m_ui.playForwardTB, &Panel::on_playForwardTB_clicked);
    onClick(m_ui.stopTB, &Panel::on_stopTB_clicked);
    onClick(m_ui.gotoFirstFrameTB, &Panel::on_gotoFirstFrameTB_clicked);
    onClick(m_ui.gotoPrevKeyframeTB, &Panel::on_gotoPrevKeyframeTB_clicked);
    onClick(m_ui.gotoNextKeyframeTB, &Panel::on_gotoNextKeyframeTB_clicked);
    onClick(m_ui.gotoEndFrameTB, &Panel::on_gotoEndFrameTB_clicked);
    connect(&m_player, &QThread::finished, this, &Panel::playbackFinished);
    connect(this, &Panel::setCurrentFrameSignal, this, [this](int frame) {
        m_isFrameWaiting = false;
        setCurrentFrame(frame);
    });
}

void HVTimeline::setMasterContainer(IParameterContainer* container)
{
    m_player.requestInterruption();
    m_master = container;
    if (container) {
        const int count = container->numFrames();
        setUp(m_ui.firstFrameSB, 0, count - 1, 0);
        setUp(m_ui.currentFrameSB, 0, count - 1, container->currentFrame());
        setUp(m_ui.endFrameSB, 1, LAST_FRAME, count);
        setUp(m_ui.durationSB, 1, LAST_FRAME, LENGTH);
    }
    selectedContainerChanged(container);
}

void HVTimeline::selectedContainerChanged(IParameterContainer* container)
{
    m_selected = container ? container : m_master;
    updateTimeline();
    adjustUI();
}

void HVTimeline::updateTimeline()
{
    m_ui.timeline->reset();
}

void HVTimeline::setCurrentFrame(int frame)
{
    if (!m_master) return;
    // The field keeps it below the number of frames: parameters refuse others.
    const QSignalBlocker blocker(m_ui.currentFrameSB);
    m_ui.currentFrameSB->setValue(frame);
    m_selected->setCurrentFrame(m_ui.currentFrameSB->value());
    m_ui.timeline->update();
    adjustUI();
}

void HVTimeline::on_currentFrameSB_editingFinished()
{
    if (m_master) m_master->setCurrentFrame(m_ui.currentFrameSB->value());
    m_ui.timeline->update();
    adjustUI();
}

void HVTimeline::on_endFrameSB_editingFinished()
{
    if (!m_master || m_ui.endFrameSB->value() == m_master->numFrames()) return;
    m_master->setNumFrames(m_ui.endFrameSB->value());
    updateTimeline();
    for (QSpinBox* box : {m_ui.firstFrameSB, m_ui.currentFrameSB})
        box->setRange(0, m_master->numFrames() - 1);
    setCurrentFrame(m_ui.currentFrameSB->value()); // it may have been a later one
}

void HVTimeline::on_addKeyframeTB_clicked()
{
    if (m_selected) m_selected->setKeyframeAt(m_ui.currentFrameSB->value());
    m_ui.timeline->update();
    adjustUI();
}

void HVTimeline::on_removeKeyframeTB_clicked()
{
    if (m_selected) m_selected->deleteKeyframe(m_ui.currentFrameSB->value());
    m_ui.timeline->update();
    adjustUI();
}

void HVTimeline::on_gotoFirstFrameTB_clicked()
{
    setCurrentFrame(m_ui.firstFrameSB->value());
}

void HVTimeline::on_gotoEndFrameTB_clicked()
{
    setCurrentFrame(m_ui.endFrameSB->value());
}

void HVTimeline::on_gotoPrevKeyframeTB_clicked()
{
    if (!m_selected) return;
    int previous = -1;
    for (const int key : m_selected->keyframes())
        if (key < m_ui.currentFrameSB->value()) previous = std::max(previous, key);
    if (previous >= 0) setCurrentFrame(previous);
}

void HVTimeline::on_gotoNextKeyframeTB_clicked()
{
    if (!m_selected) return;
    constexpr int NONE = 999999;
    int next = NONE;
    for (const int key : m_selected->keyframes())
        if (key > m_ui.currentFrameSB->value()) next = std::min(next, key);
    if (next < NONE) setCurrentFrame(next);
}

void HVTimeline::on_playForwardTB_clicked()
{
    play(true);
}

void HVTimeline::on_playBackwardTB_clicked()
{
    play(false);
}

void HVTimeline::on_stopTB_clicked()
{
    m_player.requestInterruption();
    adjustUI();
}

void HVTimeline::play(bool isForward)
{
    if (m_player.isRunning() || !m_selected) return;
    m_firstFrame = m_ui.firstFrameSB->value();
    m_endFrame = m_ui.endFrameSB->value();
    m_length = m_ui.durationSB->value();
    m_mode = m_ui.playLoopTB->isChecked() ? Loop : m_ui.playOnceTB->isChecked() ? Once : PingPong;
    m_isForward = isForward;
    m_player.start();
    adjustUI();
}

bool HVTimeline::playNextFrame(bool first)
{
    if (first) {
        m_frameCounter = 0;
        m_playFrame = m_isForward ? m_firstFrame : m_endFrame;
    } else if (m_isForward && m_playFrame < m_endFrame) {
        ++m_playFrame;
    } else if (!m_isForward && m_playFrame > m_firstFrame) {
        --m_playFrame;
    } else if (m_mode == Once) {
        return false;
    } else if (m_mode == Loop) {
        m_playFrame = m_isForward ? m_firstFrame : m_endFrame;
    } else {
        m_isForward = !m_isForward; // the frame at the end is shown twice
    }
    ++m_frameCounter;
    m_isFrameWaiting = true;
    emit setCurrentFrameSignal(m_playFrame);
    return m_length >= m_frameCounter;
}

void HVTimeline::playbackFinished()
{
    adjustUI();
}

void HVTimeline::adjustUI()
{
    const bool isPlaying = m_player.isRunning();
    const bool isReady = m_selected && !isPlaying;
    const QList<int> keys = m_selected ? m_selected->keyframes() : QList<int>();
    const int current = m_ui.currentFrameSB->value();
    const auto hasKey = [&](auto test) { return std::any_of(keys.begin(), keys.end(), test); };

    m_ui.addKeyframeTB->setEnabled(isReady && !keys.contains(current));
    m_ui.removeKeyframeTB->setEnabled(isReady && keys.contains(current));
    m_ui.gotoPrevKeyframeTB->setEnabled(isReady && hasKey([=](int key) { return key < current; }));
    m_ui.gotoNextKeyframeTB->setEnabled(isReady && hasKey([=](int key) { return key > current; }));
    m_ui.stopTB->setEnabled(m_selected && isPlaying);
    for (QWidget* control : std::initializer_list<QWidget*>{
             m_ui.gotoFirstFrameTB, m_ui.gotoEndFrameTB, m_ui.playForwardTB, m_ui.playBackwardTB,
             m_ui.playLoopTB, m_ui.playPingPongTB, m_ui.playOnceTB, m_ui.firstFrameSB,
             m_ui.currentFrameSB, m_ui.endFrameSB, m_ui.durationSB})
        control->setEnabled(isReady);
}

/// The style gives a field its colours when it is first shown; the current frame has its own.
bool HVTimeline::eventFilter(QObject* watched, QEvent* event)
{
    auto* box = qobject_cast<QSpinBox*>(watched);
    if (!box || event->type() != QEvent::Show) return false;
    QPalette palette = box->palette();
    palette.setBrush(QPalette::Text, HVStyleValues::color("HVTimeline.currentFrameColor"));
    box->setPalette(palette);
    return true;
}
