#pragma once
#include <string>

#include "engine/Task.h"
#include "engine/Texture.h"
#include "engine/ui/Graphic.h"

namespace Vorlane {

/// Downloads pictures: at most three at a time, each once. Files are cached on the device; the loaded picture is shared
/// while it is in use.
class RemotePictures {
public:
    /// Null on failure: no network, not a picture, too large, or not https. `sha256`, if given, must match the file.
    static Task<std::shared_ptr<Sprite>> Get(std::string url, std::string sha256 = "");
    /// Deletes the cached file; images that show the picture keep it.
    static void Forget(const std::string& url);

private:
    struct Store;
    static Task<std::shared_ptr<Sprite>> Fetch(std::string url, std::string sha256);
};

/// Shows a downloaded picture on the image of the same object. Until it has loaded, or if that fails, the image stays
/// as it is.
class RemotePicture : public Component {
public:
    void Show(std::string url, std::string sha256 = "");

private:
    Task<> Load(std::string url, std::string sha256);
    std::string wanted;
};

}  // namespace Vorlane
