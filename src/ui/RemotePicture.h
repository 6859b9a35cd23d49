#pragma once
#include <string>

#include "engine/Task.h"
#include "engine/Texture.h"
#include "engine/ui/Graphic.h"

namespace Vorlane {

/// The game's pictures from the web: each is fetched once, three at a time, kept on the device, and shared for as long
/// as somebody shows it.
class RemotePictures {
public:
    /// Null when it can't be had now: no network, no picture, too large, or no secure address. `sha256`, when known,
    /// must be the file's.
    static Task<std::shared_ptr<Sprite>> Get(std::string url, std::string sha256 = "");
    /// Takes it off the device; who shows it goes on.
    static void Forget(const std::string& url);

private:
    struct Store;
    static Task<std::shared_ptr<Sprite>> Fetch(std::string url, std::string sha256);
};

/// Shows a picture from the web on the image beside it. Until it is there, and when it never comes, the image keeps
/// what it shows.
class RemotePicture : public Component {
public:
    void Show(std::string url, std::string sha256 = "");

private:
    Task<> Load(std::string url, std::string sha256);
    std::string wanted;
};

}  // namespace Vorlane
