#include "engine/SmoothTarget.h"

#include <algorithm>

#include "base/Log.h"

namespace Vorlane {

SmoothTarget::~SmoothTarget() {
    Release();
}

void SmoothTarget::Release() {
    if (!framebuffer) return;
    Gpu::Free(Gpu::Kind::Framebuffer, framebuffer, generation);
    Gpu::Free(Gpu::Kind::Renderbuffer, color, generation);
    Gpu::Free(Gpu::Kind::Renderbuffer, depth, generation);
    Gpu::Free(Gpu::Kind::Framebuffer, mixedBuffer, generation);
    Gpu::Free(Gpu::Kind::Renderbuffer, mixed, generation);
    framebuffer = color = depth = mixedBuffer = mixed = 0;
    width = height = 0;
}

bool SmoothTarget::Make() {
    if (!framebuffer) {
        generation = Gpu::Generation();
        glGenFramebuffers(1, &framebuffer);
        glGenRenderbuffers(1, &color);
        glGenRenderbuffers(1, &depth);
        glGetIntegerv(GL_MAX_SAMPLES, &most);
    }
    glBindRenderbuffer(GL_RENDERBUFFER, color);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, std::min(samples, most), format, width, height);
    glBindRenderbuffer(GL_RENDERBUFFER, depth);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, std::min(samples, most),
                                     fineDepth ? GL_DEPTH_COMPONENT24 : GL_DEPTH_COMPONENT16, width, height);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, color);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depth);
    return glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
}

/// Samples can't be mixed and stretched in one go.
void SmoothTarget::MakeMixed() {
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
    const GLsizei newWidth = fewer ? windowWidth * 3 / 4 : windowWidth,
                  newHeight = fewer ? windowHeight * 3 / 4 : windowHeight;
    if (samples > 1 && (newWidth != width || newHeight != height || newDepth != fineDepth)) {
        fineDepth = newDepth;
        width = newWidth;
        height = newHeight;
        if (!Make() && most > 0) {
            LogWarning("[Display] No smooth edges here");
            most = 0;
            Make();
        }
        if (Scaled()) MakeMixed();
    }
    glBindFramebuffer(GL_FRAMEBUFFER, samples > 1 ? framebuffer : 0);
    glViewport(0, 0, newWidth, newHeight);
    return {newWidth, newHeight};
}

void SmoothTarget::End() {
    if (samples > 1) {
        glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, Scaled() ? mixedBuffer : 0);
        glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        // Phones keep the samples on the chip and never write them out.
        const GLenum done[] = {GL_COLOR_ATTACHMENT0, GL_DEPTH_ATTACHMENT};
        glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, 2, done);
        if (Scaled()) {
            glBindFramebuffer(GL_READ_FRAMEBUFFER, mixedBuffer);
            glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
            glBlitFramebuffer(0, 0, width, height, 0, 0, windowWidth, windowHeight, GL_COLOR_BUFFER_BIT, GL_LINEAR);
        }
    }
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glViewport(0, 0, windowWidth, windowHeight);
}

}  // namespace Vorlane
