#pragma once

/// What an HVGLWidget shows.
class HVGLScene
{
public:
    virtual ~HVGLScene() = default;

    /// Draws with the fixed functions of OpenGL, as the current model-view matrix says.
    virtual void draw() = 0;
};
