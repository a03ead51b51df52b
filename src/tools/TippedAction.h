#pragma once

#include <QAction>

/// Makes an action whose tip shows both beside the pointer and in the status bar. What it starts is
/// connected by connectCommand().
inline QAction* createTippedAction(const QString& text, const QString& tip, QObject* parent)
{
    auto* action = new QAction(text, parent);
    action->setToolTip(tip);
    action->setStatusTip(tip);
    return action;
}
