/*
 * Works out a computer team's cards, level, talents and training from its id and number of games,
 * with nothing stored. Cards draws an ordinary five and then swaps in one or two cards with a
 * power; Preview and Build both start from it, so they agree when given the same roles. The random
 * numbers come from Draws, seeded with text, so the order and number of draws are part of the
 * result: an additional draw changes the squads that follow from it.
 */
#include "cards/BotSquad.h"

#include <algorithm>
#include <array>

#include "base/Hash.h"
#include "cards/CardProgression.h"
#include "match/Powers.h"

namespace Vorlane {

namespace {

using Match::PionTalent;
using Match::PlayerRole;

constexpr int XpPerGame = 110, TrainingPerGame = 6;
constexpr int ExperiencedGames = 20;  // from then on, two cards have a power

/// A simple random generator of our own: it must give the same squads on every phone and in every version.
class Draws {
public:
    // A state of 0 would stay 0 through all the shifts below, so the seed is at least 1.
    explicit Draws(std::string_view seed) : state(std::max(Fnv1aUtf16(seed), 1u)) {}

    // Gives a number from 0 to range - 1; range must not be 0.
    uint32_t Next(uint32_t range) {
        state ^= state << 13;
        state ^= state >> 17;
        state ^= state << 5;
        return state % range;
    }

private:
    uint32_t state;
};

using Cards = std::vector<const PlayerCard*>;

/// Released cards that need no download, by id: the catalogue's order doesn't matter.
Cards Candidates() {
    Cards cards;
    for (const PlayerCard* card : CollectionCatalog::Players())
        if (!card->draft && !card->remoteMedia) cards.push_back(card);
    std::ranges::sort(cards, {}, &PlayerCard::id);
    return cards;
}

// The list must not be empty. Erasing keeps the order of the rest, on which the next draw depends.
const PlayerCard* TakeOne(Cards& cards, Draws& draws) {
    const auto taken = cards.begin() + draws.Next(uint32_t(cards.size()));
    const PlayerCard* card = *taken;
    cards.erase(taken);
    return card;
}

/// Prefers stars from the club's own kingdom.
const PlayerCard* TakeStar(Cards& stars, Kingdom home, Draws& draws) {
    Cards own;
    std::ranges::copy_if(stars, std::back_inserter(own), [home](auto* card) { return card->origin == home; });
    // TakeOne may have removed the star from the copy in `own`, so it is erased from `stars` as
    // well.
    const PlayerCard* star = TakeOne(own.empty() ? stars : own, draws);
    std::erase(stars, star);
    return star;
}

/// Prefers cards from `home`, then from other kingdoms; starter cards only when there are no others.
Cards Nearest(const Cards& cards, PlayerRole role, Kingdom home) {
    auto distance = [home](const PlayerCard* card) { return card->starter ? 2 : card->origin == home ? 0 : 1; };
    // Returns the nearest group that has a card of the role, without mixing groups: a single card
    // from home hides those from other kingdoms.
    for (int wanted : {0, 1, 2}) {
        Cards found;
        std::ranges::copy_if(cards, std::back_inserter(found),
                             [&](const PlayerCard* card) { return card->role == role && distance(card) == wanted; });
        if (!found.empty()) return found;
    }
    return {};
}

Cards OrdinaryFive(const Cards& candidates, Kingdom home, Draws& draws) {
    Cards ordinary, squad;
    std::ranges::copy_if(candidates, std::back_inserter(ordinary),
                         [](const PlayerCard* card) { return card->power == Match::PowerId::None; });
    using enum PlayerRole;
    for (PlayerRole role : {Gardien, Defenseur, Defenseur, Attaquant, Attaquant}) {
        Cards choice = Nearest(ordinary, role, home);
        // A role without cards is skipped and uses no draw, so the squad can have fewer than five
        // cards.
        if (choice.empty()) continue;
        squad.push_back(TakeOne(choice, draws));
        // `choice` is a copy; without this the second defender could be the same card as the
        // first.
        std::erase(ordinary, squad.back());
    }
    return squad;
}

}  // namespace

BotSquad BotSquad::OfClub(int teamId) {
    // An id outside the clubs' range still gets a squad, but no home kingdom.
    const bool known = teamId >= int(Kingdom::Ngowoun) && teamId <= int(Kingdom::SiliconFako);
    return {"local-team-" + std::to_string(teamId), 0, known ? Kingdom(teamId) : Kingdom::Inconnu};
}

int BotSquad::Level() const {
    // Negative games count as 0, and the product is made in 64 bits so that it can't overflow. 10
    // games give 1100 XP; from 900 games on, the XP stays at 99000.
    return CardProgression::LevelFor(
        int(std::min<int64_t>(int64_t(std::max(games, 0)) * XpPerGame, CardProgression::MaxXp)));
}

std::vector<const PlayerCard*> BotSquad::Cards(const std::optional<std::set<PlayerRole>>& powerRoles) const {
    Draws draws(id);
    const auto candidates = Candidates();
    auto squad = OrdinaryFive(candidates, home, draws);
    // Leaves after the ordinary draws, so a team has the same ordinary five before any swap, with
    // or without powers.
    if (!powers) return squad;

    std::vector<const PlayerCard*> stars;
    std::ranges::copy_if(candidates, std::back_inserter(stars), [&](const PlayerCard* card) {
        return Match::PionPower::For(card->power).Exists() && (!powerRoles || powerRoles->contains(card->role));
    });
    // TakeStar removes a star in each round, so the loop ends even if no star finds a place; only
    // a successful swap is counted.
    for (int swaps = games < ExperiencedGames ? 1 : 2; swaps > 0 && !stars.empty();) {
        const PlayerCard* card = TakeStar(stars, home, draws);
        // Replaces an ordinary card of the same role. The check for no power protects a star that
        // was swapped in before.
        const auto place = std::ranges::find_if(squad, [card](const PlayerCard* other) {
            return other->role == card->role && other->power == Match::PowerId::None;
        });
        if (place == squad.end()) continue;
        *place = card;
        --swaps;
    }
    return squad;
}

std::vector<BotSquad::Member> BotSquad::Preview(const std::optional<Match::Formation>& formation) const {
    std::optional<std::set<PlayerRole>> roles;
    // Without a formation, `roles` stays empty and cards of every role may have a power.
    if (formation) {
        roles.emplace();
        for (int i = 0; i < formation->TotalPlayers(); ++i) roles->insert(formation->RoleAt(i));
    }
    std::vector<Member> members;
    for (const PlayerCard* card : Cards(roles)) members.push_back({card, Level()});
    return members;
}

std::optional<Match::MatchLineup> BotSquad::Build(const Match::MatchLineup& generic) const {
    std::optional<std::set<PlayerRole>> roles;
    if (home == Kingdom::Inconnu) {  // not for a club: its cards are shown before its formation is known
        roles.emplace();
        for (const Match::LineupSlot& slot : generic.players) roles->insert(slot.role);
    }
    const auto cards = Cards(roles);
    // With at least as many cards as places, Take below finds a free card each time and doesn't
    // return -1.
    if (generic.players.empty() || cards.size() < generic.players.size()) return {};

    Match::MatchLineup lineup;
    std::set<int> used;
    for (const Match::LineupSlot& slot : generic.players) {
        const PlayerCard& card = *cards[CardSquadSource::Take(cards, slot.role, used)];
        const auto ratings = CardProgression::Ratings(card, Level(), TalentFor(card), TrainingFor(card.role));
        lineup.players.push_back(CardSquadSource::SlotFor(slot.pionId, card, Level(), ratings));
    }
    return lineup;
}

PionTalent BotSquad::TalentFor(const PlayerCard& card) const {
    // Each card has its own seed, so its talent doesn't depend on the squad or on the order of the
    // calls.
    Draws draws(id + "/" + card.id);
    // The + 1 makes MaxValue itself possible.
    auto talent = [&draws] { return int(draws.Next(PionTalent::MaxValue + 1)); };
    PionTalent result;
    for (int* stat : {&result.power, &result.glide, &result.stability, &result.control, &result.strike})
        *stat = talent();
    result.temperament = Match::PionTemperament(draws.Next(Match::PionTemperaments));
    return result;
}

Match::PionTraining BotSquad::TrainingFor(PlayerRole role) const {
    using Shares = std::array<double, 5>;
    const Shares shares = role == PlayerRole::Gardien     ? Shares{0.1, 0.1, 0.4, 0.3, 0.1}
                          : role == PlayerRole::Defenseur ? Shares{0.1, 0.4, 0.3, 0.1, 0.1}
                                                          : Shares{0.4, 0.1, 0.1, 0.1, 0.3};
    // 20 games give 120 points, before the caps; an attacker's shares split them into 48, 12, 12,
    // 12 and 36. Fractions are dropped and each stat has its own cap, without passing the excess
    // on to another.
    const double total = std::min(double(std::max(games, 0)) * TrainingPerGame, double(Match::PionTraining::MaxTotal));
    auto points = [&](int stat) { return std::min(int(total * shares[stat]), Match::PionTraining::MaxStat); };
    return {points(0), points(1), points(2), points(3), points(4)};
}

}  // namespace Vorlane
