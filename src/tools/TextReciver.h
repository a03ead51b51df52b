#pragma once

class TextSource;

/// The tool that edits texts; it has the text source while it is active.
class TextReciver
{
public:
    virtual void setTextSource(TextSource* source) = 0;

protected:
    ~TextReciver() = default;
};
