#pragma once
#include <functional>
#include <memory>
#include <string>

#include "base/Event.h"
#include "match/EmoteCatalog.h"

namespace Vorlane::Emotes {

class IEmoteOwnership {
public:
    virtual ~IEmoteOwnership() = default;
    virtual bool Owns(const EmotePack& pack) const = 0;

    Event<> Changed;
};

/// Which packs the player may use. The player's services set the functions from the collection and the downloads;
/// without them, only free packs are owned and every owned pack is ready.
class EmoteOwnership {
public:
    /// Ownership, the selected pack or downloaded pictures may have changed.
    static inline Event<> Changed;
    static inline std::function<bool(const EmotePack&)> ResourcesReady;
    static inline std::function<std::string()> SelectedPackId;  // empty: the free pack

    static const std::shared_ptr<IEmoteOwnership>& Source() { return source; }
    static void SetSource(std::shared_ptr<IEmoteOwnership> newSource);

    // All false for a null pack.
    static bool Owns(const EmotePack* pack);
    static bool CanUse(const EmotePack* pack);  // owned, and its pictures are on the device
    static bool IsSelected(const EmotePack* pack);

    static void NotifyResourcesChanged() { Changed(); }

private:
    static inline EventOwner relay;
    static inline std::shared_ptr<IEmoteOwnership> source;
};

}  // namespace Vorlane::Emotes
