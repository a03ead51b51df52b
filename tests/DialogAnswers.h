#pragma once

#include "widgets/WaitPanel.h"

#include <QApplication>
#include <QFileDialog>
#include <QLineEdit>
#include <QMessageBox>
#include <QTimer>

#include <variant>

/// Answers the modal dialogs that a call opens, one after the other, and keeps their texts: a
/// message with a button, a file dialog with a path, any dialog with a function that works with it.
/// Messages and file dialogs that have no answer are rejected.
class DialogAnswers
{
public:
    /// Closes the dialog, or leaves it to the next answer.
    using Work = std::function<void(QWidget*)>;
    using Answer = std::variant<QMessageBox::StandardButton, QString, Work>;

    explicit DialogAnswers(const QList<Answer>& answers = {})
        : m_answers(answers)
    {
        QObject::connect(&m_timer, &QTimer::timeout, &m_timer, [this] { answer(); });
        m_timer.start(1);
    }

    bool isDone() const { return m_answers.isEmpty(); }
    /// One for each answer and for each dialog that was rejected: the texts of messages, the titles
    /// of all others.
    QStringList texts;

    /// Types the path, after it has chosen the format whose name has `filter` in it.
    static Work chooseFile(const QString& path, const QString& filter = QString())
    {
        return [path, filter](QWidget* window) {
            auto* dialog = qobject_cast<QFileDialog*>(window);
            Q_ASSERT(dialog);
            if (!filter.isEmpty())
                dialog->selectNameFilter(dialog->nameFilters().filter(filter).value(0));
            dialog->findChild<QLineEdit*>("fileNameEdit")->setText(path);
            later(dialog, [dialog] { static_cast<QDialog*>(dialog)->accept(); });
        };
    }

private:
    static constexpr const char* ANSWERED = "answered";

    /// The timer would stand still while the dialog asks back. It may stay open after that.
    static void later(QWidget* dialog, const std::function<void()>& function)
    {
        dialog->setProperty(ANSWERED, true);
        QTimer::singleShot(0, dialog, [function, open = QPointer(dialog)] {
            function();
            if (open) open->setProperty(ANSWERED, false);
        });
    }

    void answer()
    {
        auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
        if (!dialog || dialog->property(ANSWERED).toBool()) return;
        if (dialog->findChild<WaitPanel*>()) return;
        auto* box = qobject_cast<QMessageBox*>(dialog);
        auto* files = qobject_cast<QFileDialog*>(dialog);
        const Answer next = m_answers.value(0, QString());
        const auto* button = std::get_if<QMessageBox::StandardButton>(&next);
        const auto* path = std::get_if<QString>(&next);
        const auto* work = std::get_if<Work>(&next);
        if (!box && !files && !work) return;
        texts.append(box ? box->text() : dialog->windowTitle());
        const bool isAnswered =
            !m_answers.isEmpty() && (work || (button && box) || (path && files));
        if (!isAnswered) return later(dialog, [dialog] { dialog->reject(); });
        m_answers.removeFirst();
        if (button) return later(dialog, [click = box->button(*button)] { click->click(); });
        (path ? chooseFile(*path) : *work)(dialog);
    }

    QList<Answer> m_answers;
    QTimer m_timer;
};
