#pragma once

#include <QByteArray>
#include <QString>

/// One parameter of a call. Any type but plain text makes it a file in a multipart body.
struct ApiParam
{
    static constexpr char PLAIN_TEXT[] = "text/plain";

    ApiParam() = default;
    ApiParam(const char* text)
        : value(text)
    {
    }
    ApiParam(const QString& text)
        : value(text.toUtf8())
    {
    }
    ApiParam(const QByteArray& bytes, const QString& type = PLAIN_TEXT)
        : value(bytes)
        , contentType(type)
    {
    }

    QByteArray value;
    QString contentType = PLAIN_TEXT;
};
