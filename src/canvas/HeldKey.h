#pragma once

#include <QKeyEvent>
#include <QObject>
#include <QTimer>

/// Tells a key that is held from one that is pressed again and again. Under X11 both come as
/// releases and presses, those of a held key in pairs of one moment, and Qt marks only some of them
/// as repeats. So each release waits a little for its press.
class HeldKey : public QObject
{
    Q_OBJECT

public:
    explicit HeldKey(QObject* parent = nullptr);

    void release(const QKeyEvent& event);
    void press(const QKeyEvent& event);
    /// Something else happens: the key that was released is up.
    void letGo() { announce(false); }

signals:
    void released(QKeyEvent* event);

private:
    void announce(bool isRepeat);

    std::unique_ptr<QKeyEvent> m_release;
    QTimer m_timer;
};
