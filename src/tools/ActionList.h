#pragma once

#include <QList>
#include <QPair>

class QAction;

/// A tool's actions, each with its ToolActionFlags.
class ActionList : public QList<QPair<unsigned int, QAction*>>
{
public:
    using QList::QList;

    QList<QAction*> actions() const
    {
        QList<QAction*> result;
        for (const auto& [flags, action] : *this) result.append(action);
        return result;
    }
};
