#pragma once

#include <QFile>

/// Writes an SVG of 3 kB that keeps its reader busy for ever: without a size, the library looks at
/// each of 10^11 squares.
inline void writeEndlessPicture(const QString& path)
{
    QByteArray drawing = "<svg xmlns='http://www.w3.org/2000/svg' "
                         "xmlns:xlink='http://www.w3.org/1999/xlink'>"
                         "<defs><g id='a0'><rect width='5' height='5'/></g>";
    const auto use = [](int i) { return "<use xlink:href='#a" + QByteArray::number(i) + "'/>"; };
    for (int i = 1; i < 12; ++i)
        drawing += "<g id='a" + QByteArray::number(i) + "'>" + use(i - 1).repeated(10) + "</g>";
    QFile file(path);
    if (!file.open(QIODevice::WriteOnly) ||
        file.write(drawing + "</defs>" + use(11) + "</svg>") < 0)
        qFatal("%s can't be written", qPrintable(path));
}
