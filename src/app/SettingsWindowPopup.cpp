#include "app/SettingsWindowPopup.h"

#include "app/FieldKeys.h"
#include "app/TitleToolBar.h"
#include "style/HVStyleValues.h"
#include "widgets/DockWidgetTitleBar.h"
#include "widgets/PopupPress.h"

#include <QGuiApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QPainter>
#include <QScreen>
#include <QVBoxLayout>

namespace {

constexpr int WIDTH = 280;
/// Above the main window, below its dialogs; the main window's shortcuts work in it too.
constexpr Qt::WindowFlags WINDOW_FLAGS =
    Qt::Tool | Qt::FramelessWindowHint | Qt::CustomizeWindowHint;

} // namespace

SettingsWindowPopup::SettingsWindowPopup(QWidget* parent)
    : QWidget(parent, Qt::Popup)
    , m_layout(new QVBoxLayout(this))
    , m_headerBar(new TitleToolBar)
    , m_titleBar(new DockWidgetTitleBar(this))
    , m_dockAction(new QAction(this))
    , m_titleLabel(new QLabel)
{
    passPressesOn(this);
    setFixedWidth(WIDTH);
    m_layout->setContentsMargins(0, 0, 0, 0);
    m_layout->setSpacing(0);
    m_titleBar->setFixedHeight(m_titleBar->sizeHint().height());
    m_titleBar->hide();
    m_layout->addWidget(m_titleBar);

    m_dockAction->setCheckable(true);
    m_dockAction->setChecked(true);
    updateDockAction();
    m_dockAction->setText(tr("Undock window"));
    m_headerBar->setIconSize({21, 21});
    m_headerBar->layout()->setAlignment(Qt::AlignRight);
    m_headerBar->addAction(m_dockAction);
    // Its picture says enough: it needs no look of being pressed.
    m_headerBar->widgetForAction(m_dockAction)->setProperty("showsNoCheck", true);
    styleTitle();
    auto* header = new QHBoxLayout;
    header->setContentsMargins(9, 2, 2, 0);
    header->addWidget(m_titleLabel);
    header->addStretch();
    header->addWidget(m_headerBar);
    m_layout->addLayout(header);
    connect(m_dockAction, &QAction::toggled, this, &SettingsWindowPopup::switchHint);
}

/// In the manner of the title bar that stands there while this is a window.
void SettingsWindowPopup::styleTitle()
{
    m_titleLabel->ensurePolished();
    QFont font = m_titleLabel->font();
    font.setBold(true);
    m_titleLabel->setFont(font);
    QPalette palette = m_titleLabel->palette();
    palette.setColor(QPalette::WindowText,
                     HVStyleValues::color("DockWidgetTitleBar.floating.fontColor"));
    m_titleLabel->setPalette(palette);
}

void SettingsWindowPopup::setPlaceHolder(QWidget* widget)
{
    m_layout->addWidget(widget);
}

void SettingsWindowPopup::openAt(const QPoint& topLeft)
{
    fitHeight();
    const QScreen* screen = parentWidget() ? parentWidget()->screen() : this->screen();
    // A program on Wayland knows on which screen its window is, but the position that Qt gives may
    // still be one on another.
    if (const QScreen* at = QGuiApplication::screenAt(topLeft)) screen = at;
    const QRect room = screen->availableGeometry();
    const QPoint last(room.right() + 1 - width(), room.bottom() + 1 - height());
    move(qMax(room.left(), qMin(topLeft.x(), last.x())),
         qMax(room.top(), qMin(topLeft.y(), last.y())));
}

void SettingsWindowPopup::onTitleChange(const QString& title)
{
    setWindowTitle(title);
    m_titleLabel->setText(title);
    m_titleBar->update();
}

void SettingsWindowPopup::switchHint(bool popup)
{
    // As a window it comes and goes with the tools, and the keys stay with the picture.
    setAttribute(Qt::WA_ShowWithoutActivating, !popup);
    if (popup) {
        setWindowFlags(Qt::Popup);
        m_titleBar->hide();
        m_titleLabel->show();
        m_isPopup = true;
        emit nowPopup();
    } else {
        close();
        setWindowFlags(WINDOW_FLAGS);
        show();
        m_titleBar->show();
        m_titleLabel->hide();
        m_isPopup = false;
    }
    updateDockAction();
}

void SettingsWindowPopup::updateDockAction()
{
    m_dockAction->setIcon(
        HVStyleValues::pixmap(m_isPopup ? "settings_dock_out" : "settings_dock_in"));
    const QString text = m_isPopup ? tr("Undock Window") : tr("Dock Window");
    m_dockAction->setText(text);
    m_dockAction->setToolTip(text);
    m_dockAction->setStatusTip(text);
}

void SettingsWindowPopup::fitHeight()
{
    m_layout->activate();
    resize(width(), m_layout->totalSizeHint().height());
}

bool SettingsWindowPopup::event(QEvent* event)
{
    if (event->type() == QEvent::ShortcutOverride) {
        const auto& key = *static_cast<QKeyEvent*>(event);
        const bool isTab = key.key() == Qt::Key_Tab || key.key() == Qt::Key_Backtab;
        if (isTab || isKeyOfField(key, focusWidget())) {
            event->accept();
            return true;
        }
    }
    const bool handled = QWidget::event(event);
    if (event->type() == QEvent::LayoutRequest || event->type() == QEvent::Show) fitHeight();
    return handled;
}

void SettingsWindowPopup::keyPressEvent(QKeyEvent* event)
{
    // The main window's shortcuts work again.
    if (!m_isPopup && endsInput(*event, focusWidget())) focusWidget()->clearFocus();
    QWidget::keyPressEvent(event);
}

void SettingsWindowPopup::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setPen(HVStyleValues::color("FrameMenu.backgroundColor"));
    HVStyleValues::drawFrame(&painter, rect());
}
