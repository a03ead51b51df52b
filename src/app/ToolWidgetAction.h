#pragma once

#include <QWidget>
#include <QWidgetAction>

/// Shows one and the same widget in whichever bar holds the action; it can be in one bar only.
class ToolWidgetAction : public QWidgetAction
{
    Q_OBJECT

public:
    ToolWidgetAction(QWidget* widget, QObject* parent)
        : QWidgetAction(parent)
        , m_widget(widget)
    {
    }

protected:
    QWidget* createWidget(QWidget* parent) override
    {
        m_widget->setParent(parent);
        return m_widget;
    }

private:
    QWidget* m_widget;
};
