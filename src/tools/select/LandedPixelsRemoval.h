#pragma once

#include "documents/LayerPixelCommands.h"
#include "documents/NormalLayer.h"

/// Pixels that floated until the step before leave their layer again, which then holds what it held
/// below them.
class LandedPixelsRemoval : public DrawLayerCommand
{
public:
    /// Made before they land in `place` of `layer`.
    LandedPixelsRemoval(const LayerAdapter& item, const NormalLayer* layer, const QRect& place)
        : DrawLayerCommand(item.documentId(), item.index(), layer->dataForRect(place), place,
                           "Drawing")
        , m_realRect(layer->realLayerRect())
    {
    }

    Edit edit() const override { return Edit::Removes; }

protected:
    void perform() override
    {
        DrawLayerCommand::perform();
        if (NormalLayer* layer = topLayer()) layer->shrinkToRect(m_realRect);
    }

private:
    QRect m_realRect;
};
