#pragma once
#include <string>
#include <string_view>

namespace Vorlane {

/// Small settings kept on disk. Reads come from memory, so they are cheap enough for every frame. Flush writes the file
/// atomically; it also runs whenever the game loses focus or ends.
class Preferences {
public:
    static int Int(std::string_view key, int fallback = 0);
    static float Float(std::string_view key, float fallback = 0);
    static std::string Text(std::string_view key, std::string_view fallback = "");
    static void Set(std::string_view key, int value);
    static void Set(std::string_view key, float value);
    static void Set(std::string_view key, std::string_view value);
    static void Remove(std::string_view key);
    /// Removes everything that mentions an account's id, in its key or in its text.
    static void RemoveAccount(std::string_view userId);
    static bool Flush();

private:
    friend class Resources;
    static void Reopen();  // before the data folder changes
};

}  // namespace Vorlane
