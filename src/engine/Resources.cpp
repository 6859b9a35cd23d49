/*
 * Keeps the two base folders and the list of living resource caches, and reads text files from the
 * content folder. The folders come from SDL at first use and hold until UseFolders replaces them.
 * A ResourceCacheBase enters itself in the list when built and leaves it when destroyed, so
 * ClearAll reaches caches of every resource type.
 */
#include "engine/Resources.h"

#include <SDL.h>

#include <algorithm>
#include <set>

#include "base/Files.h"
#include "base/Log.h"
#include "engine/Preferences.h"
#include "engine/ResourceCache.h"

namespace Vorlane {

namespace {

struct Folders {
    std::filesystem::path content, data;
};

// Takes over the string that SDL allocated. Null gives an empty path, which makes the content
// folder the relative path "resources".
std::filesystem::path PathFromSdl(char* path) {
    std::unique_ptr<char, void (*)(void*)> owned(path, SDL_free);
    return path ? std::filesystem::path(path) : std::filesystem::path();
}

Folders& Current() {
    static Folders folders{PathFromSdl(SDL_GetBasePath()) / "resources",
                           PathFromSdl(SDL_GetPrefPath("Vorlane", "Football"))};
    return folders;
}

std::vector<ResourceCacheBase*>& Caches() {
    static auto* caches = new std::vector<ResourceCacheBase*>;  // never freed: statics end in any order
    return *caches;
}

// True only the first time a path comes in, whatever the kind. Missing and broken resources share
// the set, so a picture reported as broken isn't logged again as missing when its cache gets null
// for it.
bool FirstReport(std::string_view path) {
    static std::set<std::string, std::less<>> reported;
    return reported.emplace(path).second;
}

}  // namespace

std::filesystem::path Resources::Folder() {
    return Current().content;
}
std::filesystem::path Resources::DataFolder() {
    return Current().data;
}
std::filesystem::path Resources::CacheFolder() {
    return Current().data / "cache";
}

void Resources::UseFolders(std::filesystem::path content, std::filesystem::path data) {
    Preferences::Reopen();
    ResourceCacheBase::ClearAll();
    Current() = {std::move(content), std::move(data)};
}

std::optional<std::string> Resources::Text(std::string_view path) {
    auto text = Files::ReadText(Folder() / path);
    if (!text) ResourceCacheBase::ReportMissing("text", path);
    return text;
}

ResourceCacheBase::ResourceCacheBase(const char* kind) : kind(kind) {
    Caches().push_back(this);
}
ResourceCacheBase::~ResourceCacheBase() {
    std::erase(Caches(), this);
}
void ResourceCacheBase::ReportMissing(std::string_view kind, std::string_view path) {
    if (FirstReport(path)) LogError("[Resources] No " + std::string(kind) + " at " + std::string(path));
}
void ResourceCacheBase::ReportBroken(const std::string& path, std::string_view why) {
    if (FirstReport(path)) LogWarning("[Resources] " + path + ": " + std::string(why));
}

void ResourceCacheBase::ClearAll() {
    for (ResourceCacheBase* cache : Caches()) cache->Forget();
}

}  // namespace Vorlane
