#pragma once

#include <QString>

/// Serves one role of the tools: hands over what a tool registered for when the tool is activated,
/// and takes it back when it is deactivated.
class GenericSubsystem
{
public:
    virtual void activateTool(const QString& uuid) = 0;
    virtual void deactivateTool(const QString& uuid) = 0;

protected:
    ~GenericSubsystem() = default;
};
