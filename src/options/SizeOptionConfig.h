#pragma once

#include <QSize>

/// Whether width and height change together, and whether the user may choose that.
enum SizeOptionSyncPolicy { SyncHidden = 0, SyncOn = 1, SyncOff = 2 };

/// What a size option shows: the size, its limits, the link between both sides.
struct SizeOptionConfig
{
    QSize value{0, 0};
    QSize minimum{0, 0};
    QSize maximum{0, 0};
    SizeOptionSyncPolicy sync = SyncHidden;

    bool operator==(const SizeOptionConfig&) const = default;
};
