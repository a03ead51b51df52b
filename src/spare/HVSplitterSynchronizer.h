#pragma once

#include <QList>
#include <QObject>
#include <QPointer>
#include <QWidget>

class QMouseEvent;
class QSplitter;
class QSplitterHandle;

/// Gives several splitters the same sizes whenever one is moved. Neighbours in one outer splitter
/// form a grid: where its handles cross theirs, one drag moves both. Deletes itself with the last
/// of its splitters.
class HVSplitterSynchronizer : public QObject
{
    Q_OBJECT

public:
    HVSplitterSynchronizer(QSplitter* first, QSplitter* second);
    explicit HVSplitterSynchronizer(const QList<QSplitter*>& splitters);

    void init();

    /// The handle of the first splitter at a position along it, counted from 0; -1 when none.
    int handleAtPos(int pos) const;

    bool eventFilter(QObject* watched, QEvent* event) override;

private slots:
    void splitterDeleted();
    void splitterMoved();
    void delayedInit();

private:
    bool isCrossing(const QSplitterHandle* handle, int pos) const;
    void forward(const QMouseEvent* event);

    QList<QSplitter*> m_splitters;
    QPointer<QWidget> m_pressedHandle;
};
