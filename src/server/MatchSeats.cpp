/*
 * Builds the seats for a match: one from a stored account, or one for an invented computer
 * opponent. Of combines the account row, the collection and the rating, and lets the phone
 * influence only the list of emote packs, which is checked against the collection. Bot derives its
 * rating and number of games from the person it will meet.
 */
#include "server/MatchSeats.h"

#include <algorithm>

#include "cards/CardProgression.h"
#include "cards/EmoteItems.h"
#include "cards/Teams.h"
#include "server/Collections.h"
#include "server/Ratings.h"

namespace Vorlane {
namespace {

/// Of the emote packs that the phone names, those that the player owns.
std::vector<std::string> OwnedPacks(const PlayerCollection& owned, const std::string& named) {
    // The free pack counts towards this, so a phone can add nine at most. If its list can't be
    // read, just the free pack remains.
    constexpr size_t Most = 10;
    std::vector<std::string> packs{EmoteItems::FreePack};
    for (const std::string& id : FromJson<EmotePackIds>(named).value_or(EmotePackIds{}).ids) {
        const CollectionItem* item = CollectionCatalog::Find(id);
        const bool isPack = item && !item->emotePack.empty() && owned.Has(id);
        if (isPack && packs.size() < Most && std::ranges::find(packs, id) == packs.end()) packs.push_back(id);
    }
    return packs;
}

/// The squad that the opponent sees before the match.
std::vector<OnlineCard> SquadOf(const PlayerCollection& owner) {
    // Ids that the catalog doesn't know are left out, so this can be shorter than the stored
    // squad.
    std::vector<OnlineCard> squad;
    for (const std::string& id : owner.squad)
        if (const PlayerCard* card = CollectionCatalog::FindPlayer(id))
            squad.push_back(
                {id, CardProgression::LevelOf(owner, *card), CollectionCatalog::CodeOf(card->rarity), card->role});
    return squad;
}

std::string BotName(RandomSource& random) {
    constexpr const char* Names[] = {"Amara", "Bako",  "Chidi", "Deko",   "Efua",  "Fanta", "Gaspard", "Hawa",
                                     "Issa",  "Jola",  "Kemi",  "Lamine", "Malik", "Nala",  "Oumar",   "Penda",
                                     "Rokia", "Sékou", "Tala",  "Wendo",  "Yara",  "Zola"};
    std::string name = Names[random.Below(std::size(Names))];
    // Below 10 the name stays bare; otherwise it gets two digits, as in Bako57.
    if (const int number = random.Below(100); number >= 10) name += std::to_string(number);
    return name;
}

}  // namespace

MatchSeat MatchSeats::Of(Work& work, const std::string& account, const JoinAbout& about,
                         const std::optional<TournamentMatch>& tournament) {
    const auto known = work.store.Row<std::string, std::string, int>(
        "SELECT name, avatar_url, team_id FROM accounts WHERE id = ?", account);
    if (!known) throw Refusal{"match_gone"};
    MatchSeat seat;
    seat.cards = Collections::Of(work, account);
    // Must come before the formation and squad are copied into player below, or the opponent would
    // see the player's usual squad instead of the tournament's.
    if (tournament && !tournament->squad.empty()) {
        seat.cards.squad = tournament->squad;
        seat.cards.formation = tournament->formation;
    }
    const RankedRecord record = Ratings::Of(work, account);
    OnlinePlayer& player = seat.player;
    player.user_id = account;
    std::tie(player.username, player.avatar_url, player.team_id) = *known;
    player.rating = record.rating;
    player.games = record.games;
    player.cosmetics = seat.cards.equipped;
    player.emote_packs = OwnedPacks(seat.cards, about.emote_packs);
    player.formation = seat.cards.formation;
    player.squad = SquadOf(seat.cards);
    return seat;
}

MatchSeat MatchSeats::Bot(RandomSource& random, const OnlinePlayer& opponent) {
    // Below(121) gives 0 to 120, so an opponent at 1000 meets a bot between 940 and 1060, unless
    // LowestRating lifts it.
    constexpr int RatingSpread = 60;
    OnlinePlayer bot{
        .username = BotName(random),
        .team_id = Teams::All()[size_t(random.Below(int(Teams::All().size())))].Id,
        .rating = std::max(LowestRating, opponent.rating + random.Below(2 * RatingSpread + 1) - RatingSpread),
        .games = opponent.games,
        .bot = true,
        .formation = Match::Formation::All()[size_t(random.Below(4))].Label()};
    // Set afterwards, as it depends on the rating already raised to LowestRating.
    bot.skill = SkillOf(bot.rating);
    bot.user_id = "bot-" + random.Hex(8);
    return {.player = std::move(bot)};
}

}  // namespace Vorlane
