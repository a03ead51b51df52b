#pragma once

#include "tools/paint/BaseBrushTool.h"

/// Paints with the foreground colour, with any button but the left one in the background colour.
class BrushTool : public BaseBrushTool
{
    Q_OBJECT

public:
    // Only a key: it need not be a proper uuid.
    static inline const QString UUID = "{eddc512e-3c01-4sba-9a0f-83f4ad31adbb}";

    explicit BrushTool(QObject* parent);

    QString uuid() const override { return UUID; }

private:
    Model<int> m_brushShape{0};
    Model<int> m_angle{0};
};
