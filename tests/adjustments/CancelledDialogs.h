#pragma once

#include "DialogAnswers.h"
#include "PaintHost.h"
#include "PressButton.h"

/// Opens the dialogs of two adjustments, changes what they ask for and cancels them: picture, undo
/// steps and current tool stay as they were.
template <class First, class Second>
void expectNoTraceWhenCancelled(const std::function<void(QWidget* dialog)>& change)
{
    PaintHost host;
    QImage image(200, 150, QImage::Format_ARGB32_Premultiplied);
    image.fill(qRgba(90, 60, 30, 128));
    host.document()->update(image, image.rect());
    const int before = host.steps()->count();
    const QString inUse = host->currentToolUuid();
    const auto changeAndCancel = [&](QWidget* dialog) {
        change(dialog);
        pressButton(dialog, QDialogButtonBox::Cancel);
    };
    DialogAnswers answers({changeAndCancel, changeAndCancel});
    host->tool<First>()->activateInStack();
    host->tool<Second>()->activateInStack();
    QVERIFY(answers.isDone());
    QCOMPARE(host.document()->input(), image);
    QCOMPARE(host.steps()->count(), before);
    QCOMPARE(host->currentToolUuid(), inUse);
}
