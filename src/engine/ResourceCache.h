#pragma once
// For the loaders of Resources::Load only: keeps what was loaded, and says once what is missing.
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
    /// Lets go of everything loaded, while the devices that it lives on are still open.
    static void ForgetAll();
    /// What is there but can't be used: one log line, in place of the one for missing things.
    static void ReportBroken(const std::string& path, std::string_view why);

protected:
    explicit ResourceCacheBase(const char* kind);
    ~ResourceCacheBase();
    ResourceCacheBase(const ResourceCacheBase&) = delete;
    void ReportMissing(const std::string& path);
    virtual void Forget() = 0;

private:
    const char* kind;
};

template <class T>
class ResourceCache : public ResourceCacheBase {
public:
    explicit ResourceCache(const char* kind) : ResourceCacheBase(kind) {}

    /// A missing one is looked for again at the next call: downloads may bring it.
    template <class Load>
    std::shared_ptr<T> Get(std::string_view path, Load&& load) {
        if (auto found = loaded.find(path); found != loaded.end()) return found->second;
        std::string key(path);
        std::shared_ptr<T> made = load(key);
        if (made)
            loaded.emplace(std::move(key), made);
        else
            ReportMissing(key);
        return made;
    }

private:
    void Forget() override { loaded.clear(); }
    std::map<std::string, std::shared_ptr<T>, std::less<>> loaded;
};

}  // namespace Vorlane
