#include "spare/HVSplitterSynchronizer.h"

#include "style/HVStyleValues.h"

#include <QCoreApplication>
#include <QCursor>
#include <QMouseEvent>
#include <QSplitter>

HVSplitterSynchronizer::HVSplitterSynchronizer(QSplitter* first, QSplitter* second)
    : HVSplitterSynchronizer(QList<QSplitter*>{first, second})
{
}

HVSplitterSynchronizer::HVSplitterSynchronizer(const QList<QSplitter*>& splitters)
    : m_splitters(splitters)
{
    init();
}

void HVSplitterSynchronizer::init()
{
    for (QSplitter* splitter : m_splitters)
        connect(splitter, &QObject::destroyed, this, &HVSplitterSynchronizer::splitterDeleted);
    QMetaObject::invokeMethod(this, &HVSplitterSynchronizer::delayedInit, Qt::QueuedConnection);
}

void HVSplitterSynchronizer::delayedInit()
{
    if (m_splitters.isEmpty()) return;
    const QSplitter* first = m_splitters.first();
    auto* outer = qobject_cast<QSplitter*>(first->parentWidget());
    bool isGrid = outer;
    for (QSplitter* splitter : m_splitters) {
        connect(splitter, &QSplitter::splitterMoved, this, &HVSplitterSynchronizer::splitterMoved);
        isGrid &=
            splitter->parentWidget() == outer && splitter->orientation() == first->orientation();
        if (splitter != first) splitter->setSizes(first->sizes());
    }
    if (!isGrid) return;
    outer->update();
    for (int i = 0; i < outer->count(); ++i) {
        outer->handle(i)->setMouseTracking(true);
        outer->handle(i)->installEventFilter(this);
    }
}

void HVSplitterSynchronizer::splitterMoved()
{
    const auto* moved = qobject_cast<QSplitter*>(sender());
    if (!moved) return;
    const QList<int> sizes = moved->sizes();
    for (QSplitter* splitter : m_splitters) splitter->setSizes(sizes);
}

void HVSplitterSynchronizer::splitterDeleted()
{
    m_splitters.removeIf([&](const QSplitter* splitter) { return splitter == sender(); });
    if (m_splitters.isEmpty()) deleteLater();
}

int HVSplitterSynchronizer::handleAtPos(int pos) const
{
    const QSplitter* first = m_splitters.isEmpty() ? nullptr : m_splitters.first();
    if (!first || !qobject_cast<QSplitter*>(first->parentWidget()) || pos < 0) return -1;
    const QList<int> sizes = first->sizes();
    for (int i = 0; i < sizes.size(); ++i) {
        pos -= sizes[i];
        if (pos < 0) return -1;
        if (pos < first->handleWidth()) return i;
        pos -= first->handleWidth();
    }
    return -1;
}

bool HVSplitterSynchronizer::isCrossing(const QSplitterHandle* handle, int pos) const
{
    const QSplitter* outer = handle->splitter();
    for (int i = 1; i < outer->count(); ++i)
        if (outer->handle(i) == handle)
            return m_splitters.contains(qobject_cast<QSplitter*>(outer->widget(i))) &&
                   m_splitters.contains(qobject_cast<QSplitter*>(outer->widget(i - 1))) &&
                   handleAtPos(pos) != -1;
    return false;
}

void HVSplitterSynchronizer::forward(const QMouseEvent* event)
{
    const QPointF global = event->globalPosition();
    QMouseEvent copy(event->type(), m_pressedHandle->mapFromGlobal(global),
                     m_pressedHandle->window()->mapFromGlobal(global), global, event->button(),
                     event->buttons(), event->modifiers());
    QCoreApplication::sendEvent(m_pressedHandle, &copy);
}

bool HVSplitterSynchronizer::eventFilter(QObject* watched, QEvent* event)
{
    auto* handle = qobject_cast<QSplitterHandle*>(watched);
    const QEvent::Type type = event->type();
    const bool isMouse = type == QEvent::MouseButtonPress || type == QEvent::MouseButtonRelease ||
                         type == QEvent::MouseMove || type == QEvent::MouseButtonDblClick;
    if (!handle || !isMouse || m_splitters.isEmpty()) return QObject::eventFilter(watched, event);

    const auto* mouse = static_cast<QMouseEvent*>(event);
    const QSplitter* first = m_splitters.first();
    const bool isHorizontal = first->orientation() == Qt::Horizontal;
    const QPoint position = mouse->position().toPoint();
    const int pos = isHorizontal ? position.x() : position.y();
    const bool isAtCrossing = isCrossing(handle, pos);
    const bool isRelease = type == QEvent::MouseButtonRelease && mouse->button() == Qt::LeftButton;

    if (isAtCrossing && type == QEvent::MouseButtonPress && mouse->button() == Qt::LeftButton) {
        // The strip past the last widget counts as a handle, but there is none.
        m_pressedHandle = first->handle(handleAtPos(pos) + 1);
        if (m_pressedHandle) forward(mouse);
    } else if (isRelease && m_pressedHandle) {
        forward(mouse);
        m_pressedHandle = nullptr;
    }

    if (!m_pressedHandle && (type == QEvent::MouseMove || isRelease)) {
        handle->setCursor(isAtCrossing   ? QCursor(HVStyleValues::pixmap("cursorSizeAll"))
                          : isHorizontal ? QCursor(Qt::SplitVCursor)
                                         : QCursor(Qt::SplitHCursor));
    } else if (type == QEvent::MouseMove && m_pressedHandle) {
        forward(mouse);
    }
    return QObject::eventFilter(watched, event);
}
