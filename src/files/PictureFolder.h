#pragma once

#include <QString>

/// Where file dialogs begin.
namespace PictureFolder {

/// A picture has been opened, imported or saved: the next one may well lie beside it.
void remember(const QString& picture);

/// For saving: the folder of the file itself or, where it has none yet, that of the last picture.
/// Never one for temporary files. `name` is a path where there is a file already.
QString forSaving(const QString& name);

} // namespace PictureFolder
