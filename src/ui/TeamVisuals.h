#pragma once
// How the two sides look. A match knows teams only by id; names and crests come from the sources below. The kit's
// colour depends on the side, never on the team, so that the sides can't be mixed up.

#include <memory>
#include <optional>
#include <string>

#include "base/Color.h"
#include "engine/Texture.h"
#include "match/MatchContext.h"

namespace Vorlane {

struct TeamVisual {
    std::string displayName;
    Color color = Color::Clear;
    std::shared_ptr<Sprite> crest;
};

class ITeamVisualSource {
public:
    virtual ~ITeamVisualSource() = default;
    /// Empty for an unknown team. The colour is ignored: Resolve() sets the kit's.
    virtual std::optional<TeamVisual> TryGetTeamVisual(int teamId) = 0;
};

struct TeamVisuals {
    static constexpr Color HomeKit{0.13f, 0.35f, 0.8f}, AwayKit{0.8f, 0.16f, 0.18f};

    static std::shared_ptr<ITeamVisualSource> Source;
    static std::shared_ptr<ITeamVisualSource> Fallback;  // asked when the source has no answer

    static constexpr Color KitForSlot(int slot) { return slot == 0 ? HomeKit : AwayKit; }
    /// A non-empty `name` replaces the source's.
    static TeamVisual Resolve(int slot, int teamId, const std::string& name);
};

}  // namespace Vorlane
