/*
 * Collects the small pictures that stand within texts on one texture, a sheet of equal cells. Find
 * looks a name up and, the first time, loads its file and passes it to Add, which scales the
 * picture into the next free cell, updates the texture and stores where it is. Cells are never
 * given back, so the sheet has room for 16 pictures.
 */
#include "engine/ui/InlineSprites.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "base/Files.h"
#include "base/Log.h"
#include "engine/Resources.h"

namespace Vorlane {
namespace {

// The gutter on each side leaves 120 texels for the picture and keeps neighbours from mixing when
// the texture is filtered.
constexpr int SheetSize = 512, CellSize = 128, Gutter = 4, InARow = SheetSize / CellSize;

struct Sprites {
    Image32 pixels{SheetSize, SheetSize};
    // Made from `pixels`, which must therefore be declared before it.
    std::shared_ptr<Texture> texture = Texture::FromImage("InlineSprites", pixels, {.mipmaps = true});
    std::map<std::string, InlineSprites::Sprite, std::less<>> named;
    int cells = 0;  // in use
    // Names that failed once, so that a text doesn't make Find read the disk again and again.
    std::set<std::string, std::less<>> missing;
};
Sprites& All() {
    static auto* sprites = new Sprites;
    return *sprites;
}

/// The mean of the pixels in a part of a picture, weighted by their alpha.
Color32 Mean(const Image32& image, float x0, float y0, float x1, float y1) {
    // The range holds at least one pixel, also when a picture is enlarged and a step is shorter
    // than a pixel.
    const int left = std::clamp(int(x0), 0, image.width - 1),
              right = std::clamp(int(std::ceil(x1)), left + 1, image.width);
    const int low = std::clamp(int(y0), 0, image.height - 1),
              high = std::clamp(int(std::ceil(y1)), low + 1, image.height);
    unsigned r = 0, g = 0, b = 0, a = 0;
    for (int y = low; y < high; ++y)
        for (int x = left; x < right; ++x) {
            const Color32 c = image.At(x, y);
            // The weights keep the colour of transparent pixels out: opaque red beside clear green
            // gives pure red with alpha 127.
            r += unsigned(c.r) * c.a, g += unsigned(c.g) * c.a, b += unsigned(c.b) * c.a, a += c.a;
        }
    if (!a) return {0, 0, 0, 0};
    const unsigned count = unsigned((right - left) * (high - low));
    return {uint8_t(r / a), uint8_t(g / a), uint8_t(b / a), uint8_t(a / count)};
}

/// Names come from texts and become file names, so they must not contain any path.
bool IsPlainName(std::string_view name) {
    return !name.empty() && name.size() <= 40 && std::all_of(name.begin(), name.end(), [](char c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' || c == '-';
    });
}

}  // namespace

bool InlineSprites::Add(std::string name, const Image32& picture) {
    Sprites& all = All();
    if (all.cells == InARow * InARow) {
        LogError("[InlineSprites] No room for " + name);
        return false;
    }
    const int cell = all.cells++;
    // Cell 5 is in column 1 of row 1, at (128, 128).
    const int cellX = cell % InARow * CellSize, cellY = cell / InARow * CellSize;
    // The longer side fills the 120 texels: 240 × 60 becomes 120 × 30. Smaller pictures are
    // enlarged.
    const float scale = float(CellSize - 2 * Gutter) / float(std::max(picture.width, picture.height));
    const int width = std::max(1, int(float(picture.width) * scale)),
              height = std::max(1, int(float(picture.height) * scale));

    const float stepX = float(picture.width) / float(width), stepY = float(picture.height) / float(height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            all.pixels.At(cellX + Gutter + x, cellY + Gutter + y) =
                Mean(picture, float(x) * stepX, float(y) * stepY, float(x + 1) * stepX, float(y + 1) * stepY);
    all.texture->Update(all.pixels);

    constexpr float share = 1.0f / SheetSize;
    all.named[std::move(name)] = {
        {float(cellX + Gutter) * share, float(cellY + Gutter) * share, float(width) * share, float(height) * share},
        float(picture.width) / float(picture.height)};
    return true;
}

const InlineSprites::Sprite* InlineSprites::Find(std::string_view name) {
    Sprites& all = All();
    // Comes before the check of `missing`, so a name that failed earlier is found once Add has
    // stored it. The pointer stays valid as the map grows.
    if (auto known = all.named.find(name); known != all.named.end()) return &known->second;
    if (!IsPlainName(name) || all.missing.contains(name)) return nullptr;
    const auto file = Files::ReadBytes(Resources::Folder() / "TextSprites" / (std::string(name) + ".png"));
    const auto picture = file ? DecodeImage(*file) : nullptr;
    if (picture && Add(std::string(name), *picture)) return &all.named.find(name)->second;
    // Also reached when the sheet is full, so Find logs that error once per name.
    all.missing.emplace(name);
    return nullptr;
}

const Texture* InlineSprites::Sheet() {
    return All().texture.get();
}

}  // namespace Vorlane
