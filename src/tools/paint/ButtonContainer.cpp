#include "tools/paint/ButtonContainer.h"

#include "tools/paint/BrushTemplatesWidget.h"

ButtonContainer::ButtonContainer(QWidget* parent)
    : PopupButton(parent)
    , m_innerWidget(new BrushTemplatesWidget(this))
{
    setPanel(m_innerWidget);
}
