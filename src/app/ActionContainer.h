#pragma once

#include <QHash>
#include <QObject>

class QAction;

/// One action in the place of several tools' actions of the same text. Triggering it triggers that
/// of the tool activated last, or of the default tool; checkable actions are all checked together.
class ActionContainer : public QObject
{
    Q_OBJECT

public:
    explicit ActionContainer(QObject* parent);

    void addAction(const QString& uuid, QAction* action);
    /// Null before the first action was added.
    QAction* containerAction() const { return m_containerAction; }
    void setDefaultUuid(const QString& uuid);

public slots:
    void activateTool(const QString& uuid);

private:
    void makeContainerAction(const QAction* action);
    void connectTo(const QString& uuid);

    QAction* m_containerAction = nullptr;
    QHash<QString, QAction*> m_actions;
    QString m_defaultUuid;
};
