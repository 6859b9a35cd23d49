#pragma once
// Art that doesn't ship with the game. Addresses are https, or "/media/…" on the server itself; checksums go over the
// file's bytes.

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "base/Json.h"

namespace Vorlane {

struct PackFile {
    std::string url;
    std::string sha256;
    std::string mediaId;
    int64_t bytes = 0;
    bool cardMedia = false;

    VORLANE_RECORD(url, sha256, mediaId, bytes, cardMedia)
};

struct ResourcePack {
    std::string id;
    std::string title;
    std::vector<std::string> itemIds;
    std::vector<PackFile> files;

    VORLANE_RECORD(id, title, itemIds, files)
};

/// "resource_catalogue".
struct PacksCall {
    std::vector<std::string> ids;

    VORLANE_RECORD(ids)
};

struct PacksReply {
    bool ok = false;
    std::string error;
    std::vector<ResourcePack> packs;

    VORLANE_RECORD(ok, error, packs)
};

/// "card_media".
struct CardMediaCall {
    std::string id;

    VORLANE_RECORD(id)
};

struct CardArt {
    std::string url;
    std::string sha256;
    int64_t bytes = 0;

    VORLANE_RECORD(url, sha256, bytes)
};

struct CardMediaReply {
    bool ok = false;
    std::string error;
    std::string id;
    std::string version;
    std::optional<CardArt> art;

    VORLANE_RECORD(ok, error, id, version, art)
};

}  // namespace Vorlane
