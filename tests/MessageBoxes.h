#pragma once

#include <QApplication>
#include <QMessageBox>
#include <QTimer>

/// Accepts every message box that opens while it lives, and keeps the last one's text.
class MessageBoxes : public QObject
{
public:
    MessageBoxes()
    {
        connect(&m_timer, &QTimer::timeout, this, [this] {
            auto* box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
            if (!box) return;
            text = box->text();
            box->accept();
        });
        m_timer.start(1);
    }

    QString text;

private:
    QTimer m_timer;
};
