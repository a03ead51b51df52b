#pragma once

#include <QTabBar>
#include <QTabWidget>

/// Tabs that can be made closable one by one, and an optional button for a new tab, which the style
/// paints beside the last tab. The program's documents have DocumentTabBar.
class HVTabWidget : public QTabWidget
{
    Q_OBJECT

public:
    using QTabWidget::QTabWidget;

    bool isTabClosable(int index) const;
    void setTabClosable(int index, bool closable);

    bool isAddTabButtonVisible() const { return property("addTabButtonVisible").toBool(); }
    void setAddTabButtonVisible(bool visible);

signals:
    void addTabRequested();

private slots:
    void closeTab();

private:
    QTabBar::ButtonPosition closeSide() const;
};
