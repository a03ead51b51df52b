#include "canvas/HeldKey.h"

HeldKey::HeldKey(QObject* parent)
    : QObject(parent)
{
    constexpr int wait = 20;
    m_timer.setInterval(wait);
    m_timer.setSingleShot(true);
    connect(&m_timer, &QTimer::timeout, this, &HeldKey::letGo);
}

void HeldKey::release(const QKeyEvent& event)
{
    letGo();
    m_release.reset(event.clone());
    // Events that no keyboard made come without a time.
    if (event.timestamp()) {
        m_timer.start();
    } else {
        letGo();
    }
}

void HeldKey::press(const QKeyEvent& event)
{
    announce(m_release && event.timestamp() == m_release->timestamp() &&
             event.key() == m_release->key());
}

void HeldKey::announce(bool isRepeat)
{
    const std::unique_ptr<QKeyEvent> release = std::exchange(m_release, nullptr);
    if (!release) return;
    QKeyEvent event(QEvent::KeyRelease, release->key(), release->modifiers(), release->text(),
                    isRepeat || release->isAutoRepeat());
    emit released(&event);
}
