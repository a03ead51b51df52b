#pragma once

#include <QWidget>

/// The row of fixed height that holds the navigator at its left.
class NavigatorLayoutWidget : public QWidget
{
    Q_OBJECT

public:
    explicit NavigatorLayoutWidget(QWidget* navigator, QWidget* parent = nullptr);

private:
    QWidget* m_navigator;
};
