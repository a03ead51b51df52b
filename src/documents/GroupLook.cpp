#include "documents/GroupLook.h"

#include "documents/LayerAdapter.h"
#include "documents/LayerGroup.h"
#include "documents/UnlockedLayer.h"

GroupLook GroupLook::of(const LayerAdapter& group)
{
    return {group.name(), group.opacity(), group.isVisible()};
}

GroupLook GroupLook::takenFrom(const LayerAdapter& group)
{
    const GroupLook look = of(group);
    GroupLook{.name = look.name}.giveTo(group);
    return look;
}

void GroupLook::giveTo(LayerAdapter group) const
{
    if (!group.isValid()) return;
    const UnlockedLayer unlocked(group.item()->toLayer());
    group.setName(name);
    group.setOpacity(opacity);
    group.setVisible(visible);
}
