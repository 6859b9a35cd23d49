#pragma once
// Small helpers over OpenGL ES 3.0 for the 3D renderer and the interface. Main thread only, except Free(). Objects may
// be created without a display: their GL side is made at first use, and made again after another display was opened.

#include <GLES3/gl3.h>

#include <cstddef>
#include <string>
#include <utility>
#include <vector>

#include "base/Math.h"

namespace Vorlane::Gpu {

/// Number of the open display, 0 without one. GL objects that were made for an earlier display no longer exist.
uint32_t Generation();
inline bool Ready() {
    return Generation() != 0;
}

/// A vertex and a fragment shader. Leave out `#version` and the precision lines; set `version` for anything newer than
/// OpenGL ES 3.0.
class Program {
public:
    Program(std::string name, std::string vertex, std::string fragment, std::string version = "300 es");
    ~Program();
    Program(const Program&) = delete;

    /// False without a display, or when it doesn't compile (the compiler's message is logged once).
    bool Use();
    // These set uniforms of the program in use; names that the shaders don't read are ignored.
    void Set(const char* uniform, int value);  // a texture unit, too
    void Set(const char* uniform, float value);
    void Set(const char* uniform, Vec2 value);
    void Set(const char* uniform, Vec3 value);
    void Set(const char* uniform, Vec4 value);
    void Set(const char* uniform, const Mat4& value);

private:
    GLint Location(const char* uniform);
    void Build();

    std::string name, vertex, fragment, version;
    GLuint program = 0;
    uint32_t generation = 0;
    std::vector<std::pair<std::string, GLint>> locations;
};

/// One field of a vertex: `{0, 2, GL_FLOAT, 0}` is a vec2 at `layout(location = 0)`. Integers are normalised: unsigned
/// bytes arrive as 0..1.
struct Field {
    GLuint location;
    GLint size;
    GLenum type;
    size_t offset;
};

/// A vertex buffer and an index buffer.
class Geometry {
public:
    Geometry(std::vector<Field> layout, size_t vertexSize);
    ~Geometry();
    Geometry(const Geometry&) = delete;

    /// Replaces everything. Set `often` for data that changes nearly every frame.
    void Upload(const void* vertices, size_t vertexCount, const uint32_t* indices, size_t indexCount, bool often);
    /// Whether the buffers still exist: false after another display was opened.
    bool Exists() const { return generation && generation == Generation(); }
    void Draw(size_t firstIndex, size_t indexCount, int instances = 1);
    void Bind();  // to add per-instance attributes

private:
    void Create();

    std::vector<Field> layout;
    size_t vertexSize;
    GLuint array = 0, vertexBuffer = 0, indexBuffer = 0;
    uint32_t generation = 0;
};

/// Draw calls since BeginFrame. Geometry::Draw and FillTarget already count theirs.
int DrawCalls();
void CountDraw();
/// Draws what follows over the target, according to its alpha. The target's alpha stays right for a later blending.
void BlendByAlpha();
/// Draws a texture over the whole target. The program in use must compute its own corners and read texture unit 0.
void FillTarget(GLenum kind, GLuint texture);

enum class Kind { Texture, Framebuffer, Renderbuffer, Buffer, VertexArray, Program };
/// Frees a GL object at the start of the next frame. May be called from any thread, and after the display closed.
void Free(Kind kind, GLuint object, uint32_t generation);

// For Display alone.
void ContextOpened();
void ContextClosing();
void BeginFrame();
/// Lets the driver free its shader compiler until the next shader.
void EndFrame();

}  // namespace Vorlane::Gpu
