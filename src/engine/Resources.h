#pragma once
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Vorlane {

class SceneObject;
class Sprite;
class Texture;

/// Loads content by type and path, without an extension: Resources::Load<Sprite>("UI/RubanTitre"). Missing resources
/// give null and are logged once per path; nothing throws.
class Resources {
public:
    /// Sprite, Texture, Material, Font, AudioClip. Loaded once, then shared.
    template <class T>
    static std::shared_ptr<T> Load(std::string_view path);
    /// Like Load<Sprite>, but freed when nobody uses it any more: for the pictures of long lists.
    static std::shared_ptr<Sprite> Borrow(std::string_view path);
    /// A repeating texture from the folder "Tiles", without mipmaps. Not cached: read from disk at each call.
    static std::shared_ptr<Texture> Tile(const std::string& name);
    static std::optional<std::string> Text(std::string_view path);  // any file, extension included

    static std::filesystem::path Folder();       // the game's own content, read only
    static std::filesystem::path DataFolder();   // the player's own data
    static std::filesystem::path CacheFolder();  // may be deleted at any time
    static void UseFolders(std::filesystem::path content, std::filesystem::path data);
};

}  // namespace Vorlane
