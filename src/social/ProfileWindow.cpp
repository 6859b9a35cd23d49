/*
 * Shows the player's identity, division, statistics, last matches and account buttons. Build
 * subscribes to the services, draws what is known locally with Show, and then lets Refresh ask for
 * news, whose answers arrive through the subscriptions or at the end of RefreshDivision. Show
 * rebuilds the whole page and renews the references to its parts, which ShowDivision, ShowPortrait
 * and ShowActions then update on their own. shownProfile and shownSecured remember what is on
 * display, so that an event without a visible change leaves the buttons alone.
 */
#include "social/ProfileWindow.h"

#include <array>
#include <cmath>

#include "backend/BackendSession.h"
#include "backend/GameSave.h"
#include "backend/ServerLink.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "cards/Teams.h"
#include "engine/Resources.h"
#include "engine/World.h"
#include "engine/ui/QuickTaps.h"
#include "player/AvatarService.h"
#include "player/DataManager.h"
#include "player/RankedService.h"
#include "social/AccountWindow.h"
#include "ui/Busy.h"
#include "ui/ClubCrest.h"
#include "ui/GameUi.h"
#include "ui/LegalLinks.h"
#include "ui/RemotePicture.h"
#include "ui/Toast.h"

namespace Vorlane {
namespace {

constexpr Color Won = Color::Hex(0x5CB85C), Drawn = Color::Hex(0x7C8F98), Lost = Color::Hex(0xD9534F);
// Shared by the columns, the history row, which gets the remaining 478 - 346 = 132, and the
// account buttons, which start 18 below.
constexpr float ColumnsHeight = 478;

// A plate without depth, gloss or shadow, its lower edge 14 % darker. A radius of half the size
// makes it a circle: 68 for the portrait's 136, 42 for the 84 of a match.
PlateLook Flat(Color color, float radius) {
    return {.top = color,
            .bottom = color * Color(0.86f, 0.86f, 0.86f),
            .edge = color,
            .radius = radius,
            .line = 5,
            .depth = 0,
            .gloss = 0,
            .shadow = 0};
}

}  // namespace

Window::Frame ProfileWindow::GetFrame() const {
    return {.title = Texts::Get("Profile_Title", "PROFIL"),
            .size = {1812, 844},
            .middle = {0, -86},
            .layer = Layers::UnderHeader};
}

void ProfileWindow::Build(Rect& page) {
    content = page;
    auto& data = The<DataManager>();
    // All subscriptions come before Refresh, so that no answer to it is missed.
    data.OnSaveLoaded.Add(this, &ProfileWindow::Show);
    data.OnSaveChanged.Add(this, &ProfileWindow::ShowChanges);  // also after a merge with another phone's save
    The<RankedService>().Changed.Add(this, &ProfileWindow::ShowDivision);
    The<ServerLink>().AvailabilityChanged.Add(this, [this](bool available) {
        if (available) Refresh();
    });
    The<AvatarService>().Changed.Add(this, &ProfileWindow::HandleAccountChanged);
    // Comes before Refresh because the answers write into the parts that Show creates; it also
    // fills the page when there is no connection.
    Show();
    Refresh();
}

/// Rebuilds the page only when it changes, so that no button is replaced while it is pressed.
void ProfileWindow::ShowChanges() {
    const ProfileData* profile = The<DataManager>().ProfilActu();
    // Compares the profile as JSON, so a difference in any field that is written there rebuilds
    // the page, even one that isn't displayed.
    if (!profile || ToJson(*profile) != shownProfile) Show();
}

void ProfileWindow::Show() {
    GameUi::Clear(*content);
    const ProfileData* known = The<DataManager>().ProfilActu();
    // Before a save has loaded, the page is drawn with a default profile. OnSaveLoaded calls Show
    // again once there is a real one.
    const ProfileData profile = known ? *known : ProfileData();
    shownProfile = ToJson(profile);
    Rect& columns = Ui::Group(*content, "Contenu", FromTop(0, ColumnsHeight));
    AddIdentity(Ui::Group(columns, "Identite", Share(0, 0, 0.33f, 1)), profile);
    Rect& right = Ui::Group(columns, "Statistiques", Share(0.355f, 0, 1, 1));
    AddStatistics(right, profile.stats);
    AddHistory(right, profile.Historiquerencontres);
    // Must exist before ShowActions, which clears and fills it. It is a group of its own so that
    // the buttons can change without the rest of the page.
    actions = Ui::Group(*content, "Compte", FromTop(ColumnsHeight + 18, 124));
    ShowActions();
    LegalLinks::AddFooter(*content);
}

// --- name, club and division ---

void ProfileWindow::AddIdentity(Rect& column, const ProfileData& profile) {
    Plate& card = GameUi::Panel(
        column, "Carte", Fill(),
        {.top = Color::Hex(0x17505C), .bottom = Color::Hex(0x0D323C), .radius = 36, .gloss = 0.2f, .shadow = 0.2f});
    // Starts 184 above the card's lower edge, clear of the player's strip, which ends at 18 + 148
    // = 166.
    division = Ui::Group(card, "Division classee", Fill(20, 184, 20, 12));
    ShowDivision();
    Rect& player = Ui::Group(card, "Joueur", FromBottom(18, 148, 24));
    Plate& disc = GameUi::Panel(player, "Cercle", At(Anchor::Left, Vec2(136)), Flat(GameUi::Gold, 68));
    Image& circle = Ui::Box(disc, "Rond", {.place = Fill(12), .color = Color::Clear, .sprite = Ui::Disc()});
    // The mask sits on the disc and cuts its child, the portrait, to a circle. ShowPortrait and
    // ShowPhoto switch it, depending on which picture is displayed.
    clip = circle.AddSibling<ShapeMask>();
    portrait = Ui::Box(circle, "Blason", {.keepAspect = true});
    photo = GameUi::Button(disc, "Bouton Photo",
                           {.text = Texts::Get("Avatar_PhotoBadge", "PHOTO"),
                            .size = 30,
                            .place = At(Anchor::BottomRight, {118, 62}, {10, -14})});
    photo->Clicked.Add(this, &ProfileWindow::ChangePhoto);
    // Uses portrait, clip and photo, so it can't be called before all three are created.
    ShowPortrait();
    // Can be null if the profile's club isn't found; the club line then stays empty.
    const EquipeData* team = Teams::Find(profile.idEquipe);
    Rect& texts = Ui::Group(player, "Textes", Fill(158, 0, 0, 0));
    // Bottom and top are shares of the strip's height, counted upwards: the name takes 0.62 to 1,
    // the club 0.32 to 0.62 and the points 0 to 0.32.
    const auto line = [&](const char* name, std::string text, float size, float bottom, float top, Color color) {
        GameUi::Text(texts, name,
                     {.text = std::move(text),
                      .size = size,
                      .smallest = 32,
                      .place = Share(0, bottom, 1, top),
                      .color = color,
                      .align = Align::Left,
                      .ellipsis = true});
    };
    line("Pseudo", profile.nickname, 46, 0.62f, 1, Color::White);
    line("Club", team ? team->Name() : "", 34, 0.32f, 0.62f, GameUi::Muted);
    line("Points",
         Texts::ChoosePlural(Texts::Get("Home_Points", "{0} pt(s)", {GameUi::GroupDigits(profile.stats.NbrPoint)})), 36,
         0, 0.32f, GameUi::Gold);
}

// Starts three requests without waiting for any, so a slow one doesn't hold up the others. The
// division is drawn when its request ends; the account and the save report through their change
// events.
void ProfileWindow::Refresh() {
    RefreshDivision();
    The<AvatarService>().Refresh();
    The<GameSave>().Sync();  // another phone may have played matches
}

/// Shows the club's crest until the player's photo has loaded.
void ProfileWindow::ShowPortrait() {
    const ProfileData* profile = The<DataManager>().ProfilActu();
    portrait->SetSprite(ClubCrest(profile ? profile->idEquipe : 0));
    portrait->SetEnabled(portrait->GetSprite() != nullptr);
    const auto& account = The<AvatarService>();
    clip->SetEnabled(false);  // crests have corners
    // Not awaited: the crest stays on display while the picture loads, and remains if there is
    // none.
    ShowPhoto(AvatarService::PictureAddress(account.CurrentUrl()));
    // The button is offered when it can do something: with Google linked there is a photo to take,
    // and with a picture set there is one to remove.
    photo->Object().SetActive(account.GoogleLinked() || !account.CurrentUrl().empty());
}

// Takes the address by value, because a coroutine's reference parameter could dangle after the
// wait.
Task<> ProfileWindow::ShowPhoto(std::string url) {
    const auto picture = co_await RemotePictures::Get(url);
    // The account's picture may have been changed or removed during the wait. Only an answer that
    // still matches the current address may replace the crest; otherwise a slow download would
    // bring back an old photo.
    if (!picture || url != AvatarService::PictureAddress(The<AvatarService>().CurrentUrl())) co_return;
    portrait->SetSprite(picture);
    clip->SetEnabled(true);
}

Task<> ProfileWindow::RefreshDivision() {
    const Outcome outcome = co_await The<RankedService>().Refresh();
    // Matters only as long as no ranking has been loaded. After that, a failed refresh leaves the
    // last known division on display.
    unreachable = !outcome;
    ShowDivision();
}

void ProfileWindow::ShowDivision() {
    // The ranking's event is subscribed to before Show creates this group, so there may be nothing
    // to fill yet.
    if (!division) return;
    GameUi::Clear(*division);
    const auto& ranked = The<RankedService>();
    if (!ranked.Loaded()) {
        GameUi::Text(*division, "Etat",
                     {.text = unreachable ? Texts::Get("Home_Strip_Offline", "Hors ligne")
                                          : Texts::Get("Ranked_ProfileLoading", "Chargement du profil…"),
                      .color = GameUi::Muted});
        return;
    }
    const RankedProfile& profile = ranked.Current();
    // A division without an icon counts as unknown, and the key is then worked out from the
    // rating, so that emblem, name and colour always come from the same key.
    const bool known = !Division::Icon(profile.division).empty();
    const std::string key = known ? profile.division : DivisionOf(profile.rating);
    // Leaves 92 free at the bottom for the two lines of text: the rating takes 0 to 42 and the
    // name 40 to 94.
    Ui::Box(*division, "Embleme",
            {.place = Fill(0, 92, 0, 0), .sprite = Resources::Load<Sprite>(Division::Icon(key)), .keepAspect = true});
    GameUi::Title(*division, "Division",
                  {.text = ToUpper(Division::Name(key)),
                   .size = 50,
                   .place = {{0, 0}, {1, 0}, {0.5f, 0}, {0, 40}, {0, 54}},
                   .color = Division::ColorOf(key)});
    GameUi::Text(*division, "Elo",
                 {.text = Texts::Get("Ranked_Rating", "{0} Elo", {profile.rating}),
                  .size = 36,
                  .place = {{0, 0}, {1, 0}, {0.5f, 0}, {0, 0}, {0, 42}}});
}

// --- statistics and last matches ---

void ProfileWindow::AddStatistics(Rect& column, const StatRencontreData& statistics) {
    // The order decides the position: the first three fill the upper row, the last three the lower
    // one.
    const std::array<std::pair<std::string, int>, 6> tiles{
        {{Texts::Get("Profile_Played", "Matchs"), statistics.NbrPlayerGames},
         {Texts::Get("Profile_Wins", "Victoires"), statistics.NbrWin},
         {Texts::Get("Profile_Draws", "Nuls"), statistics.NbrDraw},
         {Texts::Get("Profile_Losses", "Défaites"), statistics.NbrLose},
         {Texts::Get("Profile_Scored", "Buts marqués"), statistics.NbrGoalsScored},
         {Texts::Get("Profile_Conceded", "Buts encaissés"), statistics.NbrGoalsMissed}}};
    Rect& grid = Ui::Group(column, "Tuiles", FromTop(0, 232));
    for (size_t i = 0; i < tiles.size(); ++i) {
        // Shares count from the bottom left, so i = 4 gives left 1/3 and bottom 0, the middle of
        // the lower row.
        const float left = float(i % 3) / 3, bottom = i < 3 ? 0.5f : 0;
        Place place = Share(left, bottom, left + 1 / 3.0f, bottom + 0.5f);
        // A negative size shrinks the tile within its share, which makes the gaps between tiles.
        place.size = {-12, -12};
        Plate& tile = GameUi::Panel(grid, "Tuile", place, Flat(Color::Hex(0x143F4B), 26));
        GameUi::Title(
            tile, "Valeur",
            {.text = GameUi::GroupDigits(tiles[i].second), .size = 50, .place = Share(0.05f, 0.38f, 0.95f, 0.98f)});
        GameUi::Text(tile, "Libelle",
                     {.text = tiles[i].first,
                      .size = 36,
                      .smallest = 34,
                      .place = Share(0.04f, 0.06f, 0.96f, 0.42f),
                      .color = GameUi::Muted});
    }

    // Without any matches the rate is 0 instead of a division by zero.
    const float rate = statistics.NbrPlayerGames > 0 ? float(statistics.NbrWin) / float(statistics.NbrPlayerGames) : 0;
    Rect& row = Ui::Group(column, "Taux de victoire", FromTop(246, 44));
    Plate& bar = GameUi::Hollow(row, "Barre", Share(0.006f, 0.1f, 0.62f, 0.9f));
    // A small rate is widened to 6 % of the bar so that the rounded filling keeps its shape: 1 win
    // in 50 is drawn as 0.06, though the text says 2 %. A rate of 0 draws no filling at all.
    if (rate > 0) GameUi::Panel(bar, "Remplissage", Share(0, 0, std::max(rate, 0.06f), 1), Flat(Won, 18));
    // nearbyint rounds halves to the even number by default: 3 wins in 8 are 37.5 and become 38 %,
    // 1 in 8 is 12.5 and becomes 12 %.
    GameUi::Text(row, "Part",
                 {.text = Texts::Get("Profile_WinRate", "{0} % de victoires", {int(std::nearbyint(rate * 100))}),
                  .size = 36,
                  .smallest = 28,
                  .place = Share(0.645f, 0, 1, 1),
                  .align = Align::Left});
}

void ProfileWindow::AddHistory(Rect& column, const std::vector<MatchData>& matches) {
    GameUi::Text(column, "Titre historique",
                 {.text = Texts::Get("Profile_History", "DERNIERS MATCHS"),
                  .size = 34,
                  .place = FromTop(302, 40),
                  .color = GameUi::LinkColor,
                  .align = Align::Left});
    Rect& row = Ui::Group(column, "Historique", FromTop(346, ColumnsHeight - 346));
    if (matches.empty()) {
        GameUi::Text(row, "Vide",
                     {.text = Texts::Get("Profile_NoHistory", "Tes matchs classés et de tournoi s'afficheront ici."),
                      .color = GameUi::Muted});
        return;
    }
    // Derived from the capacity, not from the number of matches, so that the discs keep their size
    // and a short history leaves the right side free.
    constexpr float width = 1.0f / float(ProfileData::HistoryCapacity);
    for (size_t i = 0; i < matches.size() && i < ProfileData::HistoryCapacity; ++i) {
        // The list is stored oldest first: with 5 matches, i = 0 reads index 4 and i = 4 reads
        // index 0. The loop's two limits keep the index in range and the row within its width.
        const MatchData& match = matches[matches.size() - 1 - i];  // the newest first
        // The first team is taken as the player's side, so 2-1 counts as a win and 1-2 as a loss.
        const int difference = match.team1Score - match.team2Score;
        const Color color = difference > 0 ? Won : difference < 0 ? Lost : Drawn;
        const std::string letter = difference > 0   ? Texts::Get("Profile_Win_Short", "V")
                                   : difference < 0 ? Texts::Get("Profile_Loss_Short", "D")
                                                    : Texts::Get("Profile_Draw_Short", "N");
        Rect& cell = Ui::Group(row, "Match", Share(width * float(i), 0, width * float(i + 1), 1));
        Plate& disc = GameUi::Panel(cell, "Pastille", At(Anchor::Top, Vec2(84)), Flat(color, 42));
        GameUi::Title(disc, "Lettre", {.text = letter, .size = 46, .place = Fill(6)});
        GameUi::Text(cell, "Score",
                     {.text = std::to_string(match.team1Score) + "-" + std::to_string(match.team2Score),
                      .size = 36,
                      .place = {{0, 0}, {1, 0}, {0.5f, 0}, {0, 0}, {0, 44}}});
    }
}

// --- the account ---

/// Rebuilds the buttons only when they change, so that none is replaced while it is pressed.
void ProfileWindow::HandleAccountChanged() {
    ShowPortrait();
    // The buttons depend on nothing else in the account, while the portrait above can change with
    // any event.
    if (shownSecured != The<AvatarService>().IsSecured()) ShowActions();
}

void ProfileWindow::ShowActions() {
    GameUi::Clear(*actions);
    // Stored at the moment of drawing, so that HandleAccountChanged compares with what the buttons
    // really show.
    shownSecured = The<AvatarService>().IsSecured();
    const auto add = [&](const char* name, std::string text, Tone tone, float left, float right) -> Button& {
        return GameUi::Button(*actions, name,
                              {.text = std::move(text), .size = 42, .tone = tone, .place = Share(left, 0, right, 1)});
    };
    // The three buttons take 0 to 0.34, 0.355 to 0.665 and 0.68 to 1. The middle place holds
    // either signing out or switching accounts, never both.
    add("Sécuriser", AccountWindow::Title(), shownSecured ? Tone::Teal : Tone::Gold, 0, 0.34f).Clicked.Add(this, [] {
        Windows::Open("account");
    });
    // Without an e-mail address or a Google login, signing out would lose the account, even if no login follows.
    if (shownSecured) {
        auto& signOut = add("Déconnexion", Texts::Get("Profile_SignOut", "SE DÉCONNECTER"), Tone::Teal, 0.355f, 0.665f);
        signOut.AddSibling<DeliberateTaps>();
        signOut.Clicked.Add(this, &ProfileWindow::SignOut);
    } else {
        add("Autre compte", Texts::Get("Start_HaveAccount", "J'AI DÉJÀ UN COMPTE"), Tone::Teal, 0.355f, 0.665f)
            .Clicked.Add(this, [] { Windows::Open("switch-account"); });
    }
    add("Supprimer", ToUpper(Texts::Get("Account_Delete", "Supprimer mon compte")), Tone::Dark, 0.68f, 1)
        .Clicked.Add(this, [] { Windows::Open("delete-account"); });
}

void ProfileWindow::SignOut() {
    // The session ends before the start scene is requested. CloseAll comes last because it closes
    // this window as well.
    The<BackendSession>().Logout();
    Scenes::Load("Start");
    Windows::CloseAll();
}

/// Switches between the Google account's picture and the crest.
Task<> ProfileWindow::ChangePhoto() {
    // Only the photo button is busy, so the rest of the page stays usable, and a second press
    // during the request does nothing.
    const Busy busy(*photo);
    if (!busy) co_return;
    auto& account = The<AvatarService>();
    // An empty address means that the crest is on display, so the press asks for the Google photo;
    // otherwise it removes the current one. The portrait isn't redrawn here: that is left to the
    // account's change event and HandleAccountChanged.
    if (account.CurrentUrl().empty()) {
        const auto result = co_await account.UseGooglePhoto();
        if (result != AvatarService::Result::Success) Toast::Show(AvatarService::Explain(result));
    } else {
        co_await account.Clear();
    }
}

}  // namespace Vorlane
