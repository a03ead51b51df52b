#include "widgets/WaitPanel.h"

#include "widgets/DialogOwner.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QProgressBar>
#include <QPushButton>
#include <QVBoxLayout>
#include <QWindow>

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
    // An open one would keep the mouse and the keyboard from all other programs.
    if (QWidget* popup = QApplication::activePopupWidget()) popup->close();
    qApp->installEventFilter(this);
}

void WaitPanel::addButton(const QString& text, const std::function<void()>& stop)
{
    m_stop = stop;
    auto* button = new QPushButton(text);
    button->setFocusPolicy(Qt::NoFocus);
    connect(button, &QPushButton::clicked, this, stop);
    layout()->addWidget(button);
    layout()->setAlignment(button, Qt::AlignRight);
    // Clicks on the picture that have waited until now may lie under it.
    button->setEnabled(false);
    QCoreApplication::processEvents();
    button->setEnabled(true);
}

void WaitPanel::showPercent(int percent)
{
    // Without one there is nobody to see it, and this would be a window of its own.
    if (const QWidget* window = parentWidget()) {
        // Who has done all and still goes on packs a file, say, which nobody knows the length of.
        const bool isKnown = percent != UNKNOWN && percent < 100;
        m_bar->setRange(0, isKnown ? 100 : 0);
        m_bar->setValue(percent);
        constexpr int WIDTH = 320;
        resize(sizeHint().expandedTo({WIDTH, 0}).boundedTo(window->size()));
        move(window->rect().center() - rect().center());
        show();
    }
    QCoreApplication::processEvents(m_stop ? QEventLoop::AllEvents
                                           : QEventLoop::ExcludeUserInputEvents);
}

WaitPanel* WaitPanel::current()
{
    const QWidget* window = dialogOwner();
    return window ? window->findChild<WaitPanel*>({}, Qt::FindDirectChildrenOnly) : nullptr;
}

bool WaitPanel::eventFilter(QObject* receiver, QEvent* event)
{
    // Something else may ask the user meanwhile.
    const QWidget* dialog = QApplication::activeModalWidget();
    if (dialog && dialog != window()) return false;
    const QEvent::Type type = event->type();
    if (type == QEvent::Enter) return false; // only says where the pointer is
    // A window gets all input before its widgets, except what an input method writes.
    const bool isInput = type == QEvent::InputMethod ||
                         (receiver->isWindowType() && !isUnder(receiver, event) &&
                          (event->isInputEvent() || type == QEvent::Drop || type == QEvent::Close));
    if (!isInput) return false;
    if (m_stop && type == QEvent::KeyPress &&
        static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape)
        m_stop();
    // Or a shortcut would take the key, which comes next.
    event->setAccepted(type == QEvent::ShortcutOverride);
    return true;
}

/// Whether the pointer means the panel itself.
bool WaitPanel::isUnder(const QObject* receiver, const QEvent* event) const
{
    if (!isVisible() || receiver != window()->windowHandle() || !event->isSinglePointEvent())
        return false;
    const auto* pointer = static_cast<const QSinglePointEvent*>(event);
    return rect().contains(mapFromGlobal(pointer->globalPosition()).toPoint());
}
