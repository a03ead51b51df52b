#pragma once

#include "app/HelpBrowser.h"

/// A help browser that follows links by itself and remembers the way.
class HVHelpBrowser : public HelpBrowser
{
    Q_OBJECT

public:
    HVHelpBrowser(QWidget* parent, const QHelpEngine* engine)
        : HelpBrowser(parent, engine)
    {
        setOpenLinks(true);
    }
};
