#pragma once
#include <vector>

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
    /// Returns the size to draw for: on very fine screens two thirds of the window's, which nobody sees but the
    /// battery.
    Vec2 Begin(GLsizei windowWidth, GLsizei windowHeight, bool fineDepth);
    /// `changed`: where something was drawn. The rest is still what it was, unless it is not Kept().
    void End(const std::vector<Area>& changed);
    bool Kept() const { return kept; }
    /// A screen without a 3D picture needs none of its memory.
    void Release();

private:
    bool Make();
    void MakeMixed();
    void Mix(const std::vector<Area>& changed);
    bool Scaled() const { return width != windowWidth; }

    int samples;
    GLint most = 0;                                // samples that the driver gives; 0 keeps the edges rough
    GLenum format;
    GLsizei width = 0, height = 0, windowWidth = 0, windowHeight = 0;
    bool fineDepth = false, ownMixing = false, kept = false;
    GLuint framebuffer = 0, color = 0, depth = 0;
    GLuint mixedBuffer = 0, mixed = 0;             // one sample a pixel, without the interface
    uint32_t generation = 0;
};

}  // namespace Vorlane
