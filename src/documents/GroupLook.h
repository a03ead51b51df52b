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
    void giveTo(LayerAdapter group) const;
};
