#include <deque>
#include <filesystem>
#include <map>
#include <vector>

#include "base/Log.h"
#include "engine/ResourceCache.h"
#include "engine/Resources.h"
#include "engine/ui/FontFace.h"
#include "engine/ui/Label.h"

namespace Vorlane {

template <>
std::shared_ptr<Font> Resources::Load<Font>(std::string_view path);

namespace {

namespace fs = std::filesystem;

/// The system's font files by name. All folders are searched, once, because devices keep their fonts in different
/// places.
const std::map<std::string, std::string>& SystemFonts() {
    static const auto fonts = [] {
        std::map<std::string, std::string> found;
        for (const char* folder : {"/usr/share/fonts", "/usr/local/share/fonts", "/system/fonts",
                                   "/System/Library/Fonts", "/Library/Fonts", "C:/Windows/Fonts"}) {
            std::error_code error;
            fs::recursive_directory_iterator file(folder, fs::directory_options::skip_permission_denied, error), end;
            for (; !error && file != end; file.increment(error)) {
                std::error_code unreadable;
                if (file->is_regular_file(unreadable))
                    found.emplace(file->path().filename().string(), file->path().string());
            }
        }
        return found;
    }();
    return fonts;
}

/// In the game's own fonts first, then in the system's; empty when in neither.
std::string FindFile(const std::string& name) {
    std::error_code error;
    const fs::path own = Resources::Folder() / "fonts" / name;
    if (fs::exists(own, error)) return own.string();
    const auto system = SystemFonts().find(name);
    return system == SystemFonts().end() ? "" : system->second;
}

std::shared_ptr<FontFace> OpenByName(const std::string& name) {
    const std::string file = FindFile(name);
    return file.empty() ? nullptr : FontFace::Open(file);
}

/// Files of the system's fonts, the most likely first. The Noto fonts together contain every script, one each.
std::vector<std::string> FallbackFiles() {
    std::vector<std::string> files;
    for (const char* name : {"NotoSans-Regular.ttf", "Roboto-Regular.ttf", "DejaVuSans.ttf", "NotoSansCJK-Regular.ttc",
                             "DroidSansFallback.ttf", "PingFang.ttc", "Arial Unicode.ttf", "arial.ttf"})
        if (std::string file = FindFile(name); !file.empty()) files.push_back(std::move(file));
    for (const auto& [name, file] : SystemFonts()) {
        const bool plain = name.find("-Regular.") != name.npos || name.find("-VF.") != name.npos;
        if (plain && name.starts_with("Noto")) files.push_back(file);
    }
    return files;
}

/// A system font for a letter that the game's own fonts lack: players write their names in any script. Null when there
/// is none. Fonts are opened only until one has the letter.
const std::shared_ptr<FontFace>* FindFallback(char32_t code) {
    static const std::vector<std::string> files = FallbackFiles();
    static std::deque<std::shared_ptr<FontFace>> open;  // its elements never move
    static size_t next = 0;
    for (const auto& face : open)
        if (face->Has(code)) return &face;
    while (next < files.size())
        if (auto face = FontFace::Open(files[next++])) {
            open.push_back(std::move(face));
            if (open.back()->Has(code)) return &open.back();
        }
    return nullptr;
}

std::shared_ptr<Font> LoadDefault() {
    auto regular = OpenByName("Inter-Regular.otf"), bold = OpenByName("Inter-Bold.otf");
    if (!regular) regular = bold;
    if (const auto* usual = regular ? nullptr : FindFallback(U'A')) regular = *usual;
    if (!regular) {
        LogWarning("[Font] No font on this device: boxes replace the letters");
        regular = FontFace::Boxes();
    }
    return std::make_shared<Font>(std::move(regular), std::move(bold));
}

std::shared_ptr<Font> LoadBodyFont() {
    auto bold = OpenByName("Inter-Bold.otf");
    return bold ? std::make_shared<Font>(std::move(bold)) : nullptr;
}

/// For fonts that have only capitals: changes the metrics so that centred text is centred by its capitals.
void CentreOnCapitals(FontFace& face) {
    const float height = face.metrics.ascent + face.metrics.descent;
    const float capitals = face.GlyphArea(face.GlyphOf(U'H')).YMax();
    face.metrics.ascent = (height + capitals) / 2;
    face.metrics.descent = (height - capitals) / 2;
}

/// The display font comes in two files. Its only weight is already heavy, so it is never emboldened.
std::shared_ptr<Font> LoadDisplayFont() {
    auto latin = OpenByName("luckiest-guy-latin-400-normal.woff");
    if (!latin) return nullptr;
    latin->heavy = true;
    CentreOnCapitals(*latin);
    auto fallback = Resources::Load<Font>("Fonts/Inter Bold Dynamique SDF");
    if (auto more = OpenByName("luckiest-guy-latin-ext-400-normal.woff")) {
        more->heavy = true;
        fallback = std::make_shared<Font>(std::move(more), nullptr, std::move(fallback));
    }
    return std::make_shared<Font>(std::move(latin), nullptr, std::move(fallback));
}

}  // namespace

std::shared_ptr<Font> Font::Default() {
    static const std::shared_ptr<Font> font = LoadDefault();
    return font;
}

const std::shared_ptr<FontFace>& Font::FaceFor(char32_t code, bool bold) const {
    for (const Font* font = this; font; font = font->fallback.get()) {
        const auto& written = bold && font->boldFace ? font->boldFace : font->face;
        if (written->Has(code)) return written;
    }
    if (const auto& usual = Default()->face; usual->Has(code)) return usual;
    const auto* other = FindFallback(code);
    return other ? *other : FontFace::Boxes();
}

template <>
std::shared_ptr<Font> Resources::Load<Font>(std::string_view path) {
    static ResourceCache<Font> cache("font");
    return cache.Get(path, [](const std::string& wanted) -> std::shared_ptr<Font> {
        if (wanted == "Fonts/LuckiestGuy Dynamique SDF") return LoadDisplayFont();
        if (wanted == "Fonts/Inter Bold Dynamique SDF") return LoadBodyFont();
        return nullptr;
    });
}

}  // namespace Vorlane
