#pragma once
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/Image32.h"

namespace Vorlane {

class Texture {
public:
    enum class Wrap { Clamp, Repeat };
    struct Options {
        bool mipmaps = false;
        Wrap wrap = Wrap::Clamp;
    };
    static std::shared_ptr<Texture> FromImage(std::string name, const Image32& image, Options options);
    static std::shared_ptr<Texture> FromImage(std::string name, const Image32& image) {
        return FromImage(std::move(name), image, {});
    }
    /// Decoded when it is needed. Null if the file isn't a picture, is cut off or too large.
    static std::shared_ptr<Texture> FromFile(std::string name, std::vector<uint8_t> file, Options options);
    /// Calls `paint` on another thread, starting now.
    static std::shared_ptr<Texture> Painted(std::string name, int width, int height, Options options,
                                            std::function<void(Image32& picture)> paint);
    virtual ~Texture();
    Texture(const Texture&) = delete;

    const std::string& Name() const { return name; }
    int Width() const { return width; }
    int Height() const { return height; }
    uint64_t Id() const { return id; }  // unique within one run of the game
    /// Starts decoding on another thread. Call it when the texture will be shown soon.
    void Prepare() const;
    /// Its OpenGL name, uploaded at the first call; 0 without a display. Main thread only.
    uint32_t Gpu() const;
    /// Changes with the pixels; unique per texture.
    uint64_t Version() const { return id << 32 | changes; }
    /// Replaces all pixels; the size must be the same.
    void Update(const Image32& image);
    /// Call before the display closes: reads all textures back into memory, for upload to the next display.
    static void ReadAllBack();

protected:
    Texture(std::string name, int width, int height, Options options);
    virtual void Upload();
    void TakeDecoded();
    bool NeedsDecoding() const { return decode || decoding; }

    std::string name;
    int width, height;
    Options options;
    uint64_t id;
    uint32_t gpu = 0, generation = 0;                     // of the display that `gpu` belongs to
    uint32_t changes = 0;                                 // number of uploads
    using MipLevels = std::vector<std::vector<Color32>>;  // full size, then the mipmaps
    int Levels() const;
    MipLevels toUpload;                                        // not uploaded yet; mipmaps may still be missing
    mutable std::function<std::shared_ptr<Image32>()> decode;  // decodes or paints the pixels; empty after Prepare()
    struct Decoding;
    mutable std::shared_ptr<Decoding> decoding;  // becomes `toUpload` when the picture is needed
};

/// A texture that the game draws into. Its mipmaps are updated when the Painter is destroyed.
class RenderTexture : public Texture {
public:
    static std::shared_ptr<RenderTexture> Make(std::string name, int width, int height);
    ~RenderTexture() override;
    /// True if the picture was lost with an earlier display and must be painted again.
    bool ContentsLost() const;
    Image32 ReadBack() const;  // for tests
    uint32_t Framebuffer() const;

private:
    friend class Painter;
    RenderTexture(std::string name, int width, int height);
    void Upload() override;

    bool painted = false;
    uint32_t paintedFor = 0;  // the display (Gpu::Generation) in which it was painted
    uint32_t framebuffer = 0;
};

class Material;

/// Draws into a render texture, with coordinates from (0,0) lower left to (1,1). The destructor restores the previous
/// framebuffer.
class Painter {
public:
    explicit Painter(RenderTexture& target);
    ~Painter();
    void Clear(Color color);
    void Quad(Area where, const Texture* texture, Color tint = Color::White, Area uv = {0, 0, 1, 1});
    /// Covers the target with `source`, changed by a picture filter such as "Effects/forest_pitch_transform".
    void Filter(const Texture& source, const Material& filter);

private:
    struct Corner;
    void Draw(std::span<const Corner> corners, const Texture* texture);
    void FillTarget(const Texture& source);
    void PaintMipmaps();

    RenderTexture& target;
    int previousFramebuffer = 0;
    int previousViewport[4] = {};
};

/// A part of a texture, shown by interface images and sprite renderers.
class Sprite {
public:
    /// `border`: left, bottom, right, top, in pixels, for the nine-slice.
    static std::shared_ptr<Sprite> Make(std::string name, std::shared_ptr<Texture> texture, Vec4 border = Vec4(0),
                                        float pixelsPerUnit = 100);
    static std::shared_ptr<Sprite> Make(std::string name, std::shared_ptr<Texture> texture, Area pixels, Vec4 border,
                                        float pixelsPerUnit = 100);

    /// From a file that didn't ship with the game: a player's own picture, or a download. Null if it isn't a picture or
    /// is too large for a small phone.
    static std::shared_ptr<Sprite> FromUntrustedFile(std::string name, std::vector<uint8_t> file,
                                                     Texture::Options options);

    std::string name;
    std::shared_ptr<Texture> texture;
    Area pixels;  // in the texture
    Vec4 border{0};
    Vec2 pivot{0.5f, 0.5f};
    float pixelsPerUnit = 100;
    uint64_t id = 0;     // unique within one run of the game
    bool solid = false;  // white and opaque inside of its border

    Area Uv() const;
    Vec2 Size() const { return pixels.Size(); }
};

}  // namespace Vorlane
