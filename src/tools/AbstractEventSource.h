#pragma once

class AbstractEventListener;

/// Something that sends canvas events to one listener.
class AbstractEventSource
{
public:
    /// From now on events go to this listener, or to nobody.
    virtual void setMouseEventListener(AbstractEventListener* listener) = 0;

protected:
    ~AbstractEventSource() = default;
};
