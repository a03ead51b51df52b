#pragma once

#include <QByteArray>

/// True when all that a colour profile's table names lies inside the profile. The library trusts it
/// and crashes when it is damaged.
bool isSoundProfile(const QByteArray& profile);
