/*
 * Draws a frame into multisampled buffers, averages the samples into a picture and shows that in
 * the window. Begin sets the sizes and creates buffers, each part is drawn between BeginPart and
 * EndPart, and End copies the picture. Averaging is done by a blit or, where ownResolve is set, by
 * a shader that reads a half-width buffer. When Smooth() is false, parts go straight to the
 * window.
 */
#include "engine/SmoothTarget.h"

#include <GLES3/gl31.h>

#include <algorithm>

#include "base/Log.h"
#include "engine/Shader.h"

namespace Vorlane {

namespace {

/// True for the software renderer llvmpipe: it compiles its code for averaging samples at every start, which takes
/// longer than a frame. Our own shader for it is cached. Phones average samples in hardware.
bool ResolvesSlowly() {
    // Multisampled textures, which our own shader reads, need OpenGL ES 3.1.
    GLint minor = 0;
    glGetIntegerv(GL_MINOR_VERSION, &minor);
    const auto* renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return minor >= 1 && renderer && std::string_view(renderer).starts_with("llvmpipe");
}

// The scissor also bounds blits, which EndPart relies on, and stays on until End.
void LimitTo(const Area& part) {
    glEnable(GL_SCISSOR_TEST);
    glScissor(GLint(part.x), GLint(part.y), GLsizei(part.width), GLsizei(part.height));
}

}  // namespace

SmoothTarget::~SmoothTarget() {
    Release();
}

void SmoothTarget::Release() {
    if (!framebuffer) return;
    Gpu::Free(Gpu::Kind::Framebuffer, framebuffer, generation);
    Gpu::Free(ownResolve ? Gpu::Kind::Texture : Gpu::Kind::Renderbuffer, color, generation);
    Gpu::Free(Gpu::Kind::Renderbuffer, depth, generation);
    framebuffer = color = depth = 0;
    // No longer matches the window, so the next Begin creates the buffers anew.
    size = Vec2(0);
    FreePicture();
}

void SmoothTarget::FreePicture() {
    Gpu::Free(Gpu::Kind::Framebuffer, pictureBuffer, generation);
    Gpu::Free(Gpu::Kind::Texture, picture, generation);
    pictureBuffer = picture = 0;
    kept = false;
}

bool SmoothTarget::MakeSamples() {
    if (!framebuffer) {
        generation = Gpu::Generation();
        glGenFramebuffers(1, &framebuffer);
        ownResolve = ResolvesSlowly();
        glGenRenderbuffers(1, &depth);
        glGetIntegerv(GL_MAX_SAMPLES, &maxSamples);
    }
    // Rounded up for odd widths: 1081 becomes 541.
    bufferSize = ownResolve ? Vec2{std::ceil(size.x / 2), size.y} : size;
    const auto width = GLsizei(bufferSize.x), height = GLsizei(bufferSize.y);
    Gpu::Free(ownResolve ? Gpu::Kind::Texture : Gpu::Kind::Renderbuffer, color, generation);
    if (ownResolve) {
        glGenTextures(1, &color);
        glBindTexture(GL_TEXTURE_2D_MULTISAMPLE, color);
        // GL_TRUE fixes the sample positions, without which a texture and a depth renderbuffer
        // can't share a framebuffer.
        glTexStorage2DMultisample(GL_TEXTURE_2D_MULTISAMPLE, samples, format, width, height, GL_TRUE);
    } else {
        glGenRenderbuffers(1, &color);
        glBindRenderbuffer(GL_RENDERBUFFER, color);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, std::min(samples, maxSamples), format, width, height);
    }
    glBindRenderbuffer(GL_RENDERBUFFER, depth);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, std::min(samples, maxSamples),
                                     fineDepth ? GL_DEPTH_COMPONENT24 : GL_DEPTH_COMPONENT16, width, height);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    if (ownResolve)
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D_MULTISAMPLE, color, 0);
    else
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, color);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depth);
    return glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
}

void SmoothTarget::MakePicture() {
    glGenFramebuffers(1, &pictureBuffer);
    glGenTextures(1, &picture);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, picture);
    // Same format as the samples, because a blit that averages can't convert.
    glTexStorage2D(GL_TEXTURE_2D, 1, format, GLsizei(size.x), GLsizei(size.y));
    for (const GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
    glBindFramebuffer(GL_FRAMEBUFFER, pictureBuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture, 0);
}

void SmoothTarget::Begin(Vec2 newWindow, bool newDepth) {
    constexpr float Fine = 2000;  // pixels on the longer side
    // A window of 2400 × 1080 is drawn at 1600 × 720 and enlarged by End; a longer side of exactly
    // 2000 keeps its size.
    const bool fewer = Smooth() && std::max(newWindow.x, newWindow.y) > Fine;
    const Vec2 newSize = fewer ? glm::floor(newWindow * (2 / 3.0f)) : newWindow;
    const bool changed = newSize != size || newDepth != fineDepth;
    window = newWindow;
    size = newSize;
    fineDepth = newDepth;
    if (!Smooth()) {
        bufferSize = size;
        return;
    }
    if (changed) FreePicture();
    if (changed && !MakeSamples() && maxSamples > 0) {
        LogWarning("[Display] No smooth edges here");
        // MakeSamples asks for the limit only when it creates the framebuffer, so the 0 lasts and
        // the second attempt requests renderbuffers without multisampling.
        maxSamples = 0;
        MakeSamples();
    }
    // The first frame is drawn straight to the window to save time. All later ones are kept.
    const bool straight = changed && size == window;
    // Without a picture, EndPart draws to framebuffer 0, the window, and End has nothing to copy.
    // If the next Begin finds the same size and depth, `changed` is false and the picture is made
    // then.
    if (!straight && !pictureBuffer) MakePicture();
}

void SmoothTarget::BeginPart(const Area& part, const Area& share) {
    const Vec2 corner = Smooth() ? Corner(part) : Vec2(0);
    glBindFramebuffer(GL_FRAMEBUFFER, Smooth() ? framebuffer : 0);
    // The viewport follows `share` while drawing is cut off at `part`. Both move by the same
    // corner: with one at x = 800, a part starting there lands in column 0.
    glViewport(GLint(share.x - corner.x), GLint(share.y - corner.y), GLsizei(share.width), GLsizei(share.height));
    LimitTo({part.x - corner.x, part.y - corner.y, part.width, part.height});
}

void SmoothTarget::EndPart(const Area& part) {
    if (!Smooth()) return;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, pictureBuffer);
    LimitTo(part);
    const auto width = GLsizei(size.x), height = GLsizei(size.y);
    if (ownResolve && ResolveProgram().Use()) {
        glViewport(0, 0, width, height);
        ResolveProgram().Set("picture", 0);
        ResolveProgram().Set("size", size);
        ResolveProgram().Set("corner", Corner(part));
        Gpu::FillTarget(GL_TEXTURE_2D_MULTISAMPLE, color);
    } else {
        // Averaging blits can't move or scale, so both rectangles are equal, and the scissor
        // narrows the copy to this part.
        glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    }
    // The samples aren't needed any more: phones then never write them to memory.
    const GLenum done[] = {GL_COLOR_ATTACHMENT0, GL_DEPTH_ATTACHMENT};
    // Covers the whole buffer, so the next part must not count on anything drawn before.
    glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, 2, done);
}

void SmoothTarget::End(const Area& shown) {
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glViewport(0, 0, GLsizei(window.x), GLsizei(window.y));
    glDisable(GL_SCISSOR_TEST);
    if (!pictureBuffer || !CopyProgram().Use()) return;
    // Pixels map one to one when nothing is scaled or cut out; otherwise linear filtering smooths
    // the enlarged picture.
    const bool samePixels = size == window && shown == Area{0, 0, 1, 1};
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, picture);
    for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        glTexParameteri(GL_TEXTURE_2D, filter, samePixels ? GL_NEAREST : GL_LINEAR);
    CopyProgram().Set("picture", 0);
    CopyProgram().Set("shown", Vec4(shown.x, shown.y, shown.width, shown.height));
    Gpu::FillTarget(GL_TEXTURE_2D, picture);
    kept = true;
}

}  // namespace Vorlane
