/*
 * Works out which opponents a burst around the caster throws back and where each one lands, and
 * packs both into a PowerCommand. Targets picks the pieces within reach in order of their ids;
 * Command then hands them one by one to BambooLandings, which remembers every spot it has given
 * away. That order matters, since an earlier target can take the spot a later one would have had.
 * Nothing is moved here: the result is only the command.
 */
#include "match_scene/BambooThrow.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

#include "match/PowerGeometry.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/PionView.h"
#include "match_scene/PitchQueries.h"
#include "match_scene/PowerTargets.h"

namespace Vorlane::Match::Runtime {

namespace {

float Reach(const PionView& caster) {
    return BambooBurstGeometry::Reach(FlatRadius(caster.Bounds()));
}

// A spot already given away, kept so that later targets stay clear of it.
struct Landing {
    const PionView* piece;
    Vec3 place;
};

/// Looks for a spot for one target after the other. The targets all leave the ground, so none blocks the next.
class BambooLandings {
public:
    // Keeps references only, so the arena, the caster and the list of targets must outlive this
    // object.
    BambooLandings(const ArenaSetup& arena, const PionView& caster, const std::vector<PionView*>& targets)
        : arena(arena), caster(caster), targets(targets) {}

    /// The target's spot; none if there is no room.
    std::optional<Vec3> Add(const PionView& target) {
        const std::optional<Vec3> place = Nearest(target);
        if (place) landings.push_back({&target, *place});
        return place;
    }

private:
    // Tries 96 directions, 3.75 degrees apart, on four rings and keeps the fitting spot with the
    // shortest way from the target. The rings lie at the reach plus 0, 0.5, 1 and 1.5 times the
    // target's visual radius, so the innermost one is already at the edge of the burst.
    std::optional<Vec3> Nearest(const PionView& target) const {
        constexpr int Rings = 4, Directions = 96;
        const Vec3 centre = caster.Object().Position(), from = target.Object().Position();
        const float firstAngle = FirstAngle(target, from - centre), reach = Reach(caster);
        std::optional<Vec3> nearest;
        float nearestWay = std::numeric_limits<float>::infinity();
        for (int ring = 0; ring < Rings; ++ring)
            for (int i = 0; i < Directions; ++i) {
                const float angle = firstAngle + 2 * Pi * float(i) / Directions;
                const float radius = reach + target.VisualRadius() * float(ring) * 0.5f;
                const Vec3 spot{centre.x + radius * std::cos(angle), from.y, centre.z + radius * std::sin(angle)};
                const float way = Distance(spot, from);
                // The cheap comparison comes first and spares the physics query in Fits for spots
                // that could not win. With equal ways the earlier spot stays.
                if (way >= nearestWay || !Fits(target, spot)) continue;
                nearest = spot;
                nearestWay = way;
            }
        return nearest;
    }

    /// Straight away from the caster. For a target exactly on the caster, the angle comes from its id.
    static float FirstAngle(const PionView& target, Vec3 away) {
        constexpr float GoldenAngle = 2.399963f;
        // Without a direction, atan2 would send every such target the same way. The id spreads
        // them: id 1 starts at about 137.5 degrees, id 2 at about 275.
        return Length(Flat(away)) <= 0.01f ? float(target.pionId) * GoldenAngle : std::atan2(away.z, away.x);
    }

    // The earlier landings need a check of their own, because those pieces have not moved yet and
    // physics still finds them at their old places.
    bool Fits(const PionView& target, Vec3 spot) const {
        const Vec3 extents = target.Bounds().extents;
        return arena.Inside(spot, extents.x, extents.z) &&
               std::ranges::none_of(landings,
                                    [&](const Landing& other) {
                                        const float apart = target.VisualRadius() + other.piece->VisualRadius() + 0.06f;
                                        return Length(Flat(spot - other.place)) < apart;
                                    }) &&
               !Occupied(target, spot);
    }

    bool Occupied(const PionView& target, Vec3 spot) const {
        const Bounds bounds = target.Bounds();
        // A thin slab, a little narrower than the piece, so that merely touching a neighbour does
        // not count as overlap.
        const Vec3 half{0.96f * bounds.extents.x, std::min(bounds.extents.y, 0.04f), 0.96f * bounds.extents.z};
        const Vec3 centre = spot + bounds.centre - target.Object().Position();
        return std::ranges::any_of(Physics::OverlapBox(centre, half), [&](const Collider* other) {
            // Whatever ends at or below the slab's underside is something to stand on. With the
            // centre at 0.5 and a half height of 0.04, tops up to 0.46 are ignored.
            const bool ground = other->WorldBounds().Max().y <= centre.y - half.y;
            // Pieces that are thrown as well do not block; the caster, other pieces and colliders
            // without a pion do.
            return !ground && std::ranges::find(targets, PionOn(*other)) == targets.end();
        });
    }

    const ArenaSetup& arena;
    const PionView& caster;
    const std::vector<PionView*>& targets;
    std::vector<Landing> landings;
};

}  // namespace

bool BambooThrow::ProtectedKeeper(const ArenaSetup& arena, const PionView& pion) {
    if (pion.role != PlayerRole::Gardien) return false;
    const Vec3 fromMiddle = pion.Object().Position() - arena.BallKickoffPosition();
    // The side's sign makes one test serve both goals. With a half length of 10 and a half width
    // of 6, the keeper is protected from 6 outwards and up to 3 to either side. A side of 0
    // protects nobody.
    return PowerTargets::DefendedSide(&arena, pion.ownerSlot) * fromMiddle.x >= 0.6f * arena.pitchHalfLength &&
           std::abs(fromMiddle.z) <= 0.5f * arena.pitchHalfWidth;
}

std::vector<PionView*> BambooThrow::Targets(const ArenaSetup* arena, const PionView* caster) {
    std::vector<PionView*> targets;
    if (!arena || !caster) return targets;
    for (PionView& piece : Living(arena->pions)) {
        if (piece.ownerSlot == caster->ownerSlot || !piece.Object().Active() || piece.Imprisoned()) continue;
        const Vec3 apart = Flat(piece.Object().Position() - caster->Object().Position());
        if (Length(apart) < Reach(*caster) && !ProtectedKeeper(*arena, piece)) targets.push_back(&piece);
    }
    // Sorted by id, so that the landing spots do not depend on the order of the arena's list.
    std::ranges::sort(targets, {}, &PionView::pionId);
    return targets;
}

PowerCommand BambooThrow::Command(const ArenaSetup* arena, const PionView* caster, int turn) {
    const std::vector<PionView*> targets = Targets(arena, caster);
    // A null arena or caster ends here too, since Targets returns nothing for them; below, both
    // can be dereferenced.
    if (targets.empty()) return {};
    // The overlap queries must see the pieces where their transforms are now.
    Physics::SyncTransforms();
    const Vec3 centre = caster->Object().Position();
    // The prison fields carry the burst's own circle: its centre, the height of the caster's
    // underside and the reach.
    PowerCommand command{.turnIndex = turn,
                         .playerSlot = caster->ownerSlot,
                         .pionId = caster->pionId,
                         .power = PowerId::BambooBurst,
                         .freezeTenths = PionPower::For(PowerId::BambooBurst).freezeTenths,
                         .prisonX = centre.x,
                         .prisonY = centre.y - caster->VisualHalfHeight(),
                         .prisonZ = centre.z,
                         .prisonRadius = Reach(*caster)};
    BambooLandings landings(*arena, *caster, targets);
    for (const PionView* target : targets) {
        const std::optional<Vec3> place = landings.Add(*target);
        // One target without room cancels the whole burst, including the targets already placed.
        if (!place) return {};
        command.affected.push_back(target->pionId);
        command.displaced.push_back({target->pionId, place->x, place->y, place->z});
    }
    return command;
}

}  // namespace Vorlane::Match::Runtime
