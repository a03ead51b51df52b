#include "spare/HVTemplateContainer.h"

#include "graphui/HVTemplate.h"

void HVTemplateContainer::clear()
{
    while (!objects.isEmpty()) {
        const std::unique_ptr<HVTemplate> first(objects.takeFirst());
        first->deleteObjectInstance();
    }
    while (!materials.isEmpty()) {
        const std::unique_ptr<HVTemplate> first(materials.takeFirst());
        first->deleteMaterialInstance();
    }
}
