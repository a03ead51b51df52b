#pragma once

#include "hv_utils/hvu_stream.h"
#include "options/Option.h"

inline QByteArray bytesOf(const Option& option)
{
    QByteArray bytes;
    HVUtils::OutStream stream(&bytes);
    option.serialize(&stream);
    return bytes;
}

inline void read(Option& option, const QByteArray& bytes)
{
    HVUtils::InStream stream(bytes);
    option.deserialize(&stream);
}
