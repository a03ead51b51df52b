#pragma once

#include <QList>

class HVTemplate;

/// Templates of objects and of materials that are deleted together. Those of the program are in
/// KyxLibrary.
class HVTemplateContainer
{
public:
    HVTemplateContainer() = default;
    ~HVTemplateContainer() { clear(); }
    HVTemplateContainer(const HVTemplateContainer&) = delete;
    HVTemplateContainer& operator=(const HVTemplateContainer&) = delete;

    /// Their instances go as well.
    void clear();

    QList<HVTemplate*> objects;
    QList<HVTemplate*> materials;
};
