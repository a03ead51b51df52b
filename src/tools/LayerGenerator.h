#pragma once

class LayerMgr;

/// A tool that makes layers; it has the layer manager while it is active.
class LayerGenerator
{
public:
    virtual void setLayerManager(LayerMgr* manager) = 0;

protected:
    ~LayerGenerator() = default;
};
