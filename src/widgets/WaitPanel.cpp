#include "widgets/WaitPanel.h"

#include "widgets/DialogOwner.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QProgressBar>
#include <QPushButton>
#include <QVBoxLayout>
#include <QWindow>

namespace {

/// Not what follows it: a key or button that was held before is let go in sight of the panel.
bool isPress(const QEvent* event)
{
    switch (event->type()) {
    case QEvent::ShortcutOverride:
    case QEvent::KeyPress:
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::TabletPress:
    case QEvent::Wheel:
        return true;
    default:
        return false;
    }
}

/// Or a shortcut would take the key.
bool drop(QEvent* event)
{
    event->setAccepted(event->type() == QEvent::ShortcutOverride);
    return true;
}

/// Work without a button takes no input: all comes afterwards. Then this drops what was pressed in
/// sight of the panel, until something comes that was pressed later.
class LateInput : public QObject
{
public:
    explicit LateInput(const QElapsedTimer& panel)
        : QObject(qApp)
        , m_begin(panel.msecsSinceReference())
        , m_duration(panel.elapsed())
    {
        qApp->installEventFilter(this);
    }

    bool eventFilter(QObject*, QEvent* event) override
    {
        if (!isPress(event)) return false;
        // The desktop counts by the same clock, in 32 bits.
        const auto age = qint32(static_cast<QInputEvent*>(event)->timestamp() - m_begin);
        if (age > m_duration) deleteLater();
        return age >= 0 && age <= m_duration && drop(event);
    }

private:
    qint64 m_begin;
    qint64 m_duration;
};

} // namespace

WaitPanel::WaitPanel(const QString& text)
    : QFrame(dialogOwner())
    , m_bar(new QProgressBar)
{
    setFrameShape(Box);
    setAutoFillBackground(true);
    setAccessibleName(text);
    m_bar->setAccessibleName(text);
    m_bar->setTextVisible(false);
    auto* label = new QLabel(text);
    label->setTextFormat(Qt::PlainText);
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(label);
    layout->addWidget(m_bar);
    m_time.start();
    // An open one would keep the mouse and the keyboard from all other programs.
    if (QWidget* popup = QApplication::activePopupWidget()) popup->close();
    qApp->installEventFilter(this);
}

WaitPanel::~WaitPanel()
{
    new LateInput(m_time);
}

void WaitPanel::addButton(const QString& text, const std::function<void()>& stop)
{
    m_stop = stop;
    auto* button = new QPushButton(text);
    button->setFocusPolicy(Qt::NoFocus);
    connect(button, &QPushButton::clicked, this, stop);
    layout()->addWidget(button);
    layout()->setAlignment(button, Qt::AlignRight);
}

void WaitPanel::showPercent(int percent)
{
    // Without one there is nobody to see it, and this would be a window of its own.
    const QWidget* window = parentWidget();
    if (!window) return;
    // Who has done all and still goes on packs a file, say, which nobody knows the length of.
    const bool isKnown = percent != UNKNOWN && percent < 100;
    m_bar->setRange(0, isKnown ? 100 : 0);
    m_bar->setValue(percent);
    constexpr int WIDTH = 320;
    resize(sizeHint().expandedTo({WIDTH, 0}).boundedTo(window->size()));
    move(window->rect().center() - rect().center());
    show();
}

WaitPanel* WaitPanel::current()
{
    const QWidget* window = dialogOwner();
    return window ? window->findChild<WaitPanel*>({}, Qt::FindDirectChildrenOnly) : nullptr;
}

/// A window gets all events before its widgets, except what an input method writes.
bool WaitPanel::eventFilter(QObject* receiver, QEvent* event)
{
    // Something else may ask the user meanwhile.
    const QWidget* dialog = QApplication::activeModalWidget();
    if (dialog && dialog != window()) return false;
    const QEvent::Type type = event->type();
    if (type == QEvent::InputMethod) return true;
    if (!receiver->isWindowType() || isUnder(receiver, event)) return false;
    if (!isPress(event) && type != QEvent::Drop && type != QEvent::Close) return false;
    if (type == QEvent::KeyPress && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape &&
        m_stop)
        m_stop();
    return drop(event);
}

/// Whether the pointer means the panel itself.
bool WaitPanel::isUnder(const QObject* receiver, const QEvent* event) const
{
    if (receiver != window()->windowHandle() || !event->isSinglePointEvent()) return false;
    const auto* pointer = static_cast<const QSinglePointEvent*>(event);
    return rect().contains(mapFromGlobal(pointer->globalPosition()).toPoint());
}
