#pragma once
#include "engine/Gpu.h"

namespace Vorlane {

/// The multisampled framebuffer of the 3D picture; the interface is drawn over it and smooths its own edges. The
/// window's own multisampling isn't used, because offscreen windows never resolve it.
///
/// The picture is kept between frames and drawn again in parts: call `Begin`, then `BeginPart` and `EndPart` for each
/// part, then `End`.
class SmoothTarget {
public:
    SmoothTarget(int samples, bool alpha) : samples(samples), format(alpha ? GL_RGBA8 : GL_RGB8) {}
    ~SmoothTarget();
    SmoothTarget(const SmoothTarget&) = delete;

    /// `window` is in pixels. Fine depth (24 instead of 16 bits) takes twice the memory.
    void Begin(Vec2 window, bool fineDepth);
    /// In pixels. On high-resolution screens two thirds of the window's size, to save battery.
    Vec2 Size() const { return size; }
    /// Whether the last picture is still there.
    bool Kept() const { return kept; }
    /// No part may be larger than this.
    Vec2 LargestPart() const { return bufferSize; }
    /// Until EndPart(), everything is drawn into this part of the picture. `share`: the camera's area, for the
    /// viewport.
    void BeginPart(const Area& part, const Area& share);
    void EndPart(const Area& part);
    /// Copies the picture to the window. `shown` is the part that fills the window, from 0 to 1.
    void End(const Area& shown);
    /// Frees all memory, for screens without a 3D picture.
    void Release();

private:
    bool Smooth() const { return samples > 1; }
    bool MakeSamples();
    void MakePicture();
    void FreePicture();
    Vec2 Corner(const Area& part) const { return ownResolve ? Vec2{part.x, part.y} : Vec2(0); }

    int samples;
    GLint maxSamples = 0;  // samples that the driver supports; 0: no smooth edges
    GLenum format;
    Vec2 window{0}, size{0};
    Vec2 bufferSize{0};  // size of the multisampled buffers; half the picture with `ownResolve`
    bool fineDepth = false, ownResolve = false, kept = false;
    GLuint framebuffer = 0, color = 0, depth = 0;
    GLuint pictureBuffer = 0, picture = 0;  // kept picture, one sample per pixel; 0: drawn straight to the window
    uint32_t generation = 0;
};

}  // namespace Vorlane
