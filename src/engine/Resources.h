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

/// Authored things by path and type, without an extension: Resources::Load<Sprite>("UI/RubanTitre").
/// What isn't there is null, with one log line a path for all the game's life; nothing throws.
class Resources {
public:
    /// Sprite, Texture, Material, Font, AudioClip. Loaded once, then shared.
    template <class T> static std::shared_ptr<T> Load(std::string_view path);
    /// A sprite that goes again with the last who shows it: for the pictures of long lists.
    static std::shared_ptr<Sprite> Borrow(std::string_view path);
    /// A picture from "Tiles" that repeats over a surface, never shown much smaller than it is; read anew at each call.
    static std::shared_ptr<Texture> Tile(const std::string& name);
    static std::optional<std::string> Text(std::string_view path);               // any file, extension included

    static std::filesystem::path Folder();          // the game's own content, read only
    static std::filesystem::path DataFolder();      // what the player must not lose
    static std::filesystem::path CacheFolder();     // what may vanish
    static void UseFolders(std::filesystem::path content, std::filesystem::path data);
};

}  // namespace Vorlane
