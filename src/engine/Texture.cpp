/*
 * Carries pictures from file, memory or a paint function into OpenGL textures. Pixels pass through
 * up to three stages: a `decode` function, a `decoding` shared with the thread pool, and
 * `toUpload`, which is emptied by the upload. Gpu() runs whatever stages remain, and runs them
 * again for new pixels or a new display. OpenGL names count only together with the display
 * generation they were made in. Since uploaded pixels leave memory, ReadAllBack() has to fetch
 * them before a display closes. Render textures add a framebuffer to this, sprites an area within
 * a texture.
 */
#include "engine/Texture.h"

#include <algorithm>
#include <atomic>
#include <bit>
#include <future>
#include <mutex>
#include <thread>
#include <unordered_set>
#include <utility>

#include "base/Log.h"
#include "base/PictureHeader.h"
#include "base/Workers.h"
#include "engine/Gpu.h"

namespace Vorlane {
namespace {

// Holds plain pointers and owns nothing: the constructor of Texture inserts, its destructor
// erases, and ReadAllBack() walks the set under the same mutex.
struct TextureRegistry {
    std::mutex mutex;
    std::unordered_set<Texture*> textures;
};
// Never destroyed: statics may free their textures after everything else.
TextureRegistry& AllTextures() {
    static auto* registry = new TextureRegistry;
    return *registry;
}

// Textures and sprites share this counter. It starts at 1, so 0 remains the id of a Sprite that
// didn't come from Make().
uint64_t NewId() {
    static std::atomic<uint64_t> last = 0;
    return ++last;
}

/// Half as large in both directions.
std::vector<Color32> Halve(const std::vector<Color32>& from, int width, int height) {
    // Rounds down, but not below 1, as OpenGL does for mipmap sizes. A 5x3 picture becomes 2x1:
    // the fifth column and the third row are not read.
    const int halfWidth = std::max(width / 2, 1), halfHeight = std::max(height / 2, 1);
    // Offsets to the neighbouring column and row. Along a side of one pixel the offset is 0, so
    // the same pixel counts twice instead of reading past the end.
    const int right = width > 1 ? 1 : 0, up = height > 1 ? width : 0;
    std::vector<Color32> half(size_t(halfWidth) * size_t(halfHeight));
    // Adding 2 rounds to the nearest value: 0, 0, 1, 1 gives 4 / 4 = 1, while 0, 0, 0, 1 gives 3 /
    // 4 = 0.
    const auto mean = [](int a, int b, int c, int d) { return uint8_t((a + b + c + d + 2) / 4); };
    for (int y = 0; y < halfHeight; ++y) {
        const Color32* four = from.data() + size_t(2 * y) * size_t(width);
        for (Color32 *to = &half[size_t(y) * size_t(halfWidth)], *end = to + halfWidth; to != end; ++to, four += 2) {
            const Color32 &a = four[0], &b = four[right], &c = four[up], &d = four[up + right];
            *to = {mean(a.r, b.r, c.r, d.r), mean(a.g, b.g, c.g, d.g), mean(a.b, b.b, c.b, d.b),
                   mean(a.a, b.a, c.a, d.a)};
        }
    }
    return half;
}

/// Adds the mipmaps. They are computed here, because a driver would render them while the first frame waits.
void AddLevels(std::vector<std::vector<Color32>>& pictures, int width, int height, int levels) {
    // Levels already in the list are kept, so Upload() can call this again on a list that the
    // decoding thread has completed. The list must hold at least the full size.
    for (int level = 1; level < levels; ++level) {
        if (size_t(level) == pictures.size()) pictures.push_back(Halve(pictures.back(), width, height));
        width = std::max(width / 2, 1);
        height = std::max(height / 2, 1);
    }
}

/// Frees each level right after its upload, so that large pictures aren't in memory twice for long.
void UploadPictures(std::vector<std::vector<Color32>> pictures, int width, int height) {
    // The sizes must shrink exactly as in Halve(), or the pictures wouldn't fit the storage that
    // glTexStorage2D reserved for each level.
    for (size_t level = 0; level < pictures.size(); ++level) {
        glTexSubImage2D(GL_TEXTURE_2D, GLint(level), 0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE,
                        pictures[level].data());
        pictures[level] = {};
        width = std::max(width / 2, 1);
        height = std::max(height / 2, 1);
    }
}

/// Reads a texture's pixels back from the GPU.
void ReadPixels(GLuint texture, int width, int height, Color32* pixels) {
    // glReadPixels reads from a framebuffer only, so the texture is attached to a temporary one.
    // The previous binding is put back because the caller may be in the middle of drawing.
    // `pixels` needs room for width * height entries; only the full size is read.
    GLint before = 0;
    GLuint reader = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
    glGenFramebuffers(1, &reader);
    glBindFramebuffer(GL_FRAMEBUFFER, reader);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    // Rows without padding. With an alignment of 8, a row of 3 pixels would take 16 bytes instead
    // of 12, and the rows would run past the end of `pixels`.
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(before));
    glDeleteFramebuffers(1, &reader);
}

/// A thread pool, because starting a thread for each picture would delay the frame.
Workers& DecodingThreads() {
    // Leaves one core to the main thread: 4 cores give 3 workers, 16 give 8.
    // hardware_concurrency() may return 0 if it doesn't know, which gives 2.
    static Workers workers(std::clamp(int(std::thread::hardware_concurrency()) - 1, 2, 8));
    return workers;
}

}  // namespace

/// Decodes once, on the first thread that gets to it: if no worker has begun yet, the main thread does it itself.
struct Texture::Decoding {
    explicit Decoding(std::function<MipLevels()> decode) : task(std::move(decode)), result(task.get_future()) {}
    void Begin() {
        // Only the first caller finds the flag clear. Running a packaged_task a second time would
        // throw.
        if (!begun.test_and_set()) task();
    }
    // Waits if a worker is in the middle of the task. An exception from decoding is thrown here,
    // on the caller's thread. The future gives its value once, so call this once.
    MipLevels Result() {
        Begin();
        return result.get();
    }

private:
    // Must be declared before `result`, which the constructor gets from it.
    std::packaged_task<MipLevels()> task;
    std::future<MipLevels> result;
    std::atomic_flag begun;
};

// Makes no OpenGL call, so a texture can exist before there is a display.
Texture::Texture(std::string name, int width, int height, Options options)
    : name(std::move(name)), width(width), height(height), options(options), id(NewId()) {
    TextureRegistry& registry = AllTextures();
    std::lock_guard lock(registry.mutex);
    registry.textures.insert(this);
}

Texture::~Texture() {
    Gpu::Free(Gpu::Kind::Texture, gpu, generation);
    TextureRegistry& registry = AllTextures();
    std::lock_guard lock(registry.mutex);
    registry.textures.erase(this);
}

// Copies the pixels, so the caller may change or drop `image` afterwards.
std::shared_ptr<Texture> Texture::FromImage(std::string name, const Image32& image, Options options) {
    std::shared_ptr<Texture> texture(new Texture(std::move(name), image.width, image.height, options));
    texture->toUpload.assign(1, image.pixels);
    return texture;
}

// Reads only the header, so that the size is known at once while the pixels wait. Damage that
// shows up only while decoding is dealt with in TakeDecoded().
std::shared_ptr<Texture> Texture::FromFile(std::string name, std::vector<uint8_t> file, Options options) {
    const auto header = PictureHeader::Read(file);
    if (!header) return nullptr;
    std::shared_ptr<Texture> texture(new Texture(std::move(name), header->width, header->height, options));
    texture->decode = [file = std::move(file)] { return DecodeImage(file); };
    return texture;
}

// `paint` usually runs on a worker, but on the thread that calls Gpu() if that comes first.
// Whatever it captures must be usable there and live until then.
std::shared_ptr<Texture> Texture::Painted(std::string name, int width, int height, Options options,
                                          std::function<void(Image32& picture)> paint) {
    std::shared_ptr<Texture> texture(new Texture(std::move(name), width, height, options));
    texture->decode = [width, height, paint = std::move(paint)] {
        auto picture = std::make_shared<Image32>(width, height);
        paint(*picture);
        return picture;
    };
    texture->Prepare();
    return texture;
}

// Moves `decode` into a Decoding, which empties it, so further calls do nothing.
void Texture::Prepare() const {
    if (!decode) return;
    // The task takes all it needs by value, the number of levels too, because the texture may be
    // destroyed while a worker is decoding.
    decoding = std::make_shared<Decoding>([decode = std::exchange(decode, {}), levels = Levels()]() -> MipLevels {
        const auto image = decode();
        // An empty list tells TakeDecoded() that decoding failed.
        if (!image) return {};
        MipLevels pictures;
        pictures.push_back(std::move(image->pixels));
        AddLevels(pictures, image->width, image->height, levels);
        return pictures;
    });
    // The worker's own reference keeps the Decoding alive if the texture drops it in the meantime.
    DecodingThreads().Add([decoding = decoding] { decoding->Begin(); });
}

// Counts the halvings of the longer side down to 1: 256x64 has bit_width(256) = 9 levels. The 1 in
// the list gives an empty texture one level as well.
int Texture::Levels() const {
    return options.mipmaps ? std::bit_width(unsigned(std::max({width, height, 1}))) : 1;
}

// Works with or without an earlier Prepare(): the result is computed here, waited for or ready.
void Texture::TakeDecoded() {
    if (!NeedsDecoding()) return;
    Prepare();
    toUpload = std::exchange(decoding, {})->Result();
    if (!toUpload.empty()) return;
    LogError("[Texture] Damaged picture, left empty: " + name);
    // Transparent pixels of the announced size let the upload go on as usual, and the damaged file
    // isn't decoded again.
    toUpload.emplace_back(size_t(width) * size_t(height), Color32{0, 0, 0, 0});
}

// Uploads for three reasons: the display is new, there are new pixels, or the picture was never
// decoded. Otherwise it just returns the name. Without a display nothing is decoded.
uint32_t Texture::Gpu() const {
    if (!Gpu::Ready()) return 0;
    if (generation != Gpu::Generation() || !toUpload.empty() || NeedsDecoding()) const_cast<Texture*>(this)->Upload();
    return gpu;
}

void Texture::Upload() {
    TakeDecoded();
    const int levels = Levels();
    // Storage from glTexStorage2D can't be changed, so it is reserved once per display. Later
    // uploads only replace the pixels.
    const bool made = generation == Gpu::Generation();
    if (!made) {
        generation = Gpu::Generation();
        glGenTextures(1, &gpu);
    }
    glActiveTexture(GL_TEXTURE0);  // callers have already bound textures to the other units
    glBindTexture(GL_TEXTURE_2D, gpu);
    if (!made) glTexStorage2D(GL_TEXTURE_2D, levels, GL_RGBA8, std::max(width, 1), std::max(height, 1));
    const GLint wrap = options.wrap == Wrap::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, options.mipmaps ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    // A render texture gets here without pixels: it needs only the storage.
    if (toUpload.empty()) return;
    // Pictures from FromImage(), Update() and ReadAllBack() have just their full size so far.
    AddLevels(toUpload, width, height, levels);
    UploadPictures(std::exchange(toUpload, {}), width, height);
    ++changes;
}

void Texture::Update(const Image32& image) {
    if (image.width != width || image.height != height) {
        LogError("[Texture] Another size, picture ignored: " + name);
        return;
    }
    // Otherwise the next Gpu() would replace the new pixels with the old picture. A worker that is
    // still decoding finishes, and its result is dropped.
    decode = {};
    decoding = {};
    // Drops older mipmaps too, so that Upload() computes them from the new pixels.
    toUpload.assign(1, image.pixels);
}

void Texture::ReadAllBack() {
    TextureRegistry& registry = AllTextures();
    std::lock_guard lock(registry.mutex);
    for (Texture* texture : registry.textures) {
        const bool uploaded = texture->gpu && texture->generation == Gpu::Generation();
        // Skips textures whose pixels, or the means to make them, are still in memory, and render
        // textures, which have to be painted again.
        if (!uploaded || !texture->toUpload.empty() || dynamic_cast<RenderTexture*>(texture)) continue;
        auto& pixels = texture->toUpload.emplace_back(size_t(texture->width) * size_t(texture->height));
        ReadPixels(texture->gpu, texture->width, texture->height, pixels.data());
    }
}

// --- render textures ---

RenderTexture::RenderTexture(std::string name, int width, int height)
    : Texture(std::move(name), width, height, {.mipmaps = true}) {}

// Runs before ~Texture(), so `generation` is still there and the framebuffer goes before its
// texture.
RenderTexture::~RenderTexture() {
    Gpu::Free(Gpu::Kind::Framebuffer, framebuffer, generation);
}

std::shared_ptr<RenderTexture> RenderTexture::Make(std::string name, int width, int height) {
    return std::shared_ptr<RenderTexture>(new RenderTexture(std::move(name), std::max(width, 1), std::max(height, 1)));
}

// `made` has to be read first, because Texture::Upload() sets `generation` to the current display.
void RenderTexture::Upload() {
    const bool made = generation == Gpu::Generation();
    Texture::Upload();
    if (made) return;
    GLint before = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, gpu, 0);
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(before));
}

// Gpu() comes first because it makes the framebuffer anew after a change of display.
uint32_t RenderTexture::Framebuffer() const {
    return Gpu() ? framebuffer : 0;
}

// False if it was never painted, as nothing was lost then.
bool RenderTexture::ContentsLost() const {
    return painted && paintedFor != Gpu::Generation();
}

Image32 RenderTexture::ReadBack() const {
    Image32 image(width, height);
    if (const GLuint texture = Gpu()) ReadPixels(texture, width, height, image.pixels.data());
    return image;
}

// --- sprites ---

std::shared_ptr<Sprite> Sprite::Make(std::string name, std::shared_ptr<Texture> texture, Vec4 border,
                                     float pixelsPerUnit) {
    // Must be computed before the next line moves `texture` away.
    const Area all = texture ? Area{0, 0, float(texture->Width()), float(texture->Height())} : Area{};
    return Make(std::move(name), std::move(texture), all, border, pixelsPerUnit);
}

std::shared_ptr<Sprite> Sprite::Make(std::string name, std::shared_ptr<Texture> texture, Area pixels, Vec4 border,
                                     float pixelsPerUnit) {
    auto sprite = std::make_shared<Sprite>();
    sprite->name = std::move(name);
    sprite->texture = std::move(texture);
    sprite->pixels = pixels;
    sprite->border = border;
    sprite->pixelsPerUnit = pixelsPerUnit;
    sprite->id = NewId();
    return sprite;
}

// The file is checked before it moves into the texture. `name` is copied for the texture because
// the sprite takes it afterwards.
std::shared_ptr<Sprite> Sprite::FromUntrustedFile(std::string name, std::vector<uint8_t> file,
                                                  Texture::Options options) {
    if (!DownloadedPicture::CanBeShown(file)) return nullptr;
    auto texture = Texture::FromFile(name, std::move(file), options);
    return texture ? Make(std::move(name), std::move(texture)) : nullptr;
}

// In a 256x128 texture, the pixels {64, 32, 64, 32} give {0.25, 0.25, 0.25, 0.25}. Without a
// texture, or with an empty one, the whole range is returned instead of dividing by zero.
Area Sprite::Uv() const {
    if (!texture || texture->Width() < 1 || texture->Height() < 1) return {0, 0, 1, 1};
    const float w = float(texture->Width()), h = float(texture->Height());
    return {pixels.x / w, pixels.y / h, pixels.width / w, pixels.height / h};
}

}  // namespace Vorlane
