#pragma once

class PasteResolveSubsystem;

/// The tool that triggers pasting; the subsystem chooses who receives.
class PasteResolver
{
public:
    virtual void setResolveSubsytem(PasteResolveSubsystem* subsystem) = 0;

protected:
    ~PasteResolver() = default;
};
