// Textures, sprites and materials by path.
//
// A texture or sprite is PATH.png (or PATH.jpg) in the content folder. `sprites.txt` at the top of that folder holds
// the nine-slice borders, one line for each sprite that needs them:
//
//     # path = left bottom right top [pixels per unit]
//     UI/RubanTitre = 60 0 60 0
//     UI/Kit/kit_bouton_principal = 48 48 48 48 100
//
// The four borders, in pixels, keep their size when the picture is stretched. A sprite that isn't listed has no
// borders, and 100 pixels per unit. Paths may contain spaces; `#` begins a comment.

#include <map>
#include <sstream>

#include "base/Files.h"
#include "base/Log.h"
#include "base/Text.h"
#include "engine/Material.h"
#include "engine/ResourceCache.h"
#include "engine/Resources.h"
#include "engine/Texture.h"

namespace Vorlane {
namespace {

struct SpriteSettings {
    Vec4 border{0};
    float pixelsPerUnit = 100;
};
using SpriteSettingsTable = std::map<std::string, SpriteSettings, std::less<>>;

SpriteSettingsTable ReadSpriteSettings() {
    SpriteSettingsTable table;
    const auto text = Files::ReadText(Resources::Folder() / "sprites.txt");
    if (!text) return table;
    std::istringstream lines(*text);
    for (std::string line; std::getline(lines, line);) {
        line = Trim(line.substr(0, line.find('#')));
        if (line.empty()) continue;
        const size_t equals = line.rfind('=');
        SpriteSettings settings;
        std::istringstream numbers(equals == std::string::npos ? "" : line.substr(equals + 1));
        numbers >> settings.border.x >> settings.border.y >> settings.border.z >> settings.border.w;
        if (!numbers) {
            LogWarning("[Resources] sprites.txt, unreadable line: " + line);
            continue;
        }
        if (float perUnit; numbers >> perUnit && perUnit > 0) settings.pixelsPerUnit = perUnit;
        table[Trim(line.substr(0, equals))] = settings;
    }
    return table;
}

/// Reads sprites.txt again when the content folder changes.
const SpriteSettings& SettingsOf(const std::string& path) {
    static std::filesystem::path readFrom;
    static SpriteSettingsTable table;
    static const SpriteSettings none;
    if (readFrom != Resources::Folder()) {
        readFrom = Resources::Folder();
        table = ReadSpriteSettings();
    }
    const auto found = table.find(path);
    return found == table.end() ? none : found->second;
}

std::shared_ptr<Texture> ReadTexture(const std::string& path) {
    // No mipmaps for these two: they take much memory, and the pictures are never shown much smaller than they are.
    const bool fillsScreen = path == "UI/home_stadium" || path == "UI/Adventure/world";
    for (const char* extension : {".png", ".jpg"}) {
        auto file = Files::ReadBytes(Resources::Folder() / (path + extension));
        if (!file) continue;
        auto texture = Texture::FromFile(std::filesystem::path(path).filename().string(), std::move(*file),
                                         {.mipmaps = !fillsScreen});
        if (!texture)
            ResourceCacheBase::ReportBroken(path, "a picture that is broken or larger than " +
                                                      std::to_string(PictureHeader::LongestSide) + " pixels");
        return texture;
    }
    return nullptr;
}

/// Starts decoding at once: textures of surfaces are needed as soon as their scene is shown.
std::shared_ptr<Texture> Prepared(std::shared_ptr<Texture> texture) {
    if (texture) texture->Prepare();
    return texture;
}

std::shared_ptr<Sprite> ReadSprite(const std::string& path) {
    auto texture = ReadTexture(path);
    if (!texture) return nullptr;
    const SpriteSettings& settings = SettingsOf(path);
    std::string name = texture->Name();
    return Sprite::Make(std::move(name), std::move(texture), settings.border, settings.pixelsPerUnit);
}

/// The materials that have a path. Renderers may override their values.
std::shared_ptr<Material> MakeMaterial(const std::string& path) {
    static const std::map<std::string, const char*, std::less<>> shaders{
        {"Effects/modern_goal_net", "Net"},
        {"Effects/power_energy", "Sprites/Default"},
        {"Effects/cartoon_volume", "Volume"},
        {"Effects/remote_stadium_pitch", "Lit"},
        {"Effects/cartoon_stone_pitch", "Filter/Stone"},
        {"Effects/forest_pitch_transform", "Filter/Forest"},
        {"Effects/power_pitch_blend", "Filter/Blend"},
    };
    const auto found = shaders.find(path);
    if (found == shaders.end()) return nullptr;
    return Material::Make(path.substr(path.rfind('/') + 1), found->second);
}

}  // namespace

template <>
std::shared_ptr<Texture> Resources::Load<Texture>(std::string_view path) {
    static ResourceCache<Texture> cache("texture");
    return cache.Get(path, [](const std::string& path) { return Prepared(ReadTexture(path)); });
}

template <>
std::shared_ptr<Sprite> Resources::Load<Sprite>(std::string_view path) {
    static ResourceCache<Sprite> cache("sprite");
    return cache.Get(path, ReadSprite);
}

std::shared_ptr<Sprite> Resources::Borrow(std::string_view path) {
    static std::map<std::string, std::weak_ptr<Sprite>, std::less<>> shown;
    const auto known = shown.find(path);
    if (known != shown.end())
        if (auto sprite = known->second.lock()) return sprite;
    std::string key(path);
    auto sprite = ReadSprite(key);
    if (sprite)
        shown[std::move(key)] = sprite;
    else
        ResourceCacheBase::ReportMissing("sprite", key);
    return sprite;
}

std::shared_ptr<Texture> Resources::Tile(const std::string& name) {
    auto file = Files::ReadBytes(Folder() / "Tiles" / (name + ".png"));
    if (!file) {
        ResourceCacheBase::ReportMissing("tile", "Tiles/" + name);
        return nullptr;
    }
    return Prepared(Texture::FromFile(name, std::move(*file), {.wrap = Texture::Wrap::Repeat}));
}

template <>
std::shared_ptr<Material> Resources::Load<Material>(std::string_view path) {
    static ResourceCache<Material> cache("material");
    return cache.Get(path, MakeMaterial);
}

}  // namespace Vorlane
