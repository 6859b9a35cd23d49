/*
 * Gathers what a match needs to know about one side: formation, club, a squad builder and, for the
 * player, also nickname, photo and cosmetics. Own starts from OfClub and replaces the formation
 * and squad with the player's. The squad is stored as a callback, which gets the pions to fill
 * only when it is called.
 */
#include "match_setup/PlayerSides.h"

#include "base/Files.h"
#include "base/Log.h"
#include "base/PictureHeader.h"
#include "cards/Teams.h"
#include "engine/Resources.h"
#include "engine/Texture.h"
#include "player/CollectionService.h"
#include "player/DataManager.h"
#include "player/EmoteChoice.h"

namespace Vorlane {

using Match::Runtime::Side;

/// Reads only files in the game's data folder, whatever path the profile holds.
static std::shared_ptr<Sprite> ReadPhoto(const std::string& path) {
    std::error_code missing;
    // Resolves `..` and links before the comparison and also takes a path that does not exist.
    const auto file = std::filesystem::weakly_canonical(path, missing);
    const auto data = std::filesystem::weakly_canonical(Resources::DataFolder(), missing);
    // Compares whole components: with a data folder `/a/data`, `/a/data/x.png` passes and
    // `/a/data2/x.png` does not.
    if (std::mismatch(data.begin(), data.end(), file.begin(), file.end()).first != data.end()) return nullptr;
    auto bytes = Files::ReadBytes(file, DownloadedPicture::LargestFile);
    return bytes ? Sprite::FromUntrustedFile("Avatar", std::move(*bytes), {}) : nullptr;
}

static std::shared_ptr<Sprite> PhotoOf(const ProfileData& profile) {
    if (profile.avatarPath.empty()) return nullptr;
    auto photo = ReadPhoto(profile.avatarPath);
    if (!photo) LogWarning("[PlayerSides] Avatar introuvable : " + profile.avatarPath);
    return photo;
}

Side PlayerSides::Own(SquadTerms terms) {
    EmoteChoice::Install();
    const ProfileData* profile = The<DataManager>().ProfilActu();
    Side side = OfClub(profile ? profile->idEquipe : 0);
    side.formation = MatchSquads::OwnFormation(terms);
    // Moves `terms` away, so OwnFormation has to read it first.
    side.squad = [terms = std::move(terms)](auto pions) { return MatchSquads::Own(terms, pions); };
    side.worn = The<CollectionService>().Current().equipped;
    side.emotePacks = {EmoteChoice::Selected()};
    if (!profile) return side;
    side.player = profile->nickname;
    side.photo = PhotoOf(*profile);
    return side;
}

Side PlayerSides::OfClub(int teamId) {
    return OfBot(BotSquad::OfClub(teamId), teamId);
}

Side PlayerSides::OfBot(const BotSquad& bot, int teamId) {
    const EquipeData* team = Teams::Find(teamId);
    // Captures a copy of `bot`, because the callback can outlive the reference.
    return {.teamId = teamId, .club = team ? team->Name() : "", .squad = [bot, teamId](auto pions) {
                return MatchSquads::OfBot(bot, teamId, pions);
            }};
}

}  // namespace Vorlane
