#pragma once

/// What every program with a main window does after making its application object: name it, read
/// the style file, allow large pictures.
void prepareApplication();
/// Frees what must not outlive the application object.
void cleanUpApplication();
