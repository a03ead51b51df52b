#pragma once

#include <QApplication>
#include <QFileDialog>
#include <QLineEdit>
#include <QMessageBox>
#include <QProgressDialog>
#include <QTimer>

/// Answers the modal windows that a call opens, in the order of the given steps. Each step gets the
/// window that is open and closes it.
class DialogRobot : public QObject
{
public:
    using Step = std::function<void(QWidget*)>;

    explicit DialogRobot(const QList<Step>& steps)
        : m_steps(steps)
    {
        connect(&m_timer, &QTimer::timeout, this, &DialogRobot::answer);
        m_timer.start(20);
    }

    bool isDone() const { return m_steps.isEmpty(); }
    /// Windows that no step was meant for; they are closed so that the test goes on.
    int unexpected() const { return m_unexpected; }

    static Step chooseFile(const QString& path, const QString& filter = QString())
    {
        return [path, filter](QWidget* window) {
            auto* dialog = qobject_cast<QFileDialog*>(window);
            Q_ASSERT(dialog);
            if (!filter.isEmpty())
                dialog->selectNameFilter(dialog->nameFilters().filter(filter).value(0));
            dialog->findChild<QLineEdit*>("fileNameEdit")->setText(path);
            static_cast<QDialog*>(dialog)->accept();
        };
    }
    static Step press(QMessageBox::StandardButton button)
    {
        return [button](QWidget* window) {
            qobject_cast<QMessageBox*>(window)->button(button)->click();
        };
    }

private:
    void answer()
    {
        QWidget* window = QApplication::activeModalWidget();
        if (!window) return;
        // On a busy machine anything may show its progress.
        if (m_steps.isEmpty() && qobject_cast<QProgressDialog*>(window)) return;
        if (m_steps.isEmpty()) {
            ++m_unexpected;
            window->close();
        } else {
            m_steps.takeFirst()(window);
        }
    }

    QList<Step> m_steps;
    QTimer m_timer;
    int m_unexpected = 0;
};
