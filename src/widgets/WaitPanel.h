#pragma once

#include <QFrame>

#include <functional>

class QProgressBar;

/// Says in the window where the user works that something goes on there, and how far it is. Until
/// that is done the program takes no input: it would meet a document half done. What is pressed
/// waits with the window system, as for any busy program, and arrives afterwards.
class WaitPanel : public QFrame
{
    Q_OBJECT

public:
    explicit WaitPanel(const QString& text);

    /// The button asks the work to end soon, and so does Escape. From now on the panel takes input,
    /// and whatever is not meant for it is lost.
    void addButton(const QString& text, const std::function<void()>& stop);
    /// Has the windows painted, too.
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
};
