#pragma once

#include "AnyWork.h"

#include <QClipboard>
#include <QSettings>

#include <unistd.h>

/// Short random sequences of work in small documents, each in a window of its own.
class AnySequence
{
public:
    /// What went wrong with the sequence of this number, and the steps that it needs; or nothing.
    /// `tell` gets each step's name before its result is known.
    static QString check(quint32 seed, int length,
                         const std::function<void(const QString&)>& tell = {})
    {
        QRandomGenerator random(seed);
        QList<quint32> steps(length);
        for (quint32& step : steps) step = random.generate();
        QString error = run(steps, tell);
        if (error.isEmpty()) return {};
        for (qsizetype i = steps.size() - 1; i >= 0; --i) {
            QList<quint32> fewer = steps;
            fewer.removeAt(i);
            const QString same = run(fewer, {});
            if (same.isEmpty()) continue;
            steps = fewer;
            error = same;
        }
        return QString("sequence %1: %2").arg(seed).arg(error);
    }

private:
    static QString run(const QList<quint32>& steps, const std::function<void(const QString&)>& tell)
    {
        // Whatever hangs ends the program.
        alarm(300);
        QSettings().clear();
        QGuiApplication::clipboard()->clear();
        MainWindow window;
        window.skipWelcomeScreen();
        window.show();
        QStringList names;
        QString error;
        {
            AnyWork work(&window, {90, 60}, 2);
            for (const quint32 step : steps) {
                if (!error.isEmpty()) break;
                if (tell) tell(QString::number(step));
                names += work.step(step);
                if (tell) tell("  " + names.last());
                if (step % 3 == 0) error = work.check();
            }
            if (error.isEmpty()) error = work.check(1000);
        }
        for (TEDocument* document : window.paintTool()->layerManager()->documents())
            document->setChanged(false);
        window.close();
        alarm(0);
        return error.isEmpty() ? QString() : error + "\n  after " + names.join(", ");
    }
};
