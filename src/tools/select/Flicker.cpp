#include "tools/select/Flicker.h"

#include "tools/select/SelectionDashes.h"
#include "tools/select/SelectionItem.h"

#include <QCoreApplication>
#include <QPointer>

Flicker* Flicker::instance()
{
    static QPointer<Flicker> instance;
    if (!instance) instance = new Flicker(QCoreApplication::instance());
    return instance;
}

Flicker::Flicker(QObject* parent)
    : QTimer(parent)
{
    setInterval(200);
    connect(this, &QTimer::timeout, this, &Flicker::onTimeout);
}

void Flicker::onTimeout()
{
    constexpr int STEP = 2;
    m_offset = (m_offset + STEP) % SelectionDashes::PERIOD;
    bool isAnySeen = false;
    for (SelectionItem* item : std::as_const(m_items)) isAnySeen |= item->onTimerTick();
    if (!isAnySeen) stop();
}
