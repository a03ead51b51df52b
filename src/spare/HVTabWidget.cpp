#include "spare/HVTabWidget.h"

#include "widgets/HVTitleBarButton.h"

#include <QCoreApplication>
#include <QResizeEvent>
#include <QStyle>
#include <QStyleOption>
#include <QTabBar>

QTabBar::ButtonPosition HVTabWidget::closeSide() const
{
    return QTabBar::ButtonPosition(
        style()->styleHint(QStyle::SH_TabBar_CloseButtonPosition, nullptr, this));
}

bool HVTabWidget::isTabClosable(int index) const
{
    return tabsClosable() ||
           qobject_cast<HVTitleBarButton*>(tabBar()->tabButton(index, closeSide()));
}

void HVTabWidget::setTabClosable(int index, bool closable)
{
    if (QWidget* former = tabBar()->tabButton(index, closeSide()); former && !closable)
        former->deleteLater();
    if (!closable) {
        tabBar()->setTabButton(index, closeSide(), nullptr);
        return;
    }
    if (index < 0 || index >= count()) return;
    auto* button = new HVTitleBarButton("titleBarClose");
    button->setAccessibleName(tr("Close"));
    connect(button, &QPushButton::clicked, this, &HVTabWidget::closeTab);
    const QStyleOption option(1);
    button->resize(style()->pixelMetric(QStyle::PM_TabCloseIndicatorWidth, &option, button),
                   style()->pixelMetric(QStyle::PM_TabCloseIndicatorHeight, &option, button));
    tabBar()->setTabButton(index, closeSide(), button);
}

void HVTabWidget::closeTab()
{
    for (int i = 0; i < count(); ++i) {
        if (tabBar()->tabButton(i, closeSide()) == sender()) {
            emit tabCloseRequested(i);
            return;
        }
    }
}

void HVTabWidget::setAddTabButtonVisible(bool visible)
{
    if (visible == isAddTabButtonVisible()) return;
    setProperty("addTabButtonVisible", visible);
    // Makes the tab bar lay out its tabs again, and this widget its tab bar.
    QResizeEvent resize(tabBar()->size(), tabBar()->size());
    QCoreApplication::sendEvent(tabBar(), &resize);
    tabBar()->updateGeometry();
}
