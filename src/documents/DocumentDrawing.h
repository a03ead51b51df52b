#pragma once

#include "documents/Drawing.h"

class TEDocument;

// How a document becomes the drawing that a file keeps, and a drawing a document again.

Drawing drawingOf(const TEDocument& document);

/// Puts the drawing's items on top, with all that they hold, and without an undo step.
void insertItems(TEDocument* document, const Drawing& drawing);

/// Puts the drawing's layers on top as one undo step, made smaller where they would not fit. Groups
/// come as they look, and so do texts that get smaller. Returns whether any text has become pixels.
/// Throws before it changes anything when there is no memory for them.
bool importLayers(TEDocument* document, const Drawing& drawing);
