#pragma once

class ViewportGeometrySubsystem;

/// A tool that changes how the canvas is shown.
class ViewportGeometryModifier
{
public:
    virtual void setViewportSubsystem(ViewportGeometrySubsystem* subsystem) = 0;

protected:
    ~ViewportGeometryModifier() = default;
};
