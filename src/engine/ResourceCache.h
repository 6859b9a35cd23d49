#pragma once
// For the loaders of Resources::Load only: keeps loaded resources, and logs each missing one once.
//
//     template <> std::shared_ptr<Sprite> Resources::Load<Sprite>(std::string_view path) {
//         static ResourceCache<Sprite> cache("sprite");
//         return cache.Get(path, [](const std::string& path) { return ReadSprite(path); });     // null when not there
//     }

#include <map>
#include <memory>
#include <string>
#include <string_view>

namespace Vorlane {

class ResourceCacheBase {
public:
    /// Empties all caches. At exit, call it before the display and the sound device close.
    static void ClearAll();
    /// Logs that there is no resource of this kind at the path.
    static void ReportMissing(std::string_view kind, std::string_view path);
    /// Logs that a resource exists but can't be used, instead of reporting it as missing.
    static void ReportBroken(const std::string& path, std::string_view why);

protected:
    explicit ResourceCacheBase(const char* kind);
    ~ResourceCacheBase();
    ResourceCacheBase(const ResourceCacheBase&) = delete;
    virtual void Forget() = 0;

    const char* kind;
};

template <class T>
class ResourceCache : public ResourceCacheBase {
public:
    explicit ResourceCache(const char* kind) : ResourceCacheBase(kind) {}

    /// Missing resources are searched for again at every call: a download may have brought them.
    template <class Load>
    std::shared_ptr<T> Get(std::string_view path, Load&& load) {
        if (auto found = loaded.find(path); found != loaded.end()) return found->second;
        std::string key(path);
        std::shared_ptr<T> made = load(key);
        if (made)
            loaded.emplace(std::move(key), made);
        else
            ReportMissing(kind, key);
        return made;
    }

private:
    void Forget() override { loaded.clear(); }
    std::map<std::string, std::shared_ptr<T>, std::less<>> loaded;
};

}  // namespace Vorlane
