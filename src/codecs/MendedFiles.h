#pragma once

#include "codecs/TiffHeader.h"

#include <QByteArray>

// Copies of sound files that the library can read; empty when they would be no different.

/// TIFF pages with a transparent palette say that they are grey: the library then gives the indices
/// and alpha. Pages that don't say how many bits a sample has, as some faxes, say that it is one.
QByteArray withMendedPages(const QString& path, const TiffHeader& header);

/// A medical picture without what turns its values into a unit: the library gives halves of numbers
/// when that needs more than 16 bits.
QByteArray withPlainValues(const QString& path);

/// A black and white picture written in digits, with blanks between them.
QByteArray withSpacedDigits(const QString& path);
