#pragma once

#include <QElapsedTimer>
#include <QFrame>

#include <functional>

class QProgressBar;

/// Says in the window where the user works that something goes on there, and how far it is. What is
/// pressed in sight of it is dropped: it would meet a document half done, and once that is done
/// nobody expects it any more. Ctrl+Z three times, to be rid of a slow filter, would undo older
/// steps.
class WaitPanel : public QFrame
{
    Q_OBJECT

public:
    explicit WaitPanel(const QString& text);
    ~WaitPanel() override;

    /// The button asks the work to end soon, and so does Escape.
    void addButton(const QString& text, const std::function<void()>& stop);
    void showPercent(int percent);
    /// Nobody knows how far it is.
    static constexpr int UNKNOWN = -1;

    /// The one that is there, or null: then nothing else may begin.
    static WaitPanel* current();

    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    bool isUnder(const QObject* receiver, const QEvent* event) const;

    QProgressBar* m_bar;
    std::function<void()> m_stop;
    QElapsedTimer m_time;
};
