#pragma once

class QComboBox;

/// Lists the ways in which a layer can lie on those below it; an entry's place is its value in
/// QPainter::CompositionMode.
void addCompositionModes(QComboBox* box);
