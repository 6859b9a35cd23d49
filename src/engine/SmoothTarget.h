#pragma once
#include "engine/Gpu.h"

namespace Vorlane {

/// Several samples a pixel for the 3D picture alone: the interface is drawn over it with smooth edges of its own. Not
/// left to the window, because a picture in memory never gets its samples mixed.
class SmoothTarget {
public:
    SmoothTarget(int samples, bool alpha) : samples(samples), format(alpha ? GL_RGBA8 : GL_RGB8) {}
    ~SmoothTarget();
    SmoothTarget(const SmoothTarget&) = delete;

    /// What is drawn from here to End() arrives in the window's framebuffer there. Fine depth takes twice the memory.
    void Begin(GLsizei width, GLsizei height, bool fineDepth);
    void End();
    /// A screen without a 3D picture needs none of its memory.
    void Release();

private:
    bool Make();

    int samples;
    GLint most = 0;                                // samples that the driver gives; 0 keeps the edges rough
    GLenum format;
    GLsizei width = 0, height = 0;
    bool fineDepth = false;
    GLuint framebuffer = 0, color = 0, depth = 0;
    uint32_t generation = 0;
};

}  // namespace Vorlane
