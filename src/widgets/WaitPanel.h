#pragma once

#include <QFrame>
#include <QPointer>

#include <functional>
#include <memory>
#include <vector>

class QProgressBar;

/// Says in the window where the user works that something goes on there, and how far it is. Until
/// that is done the program takes no input: it would meet a document half done. What was pressed
/// before the panel was seen arrives afterwards. What is pressed in sight of it is dropped, as
/// nobody expects it any more: Ctrl+Z three times, to be rid of a slow filter, would undo older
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
    struct Input
    {
        QPointer<QObject> receiver;
        std::unique_ptr<QEvent> event;
    };

    bool isUnder(const QObject* receiver, const QEvent* event) const;

    QProgressBar* m_bar;
    std::function<void()> m_stop;
    /// For afterwards.
    std::vector<Input> m_kept;
};
