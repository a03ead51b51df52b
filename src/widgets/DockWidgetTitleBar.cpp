#include "widgets/DockWidgetTitleBar.h"

#include "style/HVStyleValues.h"

#include <QtWidgets>

using namespace HVStyleValues;

bool isBelowBar(const QWidget* widget)
{
    const QWidget* above =
        widget->window()->childAt(widget->mapTo(widget->window(), QPoint(0, -4)));
    return qobject_cast<const QToolBar*>(above) || qobject_cast<const QMenuBar*>(above);
}

QRect titleBarButtonRectFromPos(const QWidget* bar, int pos)
{
    const QSize size = sizeOf(pixmap("titleBarButtonNormal"));
    const int top = qRound((bar->height() - size.height()) * 0.5);
    const int left = bar->width() - 5 - size.width() - top / 6 - pos * (size.width() + 6);
    return QStyle::visualRect(bar->layoutDirection(), bar->rect(), QRect(QPoint(left, top), size));
}

QRect titleBarButtonRect(const QWidget* bar, int hint)
{
    const QWidget* parent = bar->parentWidget();
    if (!parent) return {};
    const bool isDock = qobject_cast<const QDockWidget*>(parent);
    Qt::WindowFlags flags = parent->windowFlags();
    if (!(flags & Qt::CustomizeWindowHint)) {
        const bool isDialogLike = (flags & Qt::WindowType_Mask & 3) == 3;
        if (isDock) {
            flags = Qt::WindowCloseButtonHint | Qt::WindowMaximizeButtonHint;
        } else if (isDialogLike) {
            flags |= Qt::WindowCloseButtonHint;
        } else {
            flags |= Qt::WindowCloseButtonHint | Qt::WindowMinMaxButtonsHint;
        }
    }
    if (isDock) flags |= Qt::WindowMaximizeButtonHint;

    int pos = 0;
    for (const int present : {Qt::WindowCloseButtonHint, Qt::WindowMaximizeButtonHint,
                              Qt::WindowMinimizeButtonHint, Qt::WindowContextHelpButtonHint}) {
        if (!(int(flags) & present)) continue;
        if (present == hint) return titleBarButtonRectFromPos(bar, pos);
        ++pos;
    }
    return {};
}

DockWidgetTitleBar::DockWidgetTitleBar(QWidget* parent)
    : QWidget(parent)
    , m_buttonClose("titleBarClose", this)
    , m_buttonRestore("titleBarMaximize", this)
    , m_buttonMinimize("titleBarMinimize", this)
    , m_buttonHelp("titleBarHelp", this)
{
    m_buttonClose.setAccessibleName(tr("Close"));
    m_buttonRestore.setAccessibleName(tr("Restore"));
    m_buttonMinimize.setAccessibleName(tr("Minimize"));
    m_buttonHelp.setAccessibleName(tr("Help"));
    connect(&m_buttonClose, &QPushButton::clicked, this, &DockWidgetTitleBar::closeDockWidget);
    connect(&m_buttonRestore, &QPushButton::clicked, this, &DockWidgetTitleBar::toggleDockWidget);
    connect(&m_buttonHelp, &QPushButton::clicked, this, &DockWidgetTitleBar::whatsThis);
    if (parent) connect(&m_buttonMinimize, &QPushButton::clicked, parent, &QWidget::showMinimized);
}

QDockWidget* DockWidgetTitleBar::dock() const
{
    return qobject_cast<QDockWidget*>(parentWidget());
}

bool DockWidgetTitleBar::isWindowBar() const
{
    return !(dock() && !dock()->isWindow()) && !qobject_cast<QToolBar*>(parentWidget());
}

void DockWidgetTitleBar::closeDockWidget()
{
    if (parentWidget()) parentWidget()->close();
}

void DockWidgetTitleBar::toggleDockWidget()
{
    QWidget* parent = parentWidget();
    if (dock()) {
        dock()->setFloating(!dock()->isWindow());
    } else if (parent) {
        parent->setWindowState(parent->windowState() ^ Qt::WindowMaximized);
    }
}

void DockWidgetTitleBar::whatsThis()
{
    QWhatsThis::enterWhatsThisMode();
}

void DockWidgetTitleBar::dockMoved()
{
    updateGeometry();
    updateButtons();
    update();
}

QSize DockWidgetTitleBar::sizeHint() const
{
    const int thickness = !isWindowBar() ? 20 : isBelowBar(this) ? 24 : 25;
    if (dock() && dock()->features() & QDockWidget::DockWidgetVerticalTitleBar)
        return {thickness, 75};
    return {75, thickness};
}

void DockWidgetTitleBar::updateButtons()
{
    m_buttonClose.setVisible(isWindowBar());
    m_buttonRestore.setVisible(isWindowBar());
    m_buttonClose.setGeometry(titleBarButtonRect(this, Qt::WindowCloseButtonHint));
    m_buttonRestore.setGeometry(titleBarButtonRect(this, Qt::WindowMaximizeButtonHint));
    m_buttonMinimize.setGeometry(titleBarButtonRect(this, Qt::WindowMinimizeButtonHint));
    m_buttonHelp.setGeometry(titleBarButtonRect(this, Qt::WindowContextHelpButtonHint));
}

bool DockWidgetTitleBar::event(QEvent* event)
{
    if (event->type() == QEvent::ParentChange) {
        if (dock())
            connect(dock(), &QDockWidget::topLevelChanged, this, &DockWidgetTitleBar::dockMoved,
                    Qt::UniqueConnection);
        updateButtons();
    }
    return QWidget::event(event);
}

void DockWidgetTitleBar::resizeEvent(QResizeEvent*)
{
    updateButtons();
}

void DockWidgetTitleBar::showEvent(QShowEvent*)
{
    updateButtons();
}

void DockWidgetTitleBar::mousePressEvent(QMouseEvent* event)
{
    if (dock() || event->button() != Qt::LeftButton) {
        QWidget::mousePressEvent(event);
        return;
    }
    m_dragOffset = event->position().toPoint();
    event->accept();
}

void DockWidgetTitleBar::mouseMoveEvent(QMouseEvent* event)
{
    QWidget* parent = parentWidget();
    if (dock() || !parent || m_dragOffset.isNull() || !(event->buttons() & Qt::LeftButton)) {
        QWidget::mouseMoveEvent(event);
        return;
    }
    // Wayland ignores the position that a program asks for; elsewhere this also moves pop-ups,
    // which no window manager would.
    if (QGuiApplication::platformName().startsWith("wayland") && parent->windowHandle() &&
        parent->windowHandle()->startSystemMove()) {
        m_dragOffset = {};
    } else {
        parent->move(event->globalPosition().toPoint() - mapTo(parent, m_dragOffset));
    }
    event->accept();
}

void DockWidgetTitleBar::mouseReleaseEvent(QMouseEvent* event)
{
    if (dock() || m_dragOffset.isNull() || event->button() != Qt::LeftButton) {
        QWidget::mouseReleaseEvent(event);
        return;
    }
    m_dragOffset = {};
    event->accept();
}

void DockWidgetTitleBar::contextMenuEvent(QContextMenuEvent* event)
{
    QWidget* parent = parentWidget();
    event->ignore();
    if (!parent || dock()) return;
    const bool canMinimize = !titleBarButtonRect(this, Qt::WindowMinimizeButtonHint).isNull();
    const bool canMaximize = !titleBarButtonRect(this, Qt::WindowMaximizeButtonHint).isNull();
    QMenu menu;
    if (canMinimize || canMaximize)
        menu.addAction(tr("Restore"), this, &DockWidgetTitleBar::toggleDockWidget)
            ->setEnabled(parent->isMaximized());
    if (canMinimize)
        menu.addAction(tr("Minimize"), parent, &QWidget::showMinimized)
            ->setEnabled(!parent->isMinimized());
    if (canMaximize)
        menu.addAction(tr("Maximize"), parent, &QWidget::showMaximized)
            ->setEnabled(!parent->isMaximized());
    menu.addSeparator();
    if (!titleBarButtonRect(this, Qt::WindowCloseButtonHint).isNull())
        menu.addAction(tr("Close"), QKeySequence(Qt::ALT | Qt::Key_F4), parent, &QWidget::close);
    event->accept();
    menu.exec(event->globalPos());
}

void DockWidgetTitleBar::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    if (isWindowBar()) {
        paintWindowBar(&painter);
    } else {
        paintDockedBar(&painter);
    }
}

void DockWidgetTitleBar::paintWindowBar(QPainter* painter) const
{
    const int bottom = height() - 2;
    painter->fillRect(corners(0, 0, width() - 1, bottom),
                      gradient("DockWidgetTitleBar.floating.backgroundGradient", 0, bottom));
    if (!parentWidget()) return;
    const QRect text = corners(25, 0, width() - 26, bottom);
    painter->setPen(color("DockWidgetTitleBar.floating.fontColor"));
    painter->drawText(
        text, Qt::AlignVCenter,
        fontMetrics().elidedText(parentWidget()->windowTitle(), Qt::ElideRight, text.width()));
}

void DockWidgetTitleBar::paintDockedBar(QPainter* painter) const
{
    const int w = width();
    const int h = height();
    const QRect frame = corners(0, isBelowBar(this) ? -1 : 0, w - 1, h - 1);
    painter->fillRect(frame, color("DockWidgetTitleBar.backgroundColor"));
    painter->setPen(color("DockWidgetTitleBar.bottomBorderColor"));
    drawStraight(painter, 0, h - 2, w - 2, h - 2);
    painter->setPen(color("DockWidgetTitleBar.bottomBorderColor2"));
    drawStraight(painter, 0, h - 1, w - 2, h - 1);
    painter->fillRect(corners(1, frame.top() + 1, w - 2, h - 3),
                      gradient("DockWidgetTitleBar.backgroundGradient", 1, h - 3));
    if (!dock()) return;

    const bool isArrowLeft = (layoutDirection() == Qt::LeftToRight) !=
                             dock()->property("doubleArrowOnRightSide").toBool();
    const QPixmap arrow = pixmap(isArrowLeft ? "doubleArrowRight" : "doubleArrowLeft");
    const QRect place(
        QPoint((26 - sizeOf(arrow).width()) / 2, (frame.height() - sizeOf(arrow).height()) / 2 - 1),
        sizeOf(arrow));
    const QRect text = isArrowLeft ? corners(26, frame.top(), w - 9, h - 1)
                                   : corners(8, frame.top(), w - 27, h - 1);
    painter->drawPixmap(
        QStyle::visualRect(isArrowLeft ? Qt::LeftToRight : Qt::RightToLeft, frame, place), arrow);
    painter->setPen(color("DockWidgetTitleBar.fontColor"));
    painter->drawText(
        text, Qt::AlignVCenter,
        fontMetrics().elidedText(dock()->windowTitle(), Qt::ElideRight, text.width()));
}
