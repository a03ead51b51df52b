#pragma once

class TransformReceiver;

/// A tool that transforms whatever object it is given.
class Transformer
{
public:
    virtual void setTransformReceiver(TransformReceiver* receiver) = 0;

protected:
    ~Transformer() = default;
};
