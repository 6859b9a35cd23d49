/*
 * Keeps OpenGL objects usable while displays close and reopen, by stamping each with the
 * generation it was made in. Programs and geometry compare their stamp with the open display's at
 * use, and programs rebuild themselves on a mismatch. Destructors make no GL calls: they hand
 * object and stamp to a locked queue, which BeginFrame empties while the context is current.
 * EndFrame closes the frame and releases the shader compiler if a program was built.
 */
#include "engine/Gpu.h"

#include <mutex>
#include <utility>

#include "base/Log.h"

namespace Vorlane::Gpu {
namespace {

// The generation matters because a new context hands out the same numbers again: deleting texture
// 5 of generation 1 during generation 2 would hit an unrelated texture.
struct Deletion {
    Kind kind;
    GLuint object;
    uint32_t generation;
};

// `last` survives closing, so no number returns: the first display is 1, closing sets `current` to
// 0, the next display is 2.
uint32_t current = 0, last = 0;  // generations: of the open display, and of the last one that was opened
int drawCalls = 0;
bool shaderCompiled = false;  // since the last frame

/// GL objects to delete at the start of the next frame.
struct DeletionQueue {
    std::mutex mutex;
    std::vector<Deletion> objects;
};
// Never destroyed: statics may free their textures after everything else.
DeletionQueue& Deletions() {
    static auto* queue = new DeletionQueue;
    return *queue;
}

void Delete(const Deletion& deletion) {
    const GLuint* object = &deletion.object;
    switch (deletion.kind) {
        case Kind::Texture: glDeleteTextures(1, object); break;
        case Kind::Framebuffer: glDeleteFramebuffers(1, object); break;
        case Kind::Renderbuffer: glDeleteRenderbuffers(1, object); break;
        case Kind::Buffer: glDeleteBuffers(1, object); break;
        case Kind::VertexArray: glDeleteVertexArrays(1, object); break;
        case Kind::Program: glDeleteProgram(*object); break;
    }
}

void DeleteQueued() {
    DeletionQueue& deletions = Deletions();
    std::lock_guard lock(deletions.mutex);
    for (const Deletion& deletion : deletions.objects)
        if (deletion.generation == current) Delete(deletion);
    // Entries of earlier displays go too, undeleted, since their objects vanished with their
    // context.
    deletions.objects.clear();
}

GLuint Compile(GLenum stage, const std::string& name, const std::string& version, const std::string& source) {
    const std::string start = "#version " + version +
                              "\nprecision highp float;\nprecision highp int;\nprecision highp sampler2DShadow;\n"
                              "#line 1\n";
    const char* texts[] = {start.c_str(), source.c_str()};
    const GLuint shader = glCreateShader(stage);
    glShaderSource(shader, 2, texts, nullptr);
    glCompileShader(shader);
    GLint succeeded = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &succeeded);
    if (succeeded) return shader;

    char message[2048] = "";
    glGetShaderInfoLog(shader, sizeof message, nullptr, message);
    LogError("[Gpu] Shader " + name + (stage == GL_VERTEX_SHADER ? " (vertex): " : " (fragment): ") + message);
    glDeleteShader(shader);
    return 0;
}

}  // namespace

uint32_t Generation() {
    return current;
}
int DrawCalls() {
    return drawCalls;
}

void FillTarget(GLenum kind, GLuint texture) {
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(kind, texture);
    glDisable(GL_BLEND);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    // No attributes are needed: the vertex shader can derive three corners from gl_VertexID, such
    // as (-1,-1), (3,-1) and (-1,3), which cover the target. Blending, depth test and culling stay
    // off afterwards.
    glBindVertexArray(0);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    CountDraw();
}

void CountDraw() {
    ++drawCalls;
}

void BlendByAlpha() {
    glEnable(GL_BLEND);
    // Alpha gets GL_ONE as its source factor: 0.5 drawn over an opaque target gives 0.5 + 1 * 0.5
    // = 1. With GL_SRC_ALPHA it would drop to 0.75.
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}

void Free(Kind kind, GLuint object, uint32_t generation) {
    // Zero means that the GL side was never made. Generation 0 must stay out of the queue, because
    // it would equal `current` while no display is open.
    if (!object || !generation) return;
    DeletionQueue& deletions = Deletions();
    std::lock_guard lock(deletions.mutex);
    deletions.objects.push_back({kind, object, generation});
}

void ContextOpened() {
    current = ++last;
}
void ContextClosing() {
    current = 0;  // the context frees its remaining objects itself
}
void BeginFrame() {
    drawCalls = 0;
    DeleteQueued();
}
void EndFrame() {
    if (std::exchange(shaderCompiled, false)) glReleaseShaderCompiler();
}

// --- programs ---

Program::Program(std::string name, std::string vertex, std::string fragment, std::string version)
    : name(std::move(name)), vertex(std::move(vertex)), fragment(std::move(fragment)), version(std::move(version)) {}

Program::~Program() {
    Free(Kind::Program, program, generation);
}

void Program::Build() {
    // Stamped before compiling, so that a failed build isn't repeated at each Use, but tried again
    // on the next display.
    generation = Generation();
    // Dropped without deleting: the old number belongs to an earlier display.
    program = 0;
    locations.clear();
    shaderCompiled = true;
    const GLuint first = Compile(GL_VERTEX_SHADER, name, version, vertex);
    const GLuint second = first ? Compile(GL_FRAGMENT_SHADER, name, version, fragment) : 0;
    // Reached with `first` 0 as well, which glDeleteShader ignores.
    if (!second) return glDeleteShader(first);

    program = glCreateProgram();
    glAttachShader(program, first);
    glAttachShader(program, second);
    glLinkProgram(program);
    for (const GLuint shader : {first, second}) {  // while attached, shaders aren't freed
        glDetachShader(program, shader);
        glDeleteShader(shader);
    }
    GLint succeeded = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &succeeded);
    if (succeeded) return;

    char message[2048] = "";
    glGetProgramInfoLog(program, sizeof message, nullptr, message);
    LogError("[Gpu] Shader " + name + ": " + message);
    glDeleteProgram(program);
    program = 0;
}

bool Program::Use() {
    // Has to come first: without a display, an unbuilt program's generation 0 would equal
    // Generation() and pass for current.
    if (!Ready()) return false;
    if (generation != Generation()) Build();
    // After a failed build the previous program stays in use, so callers must not draw when this
    // returns false.
    if (program) glUseProgram(program);
    return program != 0;
}

// Asks the driver once per name and build. A missing uniform is remembered as -1, which the
// glUniform calls ignore.
GLint Program::Location(const char* uniform) {
    for (const auto& [known, place] : locations)
        if (known == uniform) return place;
    return locations.emplace_back(uniform, glGetUniformLocation(program, uniform)).second;
}

// glUniform writes to the program in use, but Location looks in this one, so Use must have
// succeeded just before.
void Program::Set(const char* uniform, int value) {
    glUniform1i(Location(uniform), value);
}
void Program::Set(const char* uniform, float value) {
    glUniform1f(Location(uniform), value);
}
void Program::Set(const char* uniform, Vec2 value) {
    glUniform2f(Location(uniform), value.x, value.y);
}
void Program::Set(const char* uniform, Vec3 value) {
    glUniform3f(Location(uniform), value.x, value.y, value.z);
}
void Program::Set(const char* uniform, Vec4 value) {
    glUniform4f(Location(uniform), value.x, value.y, value.z, value.w);
}
void Program::Set(const char* uniform, const Mat4& value) {
    glUniformMatrix4fv(Location(uniform), 1, GL_FALSE, &value[0][0]);
}

// --- geometry ---

Geometry::Geometry(std::vector<Field> layout, size_t vertexSize) : layout(std::move(layout)), vertexSize(vertexSize) {}

Geometry::~Geometry() {
    Free(Kind::VertexArray, array, generation);
    Free(Kind::Buffer, vertexBuffer, generation);
    Free(Kind::Buffer, indexBuffer, generation);
}

void Geometry::Create() {
    generation = Generation();
    glGenVertexArrays(1, &array);
    glGenBuffers(1, &vertexBuffer);
    glGenBuffers(1, &indexBuffer);
    // Bound before the buffers because the vertex array records the index buffer binding. It
    // doesn't record GL_ARRAY_BUFFER itself; each glVertexAttribPointer call captures the buffer
    // bound at that moment.
    glBindVertexArray(array);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
    for (const Field& field : layout) {
        glEnableVertexAttribArray(field.location);
        glVertexAttribPointer(field.location, field.size, field.type, field.type != GL_FLOAT, GLsizei(vertexSize),
                              reinterpret_cast<const void*>(field.offset));
    }
}

// Needs an open display, which Upload checks before it calls this.
void Geometry::Bind() {
    if (!Exists()) Create();
    glBindVertexArray(array);
}

void Geometry::Upload(const void* vertices, size_t vertexCount, const uint32_t* indices, size_t indexCount,
                      bool often) {
    if (!Ready()) return;
    Bind();
    const GLenum use = often ? GL_STREAM_DRAW : GL_STATIC_DRAW;
    // Only the vertex buffer needs binding again; the index buffer came with the vertex array in
    // Bind.
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertexCount * vertexSize), vertices, use);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indexCount * sizeof(uint32_t)), indices, use);
}

void Geometry::Draw(size_t firstIndex, size_t indexCount, int instances) {
    // No copy of the vertices is kept, so after a display change nothing is drawn until the next
    // Upload.
    if (!Exists() || !indexCount || instances < 1) return;
    glBindVertexArray(array);
    // With an index buffer bound, this pointer is an offset in bytes: firstIndex 6 becomes 24.
    const auto* first = reinterpret_cast<const void*>(firstIndex * sizeof(uint32_t));
    if (instances == 1)
        glDrawElements(GL_TRIANGLES, GLsizei(indexCount), GL_UNSIGNED_INT, first);
    else
        glDrawElementsInstanced(GL_TRIANGLES, GLsizei(indexCount), GL_UNSIGNED_INT, first, instances);
    CountDraw();
}

}  // namespace Vorlane::Gpu
