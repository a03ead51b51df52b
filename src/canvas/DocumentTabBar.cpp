#include "canvas/DocumentTabBar.h"

DocumentTabBar::DocumentTabBar(QWidget* parent)
    : QTabBar(parent)
{
    setObjectName("documentTabs");
    setAccessibleName(tr("Documents"));
    setElideMode(Qt::ElideMiddle);
    setExpanding(false);
    setFocusPolicy(Qt::NoFocus);
}

void DocumentTabBar::setName(int index, const QString& name)
{
    // Tabs take "&" for the mark of a key.
    setTabText(index, QString(name).replace('&', "&&"));
    setTabToolTip(index, name);
}

QSize DocumentTabBar::tabSizeHint(int index) const
{
    constexpr int widest = 300;
    const QSize size = QTabBar::tabSizeHint(index);
    return {std::min(size.width(), widest), size.height()};
}

QSize DocumentTabBar::minimumTabSizeHint(int index) const
{
    constexpr int narrowest = 160;
    const QSize size = tabSizeHint(index);
    return {std::min(size.width(), narrowest), size.height()};
}
