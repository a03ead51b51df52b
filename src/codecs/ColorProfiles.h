#pragma once

#include <QByteArray>
#include <QString>

// The library trusts the tables in colour profiles and crashes when they are damaged.

/// True when all that a colour profile's table names lies inside the profile.
bool isSoundProfile(const QByteArray& profile);

/// The same for the profile that a PNG or JPEG file holds.
bool hasSoundProfiles(const QString& path, const QByteArray& format);
