#pragma once

/// Which value of a brush a model holds.
enum ModelRole {
    FalloffRole = 0,
    SizeRole = 1,
    OffsetRole = 2,
    OpacityRole = 3,
    FalloffShapeRole = 4,
    BrushShapeRole = 5,
    FalloffCurveRole = 6,
    AngleRole = 7
};
