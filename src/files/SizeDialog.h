#pragma once

#include "files/DocumentPresets.h"

#include <QCoreApplication>

class QComboBox;
class QWidget;

/// What the dialogs that ask for a document's size have in common.
class SizeDialog
{
    Q_DECLARE_TR_FUNCTIONS(SizeDialog)

public:
    static inline const QString CUSTOM = "Custom";
    /// The largest number that can be typed, in any unit. Presets and photos may have larger ones.
    static constexpr int LARGEST_SIDE = 5000;

    /// Gives a field its names: one for the program, one for screen readers.
    template <class Field>
    static Field* named(Field* field, const char* objectName, const QString& accessibleName)
    {
        field->setObjectName(objectName);
        field->setAccessibleName(accessibleName);
        return field;
    }

    /// "Custom" first, then all presets by their categories.
    static void listPresets(QComboBox* box);
    /// Keeps the size for later if it is whole, and tells how that went in a message of that title.
    static void savePreset(const QSizeF& size, const QString& unit, const QString& title,
                           QWidget* dialog);
    static QString messageStatus(DocumentPresets::Status status);

    /// Pixels of a length, cut to whole ones. What no picture can hold stays too large.
    static int toPixels(double length, const QString& unit, int dpi);
    /// The digits behind the point of a length.
    static int decimals(const QString& unit) { return isWhole(unit) ? 0 : 3; }
    /// True when a document can have these pixels; else the user is told why not.
    static bool isUsable(const QSize& pixels, const QString& unit, int dpi, QWidget* dialog);
    /// Lengths in such a unit are whole, and no resolution changes them.
    static bool isWhole(const QString& unit);
};
