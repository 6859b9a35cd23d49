/*
 * Draws one leaderboard row on a dark plate, and gathers the player's own entry from the ranked
 * profile, the session and the saved profile. The layout is chosen once, from the plate's width,
 * the size of the rank and whether there is a rating; the positions of the club disc and the name
 * follow from that. A rating of 0 stands for "not ranked yet" in both halves: OwnEntry produces it
 * and Add shows a text in its place.
 */
#include "ranked/BoardRow.h"

#include "base/Texts.h"
#include "engine/Resources.h"
#include "player/DataManager.h"
#include "ui/ClubDisc.h"

namespace Vorlane {
namespace {

// Top and bottom colour for ranks 1 to 3, indexed by rank - 1.
constexpr Color Medals[][2] = {{Color::Hex(0xFFD84F), Color::Hex(0xF08F1C)},
                               {Color::Hex(0xF2F6FA), Color::Hex(0x9FB0C2)},
                               {Color::Hex(0xF0A873), Color::Hex(0xB0662F)}};

void AddPlace(Component& line, const RankedEntry& entry, float middle) {
    // A rank below 1 means that there is no place yet, so the left end of the row stays empty.
    if (entry.rank < 1) return;
    const Place place = Around({0, 0.5f}, {96, 72}, {middle, 4});
    // The test for rank 3 also keeps the index into Medals in range. The player's own row gets no
    // medal, just a golden number.
    if (entry.rank <= 3 && !entry.own) {
        const auto& [top, bottom] = Medals[entry.rank - 1];
        Place round = place;
        round.size = {68, 68};
        GameUi::Panel(line, "Medaille", round,
                      {.top = top, .bottom = bottom, .radius = 34, .line = 5, .depth = 0, .gloss = 0, .shadow = 0});
    }
    GameUi::Title(line, "Rang",
                  {.text = std::to_string(entry.rank),
                   .size = 46,
                   .smallest = 24,
                   .place = place,
                   .color = entry.own ? GameUi::Gold : Color::White});
}

}  // namespace

void BoardRow::Add(Component& parent, const RankedEntry& entry, bool withEmblem) {
    PlateLook look = GameUi::Look(Tone::Dark);
    look.radius = 26, look.depth = 8, look.gloss = 0.2f, look.shadow = 0;
    // The commas keep all three assignments under the condition.
    if (entry.own) look.golden = true, look.top = Color::Hex(0x2C9188), look.bottom = Color::Hex(0x1B635F);
    Plate& line = GameUi::Panel(parent, "Ligne " + entry.username, Fill(), look);
    const bool narrow = line.GetRect().Size().x < 640;  // leaves more room for the name
    const bool farDown = entry.rank >= 1000;            // four digits need more room beside the frame
    // The centre of the club disc, from the left edge. A rank of 1000 or more takes precedence
    // over a narrow row, in AddPlace's argument too.
    const float disc = farDown ? 172 : narrow ? 124 : 154;
    AddPlace(line, entry, farDown ? 74 : narrow ? 48 : 56);
    AddClubDisc(line, entry.teamId, entry.username, entry.own ? ClubSide::Player : ClubSide::Others,
                Around({0, 0.5f}, {80, 80}, {disc, 4}));
    const bool rated = entry.rating > 0;
    const float emblemFrom = 260, ratingFrom = entry.own ? 36 : 20, ratingWide = rated ? 136 : 400;
    // Room kept free at the right of the name: 400 + 40 = 440 for the unranked text, 260 with an
    // emblem, and without one 170, or on a narrow row 20 + 112 = 132 (148 for the player's own).
    const float withoutName = !rated ? ratingWide + 40 : withEmblem ? emblemFrom : narrow ? ratingFrom + 112 : 170;
    GameUi::Text(line, "Nom",
                 {.text = entry.username,
                  .size = 42,
                  .smallest = 26,
                  .place = Fill(disc + (narrow ? 50 : 58), 8, withoutName, 2),
                  .color = entry.own ? GameUi::Gold : Color::White,
                  .align = Align::Left,
                  .ellipsis = true});
    const Place score{{1, 0}, {1, 1}, {1, 0.5f}, {-ratingFrom, 4}, {ratingWide, -8}};
    if (!rated) {
        GameUi::Text(line, "Score",
                     {.text = Texts::Get("Ranked_NotRankedYet", "Pas encore classé"),
                      .size = 36,
                      .smallest = 28,
                      .place = score,
                      .color = GameUi::Muted,
                      .align = Align::Right});
        // Without a rating there is neither an emblem nor a number.
        return;
    }
    if (withEmblem)
        Ui::Box(line, "Embleme de division",
                {.place = Around({1, 0.5f}, {88, 84}, {-212, 4}),
                 .sprite = Resources::Load<Sprite>(Division::Icon(entry.division)),
                 .keepAspect = true});
    GameUi::Title(line, "Score",
                  {.text = std::to_string(entry.rating),
                   .size = 46,
                   .place = score,
                   .color = entry.own ? GameUi::Gold : Division::ColorOf(entry.division),
                   .align = Align::Right});
}

RankedEntry BoardRow::OwnEntry() {
    const auto& ranked = The<RankedService>();
    const RankedProfile& mine = ranked.Current();
    // May be null, in which case the entry has an empty name and team 0.
    const ProfileData* profile = The<DataManager>().ProfilActu();
    // The profile's rating counts only after a first ranked match; until then 0 makes Add show the
    // unranked text.
    const int rating = mine.games > 0 ? mine.rating : 0;
    return {.rank = mine.rank,
            .userId = The<BackendSession>().UserId(),
            .username = profile ? profile->nickname : "",
            .rating = rating,
            .teamId = profile ? profile->idEquipe : 0,
            .division = DivisionOf(rating),
            .own = true};
}

}  // namespace Vorlane
