#include "widgets/TEDockWidgetTitleBar.h"

void TEDockWidgetTitleBar::updateButtons()
{
    for (HVTitleBarButton* button : {buttonClose(), buttonMinimize(), buttonHelp()}) button->hide();
    buttonRestore()->setVisible(isWindowBar());
    if (isWindowBar()) buttonRestore()->setGeometry(titleBarButtonRectFromPos(this, 0));
}
