#pragma once

#include <QFileDialog>

/// Asks where a file shall be written. It doesn't ask whether one may be replaced, since it knows
/// only the name that was typed: the caller completes that, and then asks mayWrite().
class SaveFileDialog : public QFileDialog
{
    Q_OBJECT

public:
    SaveFileDialog(const QString& title, const QString& folder);

    /// Whether there is no such file yet, or the user lets it be replaced.
    static bool mayWrite(const QString& fileName);
};
