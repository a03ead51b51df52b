#pragma once

#include <QApplication>
#include <QFileDialog>
#include <QMessageBox>
#include <QTimer>

#include <variant>

/// Answers message boxes and file dialogs while the program waits for them, and keeps their texts.
/// Whatever comes after the last answer is rejected.
class DialogAnswers
{
public:
    using Answer = std::variant<QMessageBox::StandardButton, QString>;

    explicit DialogAnswers(const QList<Answer>& answers = {})
        : m_answers(answers)
    {
        QObject::connect(&m_timer, &QTimer::timeout, &m_timer, [this] { answer(); });
        m_timer.start(1);
    }

    /// The texts of message boxes and the titles of file dialogs.
    QStringList texts;

private:
    static constexpr const char* ANSWERED = "answered";

    void answer()
    {
        auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
        if (!dialog || dialog->property(ANSWERED).toBool()) return;
        auto* box = qobject_cast<QMessageBox*>(dialog);
        auto* files = qobject_cast<QFileDialog*>(dialog);
        if (!box && !files) return;
        dialog->setProperty(ANSWERED, true);
        texts.append(box ? box->text() : files->windowTitle());
        const bool isAnswered = !m_answers.isEmpty() && m_answers.first().index() == (box ? 0 : 1);
        if (!isAnswered) {
            dialog->reject();
            return;
        }
        const Answer answer = m_answers.takeFirst();
        // Later, or this timer would stand still while the dialog asks back.
        if (box) {
            QTimer::singleShot(0, box->button(std::get<QMessageBox::StandardButton>(answer)),
                               &QAbstractButton::click);
        } else {
            files->selectFile(std::get<QString>(answer));
            QTimer::singleShot(0, dialog, &QDialog::accept);
        }
    }

    QList<Answer> m_answers;
    QTimer m_timer;
};
