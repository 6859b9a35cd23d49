#pragma once
#include "engine/Gpu.h"

namespace Vorlane {

/// Several samples a pixel for the 3D picture alone: the interface is drawn over it with smooth edges of its own. Not
/// left to the window, because a picture in memory never gets its samples mixed.
///
/// What was drawn stays until it is drawn anew, part by part: `Begin`, then for each part `BeginPart` and `EndPart`,
/// then `End`.
class SmoothTarget {
public:
    SmoothTarget(int samples, bool alpha) : samples(samples), format(alpha ? GL_RGBA8 : GL_RGB8) {}
    ~SmoothTarget();
    SmoothTarget(const SmoothTarget&) = delete;

    /// For a window of that size. Fine depth takes twice the memory.
    void Begin(Vec2 window, bool fineDepth);
    /// In pixels. On very fine screens two thirds of the window's, which nobody sees but the battery.
    Vec2 Size() const { return size; }
    /// Whether the last picture is still there.
    bool Kept() const { return kept; }
    /// No part may be larger than this.
    Vec2 LargestPart() const { return room; }
    /// What is drawn from here to EndPart() arrives there. `share`: what a camera fills, for the viewport.
    void BeginPart(const Area& part, const Area& share);
    void EndPart(const Area& part);
    /// The picture arrives in the window's framebuffer: `shown` of it, from 0 to 1, fills the window.
    void End(const Area& shown);
    /// A screen without a 3D picture needs none of its memory.
    void Release();

private:
    bool Smooth() const { return samples > 1; }
    bool MakeSamples();
    void MakePicture();
    void ForgetPicture();
    Vec2 Corner(const Area& part) const { return ownMixing ? Vec2{part.x, part.y} : Vec2(0); }

    int samples;
    GLint most = 0;  // samples that the driver gives; 0 keeps the edges rough
    GLenum format;
    Vec2 window{0}, size{0};
    Vec2 room{0};                              // of the samples: less than all of the picture where we mix them
    bool fineDepth = false, ownMixing = false, kept = false;
    GLuint framebuffer = 0, color = 0, depth = 0;
    GLuint pictureBuffer = 0, picture = 0;     // one sample a pixel, without the interface; 0 while that is the window
    uint32_t generation = 0;
};

}  // namespace Vorlane
