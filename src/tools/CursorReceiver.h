#pragma once

class CursorBuilder;

/// A widget that shows the active tool's cursor.
class CursorReceiver
{
public:
    virtual void setCursorBuilder(CursorBuilder* builder) = 0;

protected:
    ~CursorReceiver() = default;
};
