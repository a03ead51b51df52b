#pragma once

#include <QByteArray>
#include <QList>
#include <QString>

namespace imaging {

/// Who reads or writes a format; Module stands for the libraries behind codecs().
enum class Codec { None, Module, Qt, Png, Jpeg, Webp, Targa };

/// A file format as users choose it: one suffix an entry, so that a format may stand here more than
/// once.
struct Format
{
    QByteArray name;
    QString suffix;
    QString description;
    Codec reader = Codec::None;
    Codec writer = Codec::None;

    bool isReadable() const { return reader != Codec::None; }
    bool isWritable() const { return writer != Codec::None; }
};

/// All formats that the program knows, in an order that never changes.
const QList<Format>& formats();

/// The first format of this name or, failing that, of this suffix; -1 when there is none.
int formatIndex(const QString& nameOrSuffix);

/// The format that the file's first bytes tell, whatever it is called; its suffix decides only for
/// formats without a mark of their own. Empty when it is no picture.
QByteArray detectFormat(const QString& path);

} // namespace imaging
