#pragma once

#include <QString>

class LayerAdapter;

/// What a group has of its own; its item object loses it when it is made anew.
struct GroupLook
{
    QString name;
    double opacity = 1.0;
    bool visible = true;

    static GroupLook of(const LayerAdapter& group);
    /// The same of a group that falls apart: the next one with its top layer begins anew.
    static GroupLook takenFrom(const LayerAdapter& group);
    void giveTo(LayerAdapter group) const;
};
