#pragma once

#include "documents/LayerCommand.h"
#include "documents/StepPixels.h"
#include "tools/select/TESelection.h"

#include <optional>

class SelectionTool;

/// Pixels begin to float above the selected layer, or no longer do. Wherever the history stands,
/// they float as they did when it first came there.
class FloatingPixelsCommand : public LayerCommand
{
public:
    enum class Change {
        Begin,
        /// They are drawn into the layer by the next step of the same macro.
        Land,
    };
    /// `selection` is there while they float, `ground` otherwise; without it the selection stays.
    FloatingPixelsCommand(SelectionTool* tool, Change change, const LayerContent& pixels,
                          const TESelection& selection, const std::optional<TESelection>& ground);

    Edit edit() const override { return m_change == Change::Begin ? Edit::Begins : Edit::Lands; }

protected:
    void perform() override { m_change == Change::Begin ? show() : hide(); }
    void revert() override { m_change == Change::Begin ? hide() : show(); }

private:
    void show();
    void hide();

    SelectionTool* m_tool;
    Change m_change;
    StepContent m_pixels;
    TESelection m_selection;
    std::optional<TESelection> m_ground;
};
