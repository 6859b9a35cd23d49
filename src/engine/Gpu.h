#pragma once
// Small helpers over OpenGL ES 3.0, shared by the 3D picture and the interface. All of it runs on the main thread, and
// all of it may be built and kept without a display: the driver's side is made at first use, and made again when a
// display was closed and another opened.

#include <GLES3/gl3.h>

#include <cstddef>
#include <string>
#include <utility>
#include <vector>

#include "base/Math.h"

namespace Vorlane::Gpu {

/// 0 without a display; another number for every display opened. What was made under an older one is gone.
uint32_t Generation();
inline bool Ready() {
    return Generation() != 0;
}

/// A pair of shaders. Leave out `#version` and the precision lines; what needs a newer one than OpenGL ES 3.0 says so.
class Program {
public:
    Program(std::string name, std::string vertex, std::string fragment, std::string version = "300 es");
    ~Program();
    Program(const Program&) = delete;

    /// False without a display, or when it doesn't compile (one log line with the compiler's words).
    bool Use();
    // To the program in use; names that the shaders don't read are ignored.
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

/// One field of a vertex: `{0, 2, GL_FLOAT, 0}` is a vec2 at `layout(location = 0)`. Bytes arrive as 0..1.
struct Field {
    GLuint location;
    GLint size;
    GLenum type;
    size_t offset;
};

/// Vertices and triangles on the driver's side.
class Geometry {
public:
    Geometry(std::vector<Field> layout, size_t vertexSize);
    ~Geometry();
    Geometry(const Geometry&) = delete;

    /// Replaces everything; cheap enough for every frame when `often`.
    void Upload(const void* vertices, size_t vertexCount, const uint32_t* indices, size_t indexCount, bool often);
    /// Whether the last upload still stands (false after another display was opened).
    bool Stands() const { return generation && generation == Generation(); }
    void Draw(size_t firstIndex, size_t indexCount, int instances = 1);
    void Bind();  // to lay instance fields beside the vertices

private:
    void Make();

    std::vector<Field> layout;
    size_t vertexSize;
    GLuint array = 0, vertexBuffer = 0, indexBuffer = 0;
    uint32_t generation = 0;
};

/// Draw calls since the count was last reset; Geometry::Draw counts itself.
int DrawCalls();
void CountDraw();
/// Fills the target with a texture, by a program in use that makes its own corners and reads the first unit.
void Cover(GLenum kind, GLuint texture);

enum class Kind { Texture, Framebuffer, Renderbuffer, Buffer, VertexArray, Program };
/// Frees a GL object on the main thread, soon. May be called from any thread, and after the display closed.
void Free(Kind kind, GLuint object, uint32_t generation);

// For Display alone.
void ContextOpened();
void ContextClosing();
void BeginFrame();
/// Lets the driver put its compiler away until the next shader.
void EndFrame();

}  // namespace Vorlane::Gpu
