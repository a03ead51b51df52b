#pragma once

class Text;

/// Something whose content is a text: a layer, or the current layer of the document.
class TextSource
{
public:
    virtual Text text() const = 0;
    virtual void setText(const Text& text) = 0;
    virtual bool isTextLayer() const = 0;
    virtual bool hasRasterData() const = 0;
    virtual bool isVisible() const = 0;

protected:
    ~TextSource() = default;
};
