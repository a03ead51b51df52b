#pragma once

#include "graph_editor/HVTimelinePlayer.h"
#include "graph_editor/Ui_HVTimeline.h"

#include <QWidget>

#include <atomic>

namespace HVUtils {
class IParameterContainer;
}

/// Animates a parameter container, such as that of a graph: shows and moves its keyframes, goes
/// from frame to frame and plays them. The containers belong to the host and outlive the panel, or
/// are taken back by setMasterContainer(nullptr).
class HVTimeline : public QWidget
{
    Q_OBJECT

public:
    explicit HVTimeline(QWidget* parent = nullptr);
    ~HVTimeline() override;

    /// The one whose keyframes the ruler shows; null when there is none.
    HVUtils::IParameterContainer* selectedContainer() const { return m_selected; }

    /// One step of playing, in the player's thread; whether playing goes on.
    bool playNextFrame(bool first);
    /// Whether the frame of the last step has not been shown yet.
    bool isFrameWaiting() const { return m_isFrameWaiting; }

    /// Enables the controls that make sense now.
    void adjustUI();
    void updateTimeline();

    bool eventFilter(QObject* watched, QEvent* event) override;

public slots:
    /// The container whose range of frames is edited. It becomes the selected one as well.
    void setMasterContainer(HVUtils::IParameterContainer* container);
    /// Null selects the master container.
    void selectedContainerChanged(HVUtils::IParameterContainer* container);
    void setCurrentFrame(int frame);

signals:
    /// The player came to a frame.
    void setCurrentFrameSignal(int frame);

private slots:
    void on_currentFrameSB_editingFinished();
    void on_endFrameSB_editingFinished();
    void on_addKeyframeTB_clicked();
    void on_removeKeyframeTB_clicked();
    void on_playBackwardTB_clicked();
    void on_playForwardTB_clicked();
    void on_stopTB_clicked();
    void on_gotoFirstFrameTB_clicked();
    void on_gotoPrevKeyframeTB_clicked();
    void on_gotoNextKeyframeTB_clicked();
    void on_gotoEndFrameTB_clicked();
    void playbackFinished();

private:
    enum Mode { Loop, PingPong, Once };

    void connectControls();
    void play(bool isForward);

    Ui_HVTimeline m_ui;
    HVUtils::IParameterContainer* m_master = nullptr;
    HVUtils::IParameterContainer* m_selected = nullptr;

    // The player has these to itself while it runs.
    int m_firstFrame = 0;
    int m_endFrame = 0;
    int m_length = 0;
    Mode m_mode = Loop;
    bool m_isForward = true;
    int m_playFrame = 0;
    int m_frameCounter = 0;

    std::atomic<bool> m_isFrameWaiting = false;
    HVTimelinePlayer m_player{this};
};
