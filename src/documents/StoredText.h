#pragma once

#include "hv_utils/Text.h"

#include <QByteArray>

#include <optional>

/// A text as drawing files keep it, with the font family that was really drawn.
QByteArray storedText(const Text& text);

/// Nothing when the bytes are damaged, or when this machine would draw the text in another family
/// or without some of its letters: its picture then has to stand for it.
std::optional<Text> readStoredText(const QByteArray& bytes);
