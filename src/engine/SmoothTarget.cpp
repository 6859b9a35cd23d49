#include "engine/SmoothTarget.h"

#include <GLES3/gl31.h>

#include <algorithm>

#include "base/Log.h"
#include "engine/Shading.h"

namespace Vorlane {

namespace {

/// Phones mix samples on their way out of the chip. A driver without one compiles its own way anew in every start, for
/// longer than a frame; a program of ours it remembers.
bool MixesSlowly() {
    GLint minor = 0;
    glGetIntegerv(GL_MINOR_VERSION, &minor);
    const auto* renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return minor >= 1 && renderer && std::string_view(renderer).starts_with("llvmpipe");
}

}  // namespace

SmoothTarget::~SmoothTarget() {
    Release();
}

void SmoothTarget::Release() {
    if (!framebuffer) return;
    Gpu::Free(Gpu::Kind::Framebuffer, framebuffer, generation);
    Gpu::Free(ownMixing ? Gpu::Kind::Texture : Gpu::Kind::Renderbuffer, color, generation);
    Gpu::Free(Gpu::Kind::Renderbuffer, depth, generation);
    Gpu::Free(Gpu::Kind::Framebuffer, mixedBuffer, generation);
    Gpu::Free(Gpu::Kind::Renderbuffer, mixed, generation);
    framebuffer = color = depth = mixedBuffer = mixed = 0;
    width = height = 0;
    kept = false;
}

bool SmoothTarget::Make() {
    if (!framebuffer) {
        generation = Gpu::Generation();
        glGenFramebuffers(1, &framebuffer);
        ownMixing = MixesSlowly();
        glGenRenderbuffers(1, &depth);
        glGetIntegerv(GL_MAX_SAMPLES, &most);
    }
    Gpu::Free(ownMixing ? Gpu::Kind::Texture : Gpu::Kind::Renderbuffer, color, generation);
    if (ownMixing) {
        glGenTextures(1, &color);
        glBindTexture(GL_TEXTURE_2D_MULTISAMPLE, color);
        glTexStorage2DMultisample(GL_TEXTURE_2D_MULTISAMPLE, samples, format, width, height, GL_TRUE);
    } else {
        glGenRenderbuffers(1, &color);
        glBindRenderbuffer(GL_RENDERBUFFER, color);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, std::min(samples, most), format, width, height);
    }
    glBindRenderbuffer(GL_RENDERBUFFER, depth);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, std::min(samples, most),
                                     fineDepth ? GL_DEPTH_COMPONENT24 : GL_DEPTH_COMPONENT16, width, height);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    if (ownMixing)
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D_MULTISAMPLE, color, 0);
    else
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, color);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depth);
    return glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
}

/// Samples can't be mixed and stretched in one go; and most of the picture will serve again.
void SmoothTarget::MakeMixed() {
    kept = false;
    if (!mixedBuffer) {
        glGenFramebuffers(1, &mixedBuffer);
        glGenRenderbuffers(1, &mixed);
    }
    glBindRenderbuffer(GL_RENDERBUFFER, mixed);
    glRenderbufferStorage(GL_RENDERBUFFER, format, width, height);
    glBindFramebuffer(GL_FRAMEBUFFER, mixedBuffer);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, mixed);
}

Vec2 SmoothTarget::Begin(GLsizei newWindowWidth, GLsizei newWindowHeight, bool newDepth) {
    constexpr GLsizei Fine = 2000;  // pixels on the longer side
    windowWidth = newWindowWidth;
    windowHeight = newWindowHeight;
    const bool fewer = samples > 1 && std::max(windowWidth, windowHeight) > Fine;
    const GLsizei newWidth = fewer ? windowWidth * 2 / 3 : windowWidth,
                  newHeight = fewer ? windowHeight * 2 / 3 : windowHeight;
    if (samples > 1 && (newWidth != width || newHeight != height || newDepth != fineDepth)) {
        fineDepth = newDepth;
        width = newWidth;
        height = newHeight;
        if (!Make() && most > 0) {
            LogWarning("[Display] No smooth edges here");
            most = 0;
            Make();
        }
        MakeMixed();
    }
    glBindFramebuffer(GL_FRAMEBUFFER, samples > 1 ? framebuffer : 0);
    glViewport(0, 0, newWidth, newHeight);
    return {newWidth, newHeight};
}

/// Into the framebuffer for drawing, where something changed.
void SmoothTarget::Mix(const std::vector<Area>& changed) {
    const bool own = ownMixing && MixProgram().Use();
    if (own) {
        MixProgram().Set("picture", 0);
        glActiveTexture(GL_TEXTURE0);
        glBindTexture(GL_TEXTURE_2D_MULTISAMPLE, color);
        glDisable(GL_BLEND);
        glBindVertexArray(0);
    }
    glEnable(GL_SCISSOR_TEST);
    for (const Area& part : changed) {
        glScissor(GLint(part.x), GLint(part.y), GLsizei(part.width), GLsizei(part.height));
        if (own) {
            glDrawArrays(GL_TRIANGLES, 0, 3);
            Gpu::CountDraw();
        } else {
            glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        }
    }
    glDisable(GL_SCISSOR_TEST);
}

void SmoothTarget::End(const std::vector<Area>& changed) {
    if (samples > 1) {
        glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, mixedBuffer);
        Mix(changed);
        // Phones keep the samples on the chip and never write them out.
        const GLenum done[] = {GL_COLOR_ATTACHMENT0, GL_DEPTH_ATTACHMENT};
        glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, 2, done);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, mixedBuffer);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
        glBlitFramebuffer(0, 0, width, height, 0, 0, windowWidth, windowHeight, GL_COLOR_BUFFER_BIT,
                          Scaled() ? GL_LINEAR : GL_NEAREST);
        kept = true;
    }
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glViewport(0, 0, windowWidth, windowHeight);
}

}  // namespace Vorlane
