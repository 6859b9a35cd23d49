#pragma once
// The saved profile on the server: the one object that a player may write is "save_data" / "SaveData".

#include <string>
#include <vector>

#include "base/Json.h"

namespace Vorlane {

struct ObjectKey {
    std::string collection;
    std::string key;

    VORLANE_RECORD(collection, key)
};

/// `version` is opaque and changes at every write. A write replaces just the version that it names; "*" writes only
/// when there is no object yet. Anything else is refused with 409 "version".
struct StoredObject {
    std::string collection;
    std::string key;
    std::string value;
    std::string version;

    VORLANE_RECORD(collection, key, value, version)
};

/// "storage_read": answers ObjectList with those that exist.
struct ObjectKeys {
    std::vector<ObjectKey> objects;

    VORLANE_RECORD(objects)
};

/// "storage_write", and the answer of "storage_read".
struct ObjectList {
    std::vector<StoredObject> objects;

    VORLANE_RECORD(objects)
};

struct WrittenObject {
    std::string collection;
    std::string key;
    std::string version;

    VORLANE_RECORD(collection, key, version)
};

/// The answer of "storage_write".
struct WrittenObjects {
    std::vector<WrittenObject> objects;

    VORLANE_RECORD(objects)
};

}  // namespace Vorlane
