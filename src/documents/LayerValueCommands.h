#pragma once

#include "documents/LayerCommand.h"

// The steps that set one property of an item.

class OnLayerCommand : public ChangeValueCommand<bool>
{
public:
    OnLayerCommand(int documentId, int index)
        : ChangeValueCommand(documentId, index, &LayerAdapter::setVisible, false, true,
                             "Layer show")
    {
    }
};

class OffLayerCommand : public ChangeValueCommand<bool>
{
public:
    OffLayerCommand(int documentId, int index)
        : ChangeValueCommand(documentId, index, &LayerAdapter::setVisible, true, false,
                             "Layer hide")
    {
    }
};

class LockLayerCommand : public LayerCommand
{
public:
    LockLayerCommand(int documentId, int index)
        : LayerCommand(documentId, index, "Lock Layer")
    {
    }
    void revert() override { item().setLocked(false); }
    void perform() override { item().setLocked(true); }
};

class UnlockLayerCommand : public LayerCommand
{
public:
    UnlockLayerCommand(int documentId, int index)
        : LayerCommand(documentId, index, "Unlock Layer")
    {
    }
    void revert() override { item().setLocked(true); }
    void perform() override { item().setLocked(false); }
};

class ChangeLayerOpacityCommand : public ChangeValueCommand<double>
{
public:
    ChangeLayerOpacityCommand(int documentId, int index, double before, double after)
        : ChangeValueCommand(documentId, index, &LayerAdapter::setOpacity, before, after,
                             "Change opacity")
    {
    }
};

class ChangeLayerNameCommand : public ChangeValueCommand<const QString&>
{
public:
    ChangeLayerNameCommand(int documentId, int index, const QString& before, const QString& after)
        : ChangeValueCommand(documentId, index, &LayerAdapter::setName, before, after,
                             "Rename layer")
    {
    }
};
