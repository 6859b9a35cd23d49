/*
 * Builds the home page from mode cards, a status row and two gift buttons, and keeps it up to
 * date. Build() clears and recreates the content, at the start and after a language change; the
 * Show methods then refresh texts and badges when their services report a change. The status row
 * exists if the ranked or the tournament page can be opened, so code that updates it checks its
 * labels first. OnFrame() runs the tournament's countdown and fades the page towards the state
 * that UpdateVisibility() has chosen.
 */
#include "home/PlayPage.h"

#include <algorithm>

#include "backend/ServerLink.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "home/HomeScreen.h"
#include "home/ModeCard.h"
#include "player/CollectionService.h"
#include "player/RankedService.h"
#include "player/TournamentService.h"
#include "ui/Badges.h"
#include "ui/GameUi.h"
#include "ui/Landmarks.h"
#include "ui/Window.h"

namespace Vorlane {
namespace {

// The left edge leaves room for the gifts, which span 29 to 169.
constexpr float LeftEdge = 188, RightEdge = 38, Gap = 25, GoalWidth = 520;

/// Text keys are made from `key`: Home_Card_Local, Home_Card_LocalHint.
struct Mode {
    // `window` is the name HomeScreen opens, which can differ from `key`: Adventure opens
    // "world_map". `title` and `hint` are the French texts handed to Texts::Get() with the keys.
    const char *key, *picture, *window, *title, *hint;
    uint32_t top, bottom, edge;
    bool closed = false;  // can be opened, but not played yet
};
// The order decides which card a mode gets, and which one becomes the main card if several can be
// played. BuildModes() places exactly five cards, so a further mode also needs a place there.
constexpr Mode Modes[] = {
    {"Ranked", "ranked", "ranked", "MATCH CLASSÉ", "Affronte un joueur de ton niveau", 0x36A9BD, 0x12436B, 0x0A2440},
    {"Local", "local", "local", "MATCH LOCAL", "Contre l'ordinateur ou à deux", 0x2FA898, 0x14695F, 0x0B3F3E},
    {"Friends", "friends", "friends", "AMIS", "Lance un\u00a0défi à un\u00a0ami", 0x3F8FDC, 0x22549C, 0x14305F},
    {"Tournament", "tournament", "tournaments", "TOURNOIS", "Des coupes, des règles, des prix", 0x8B62D0, 0x53348F,
     0x321C5C},
    {"Adventure", "adventure", "world_map", "AVENTURE", "Dix royaumes à découvrir", 0xD8843E, 0x9A4A26, 0x5B2617,
     true}};

/// The mode on each card. The first mode that can be played swaps places with mode 0 to get card 0, the large golden
/// one, so that its button always works.
const Mode& ModeAt(int card) {
    const auto playable = [](const Mode& mode) { return !mode.closed && HomeScreen::CanOpen(mode.window); };
    const auto first = std::ranges::find_if(Modes, playable);
    // If Ranked can't be opened but Local can, `main` is 1: card 0 shows Local, card 1 shows
    // Ranked and the others stay. If nothing can be played, the order is unchanged.
    const int main = first == std::end(Modes) ? 0 : int(first - Modes);
    return Modes[card == 0 ? main : card == main ? 0 : card];
}

/// Adds one mode's card. They appear one after the other, the main one first.
void AddMode(Rect& column, const Place& place, int index) {
    const Mode& mode = ModeAt(index);
    const std::string key = std::string("Home_Card_") + mode.key;
    ModeCard& card = ModeCard::Add(column,
                                   {.name = std::string("Carte ") + mode.key,
                                    .picture = std::string("Home/mode_") + mode.picture,
                                    .title = Texts::Get(key, mode.title),
                                    .hint = Texts::Get(key + "Hint", mode.hint),
                                    .top = Color::Hex(mode.top),
                                    .bottom = Color::Hex(mode.bottom),
                                    .edge = Color::Hex(mode.edge),
                                    .main = index == 0},
                                   place, 0.04f * float(index));
    // Named after the mode's window, not the card's position, so it still marks the right mode
    // after a swap.
    Landmarks::Set(std::string("mode ") + mode.window, {card.Get<Rect>()});
    // `mode` refers to an element of the constant table, so the handler can hold the reference for
    // as long as the card lives.
    card.Chosen.Add(&card, [&mode] { HomeScreen::Open(mode.window); });
    if (mode.closed || !HomeScreen::CanOpen(mode.window)) card.ShowSoon();
}

/// How many ranked wins are left until the player gets the card Ndzima. Empty if they have it, or before the data has
/// loaded.
std::string RankedGoal(bool brief) {
    const auto& ranked = The<RankedService>();
    const int left = WinsForGift - ranked.Current().wins;
    // Reaching the number of wins ends the goal even if the collection doesn't contain the card
    // yet.
    if (!ranked.Loaded() || left < 1 || The<CollectionService>().Current().Has("Ndzima")) return "";
    if (brief)
        return Texts::ChoosePlural(
            Texts::Get("Goal_Ndzima_Brief", "Encore {0} victoire(s) en classé pour Ndzima", {left}));
    // The full text has its own wording for the last win; the brief one leaves singular or plural
    // to ChoosePlural().
    if (left == 1)
        return Texts::Get("Goal_Ndzima_Last", "Plus qu'une victoire en classé pour Ndzima, gardienne épique !");
    return Texts::Get("Goal_Ndzima", "Encore {0} victoires en classé pour Ndzima, gardienne épique", {left});
}

std::string LoadingOrOffline() {
    return The<ServerLink>().Available() ? Texts::Get("Home_Strip_Loading", "…")
                                         : Texts::Get("Home_Strip_Offline", "Hors ligne");
}

// Gives the largest whole unit, rounded down: 90000 seconds are 1 day, 86399 are 23 hours. Less
// than a minute, or a time already past, still shows as 1 minute.
std::string TimeLeft(int64_t seconds) {
    if (seconds >= 86400)
        return Texts::ChoosePlural(Texts::Get("Home_Strip_Days", "{0} j restant(s)", {seconds / 86400}));
    if (seconds >= 3600)
        return Texts::ChoosePlural(Texts::Get("Home_Strip_Hours", "{0} h restante(s)", {seconds / 3600}));
    return Texts::ChoosePlural(
        Texts::Get("Home_Strip_Minutes", "{0} min restante(s)", {std::max<int64_t>(1, seconds / 60)}));
}

/// The open tournament that ends first; those without an end come last.
const Tournament* CurrentTournament() {
    const Tournament* next = nullptr;
    // Counting a missing end as the latest possible one lets such a tournament win only when no
    // open one has an end. Among equal ends the first in the list stays.
    const auto end = [](const Tournament& t) { return t.end > 0 ? t.end : INT64_MAX; };
    for (const Tournament& tournament : The<TournamentService>().Current().tournaments)
        if (tournament.phase == "open" && (!next || end(tournament) < end(*next))) next = &tournament;
    return next;
}

std::string TournamentLine() {
    const auto& service = The<TournamentService>();
    if (!service.Loaded()) return LoadingOrOffline();
    const Tournament* next = CurrentTournament();
    if (!next) return Texts::Get("Home_Strip_NoTournament", "Aucun pour le moment");
    const std::string title = TournamentService::Title(*next);
    // Measured against the server's time, which UpdateTournament() also uses to notice the end.
    return next->end > 0 ? title + "  ·  " + TimeLeft(next->end - service.ServerNow()) : title;
}

struct StatusButton {
    Button& button;
    Image& icon;
    Label &caption, &value;
};

// Caption above, value below, both starting at 146 to clear the icon, which ends at 124. The value
// shows "…" until the caller fills it in.
StatusButton AddStatusButton(Component& row, const char* name, Place place, const std::string& caption,
                             const std::string& icon) {
    Plate& plate = GameUi::Panel(row, name, place, {.radius = 32, .depth = 10});
    auto& button = GameUi::MakeButton(plate);
    Image& sign =
        Ui::Box(plate, "Icone",
                {.place = At(Anchor::Left, {100, 100}, {24, 4}), .sprite = MatchUi::Art(icon), .keepAspect = true});
    Label& heading = GameUi::Text(
        plate, "Intitule",
        {.text = caption, .size = 33, .place = Fill(146, 62, 20, 10), .color = GameUi::Muted, .align = Align::Left});
    Label& value =
        GameUi::Title(plate, "Valeur",
                      {.text = "…", .size = 44, .smallest = 30, .place = Fill(146, 14, 20, 52), .align = Align::Left});
    return {button, sign, heading, value};
}

}  // namespace

void PlayPage::OnCreated() {
    group = AddSibling<CanvasGroup>();
    // Comes before the subscriptions, since ShowBadges() uses the gift buttons without checking
    // for them.
    Build();
    // Texts are looked up while building, so a new language needs a rebuild.
    Texts::LanguageChanged().Add(this, &PlayPage::Build);
    Badges::Changed().Add(this, &PlayPage::ShowBadges);
    Windows::Changed().Add(this, &PlayPage::UpdateVisibility);
    The<RankedService>().Changed.Add(this, &PlayPage::ShowRank);
    // Both lines tell "loading" from "offline" as long as their data is missing.
    The<ServerLink>().AvailabilityChanged.Add(this, [this](bool) {
        ShowRank();
        ShowTournament();
    });
    The<TournamentService>().Changed.Add(this, &PlayPage::ShowTournament);
}

void PlayPage::Build() {
    GameUi::Clear(*this);
    const bool hasStatus = HomeScreen::CanOpen("ranked") || HomeScreen::CanOpen("tournaments");
    if (hasStatus) BuildStatus();
    // The status row ends 276 below the page's top, which leaves 20 above the cards. Without it
    // they move up to 172.
    const float top = hasStatus ? 296 : 172;
    BuildModes(top);
    daily = AddGift("daily", "daily_reward", top + 26);
    wheel = AddGift("wheel", "lucky_wheel", top + 214);
    // The new columns have no place yet, and no change of size may follow to give them one.
    Arrange();
    ShowBadges();
}

void PlayPage::ShowBadges() {
    GameUi::Badge(*daily, Badges::Of("daily"), {-10, -14});
    GameUi::Badge(*wheel, Badges::Of("wheel"), {-10, -14});
}

/// The player's rank and the current tournament, above the modes.
void PlayPage::BuildStatus() {
    Rect& row =
        Ui::Group(*this, "Bandeau",
                  Place{{0, 1}, {1, 1}, {0.5f, 1}, {(LeftEdge - RightEdge) / 2, -154}, {-LeftEdge - RightEdge, 122}});
    Place half = Share(0, 0, 0.5f, 1);
    // Both halves give up 12.5 at the middle and keep their outer edges, which makes a gap of 25
    // between them.
    half.size.x = -Gap / 2, half.position.x = -Gap / 4;
    auto ranked = AddStatusButton(row, "Rang", half, Texts::Get("Home_Strip_Rank", "TON RANG"), "Home/mode_ranked");
    ranked.button.Clicked.Add(this, [] { HomeScreen::Open("ranked"); });
    rank = ranked.value, rankCaption = ranked.caption, division = ranked.icon;
    // Stays empty until ArrangeGoal() finds that the page is wide enough for it.
    goal = GameUi::Text(ranked.button, "But",
                        {.size = 32,
                         .place = Place{{1, 0}, {1, 1}, {1, 0.5f}, {-26, 4}, {GoalWidth, -18}},
                         .color = GameUi::Gold,
                         .align = Align::Right,
                         .wrap = true});
    half = Share(0.5f, 0, 1, 1);
    half.size.x = -Gap / 2, half.position.x = Gap / 4;
    auto tournament = AddStatusButton(row, "Tournoi", half, Texts::Get("Home_Strip_Tournament", "TOURNOI DU MOMENT"),
                                      "Home/mode_tournament");
    tournament.button.Clicked.Add(this, [] { HomeScreen::Open("tournaments"); });
    cup = tournament.value;
    // Filled in at once: after a language change the data may already be there, with no further
    // event to show it.
    ShowRank();
    ShowTournament();
}

void PlayPage::ShowTournament() {
    if (cup) cup->SetText(ToUpper(TournamentLine()));
}

/// Updates the remaining time. After the tournament's end, asks the server for the next one.
void PlayPage::UpdateTournament() {
    constexpr float updateSeconds = 1, refreshSeconds = 30;
    // OnFrame() calls this on each frame; the text changes at most once a second.
    if (!cup || Time::RealNow() < nextTimeUpdate) return;
    nextTimeUpdate = Time::RealNow() + updateSeconds;
    ShowTournament();
    auto& service = The<TournamentService>();
    const Tournament* shown = CurrentTournament();
    // Goes on only if the shown tournament has an end and has reached it. It stays the current one
    // until new data arrives, so requests are kept 30 seconds apart.
    if (!shown || shown->end <= 0 || service.ServerNow() < shown->end || Time::RealNow() < nextRefresh) return;
    nextRefresh = Time::RealNow() + refreshSeconds;
    service.Refresh();
}

void PlayPage::ShowRank() {
    if (!rank) return;
    const auto& service = The<RankedService>();
    if (!service.Loaded()) return rank->SetText(ToUpper(LoadingOrOffline()));
    const RankedProfile& profile = service.Current();
    const std::string key = DivisionOf(profile.rating);
    std::string text = Division::Name(key) + "  ·  " + std::to_string(profile.rating) + " Elo";
    // Players without a place on the ranking have no positive rank, so that part is left out.
    if (profile.rank > 0) text += "  ·  #" + std::to_string(profile.rank);
    rank->SetText(ToUpper(text));
    rank->SetColor(Division::ColorOf(key));
    // The wins may have changed too, and Arrange() also renews the goal's text.
    Arrange();
    // If there is no emblem for the division, the present picture stays.
    if (auto emblem = Resources::Load<Sprite>(Division::Icon(key))) division->SetSprite(emblem);
}

void PlayPage::BuildModes(float top) {
    Rect& modes = Ui::Group(*this, "Modes", Fill(LeftEdge, 240, RightEdge, top));
    left = Ui::Group(modes, "Gauche"), middle = Ui::Group(modes, "Milieu"), right = Ui::Group(modes, "Droite");
    Place upper = Share(0, 0.5f, 1, 1), lower = Share(0, 0, 1, 0.5f);
    // The upper and lower cards share the gap as the status buttons do, here vertically.
    upper.size.y = lower.size.y = -Gap / 2;
    upper.position.y = Gap / 4, lower.position.y = -Gap / 4;
    AddMode(*middle, Fill(), 0);
    AddMode(*left, upper, 1);
    AddMode(*left, lower, 2);
    AddMode(*right, upper, 3);
    AddMode(*right, lower, 4);
}

// `down` is the distance from the page's top to the picture's upper edge. The handler keeps the
// pointer `window`, so pass a string literal or another string that outlives the button.
Button& PlayPage::AddGift(const char* window, const char* picture, float down) {
    Image& image = Ui::Box(*this, picture,
                           {.place = Place{{0, 1}, {0, 1}, {0.5f, 0.5f}, {99, -down - 70}, {140, 140}},
                            .sprite = MatchUi::Art(picture),
                            .keepAspect = true});
    auto& button = GameUi::MakeButton(image);
    button.Clicked.Add(this, [window] { HomeScreen::Open(window); });
    return button;
}

void PlayPage::Arrange() {
    // The size can change before BuildModes() has run. `right` is assigned last, so all three
    // columns exist once it is set.
    if (!right) return;
    const Vec2 size = Get<Rect>()->Size();
    if (goal) ArrangeGoal(size.x > 2200);
    // At 2400 x 1080 the side columns take 30.5% each and leave 39% for the main card; on squarer
    // pages it gets 42%.
    const float side = size.x > 1.6f * size.y ? 0.305f : 0.29f;
    left->Set(Share(0, 0, side, 1));
    right->Set(Share(1 - side, 0, 1, 1));
    Place centre = Share(side, 0, 1 - side, 1);
    centre.size.x = -2 * Gap;
    middle->Set(centre);
}

/// Shows the ranked goal beside the rank, or in short form above it.
void PlayPage::ArrangeGoal(bool beside) {
    const std::string full = RankedGoal(false), brief = beside ? "" : RankedGoal(true);
    goal->SetText(beside ? full : "");
    // Must follow SetText(), as it asks whether the goal is shown. The goal takes 520 plus 26 to
    // its right, so a margin of 566 keeps 20 between it and the rank.
    rank->GetRect().Set(Fill(146, 14, goal->Text().empty() ? 20 : GoalWidth + 46, 52));
    // The usual caption has to be restored here, for instance when the goal is reached or the page
    // becomes wide.
    rankCaption->SetText(brief.empty() ? Texts::Get("Home_Strip_Rank", "TON RANG") : brief);
    rankCaption->SetColor(brief.empty() ? GameUi::Muted : GameUi::Gold);
}

void PlayPage::UpdateVisibility() {
    bool covered = Windows::Page() != nullptr;
    // A window below the header's layer covers the page even if it isn't a page itself. One above
    // that layer leaves the page visible.
    if (const Window* top = Windows::Top()) covered |= top->Get<Canvas>()->Order() < Layers::Header;
    visible = !covered;
    group->SetBlocksTouches(visible);
    // OnFrame() switches the page off after fading out, so it has to be active again before it can
    // fade in.
    if (visible) Object().SetActive(true);
}

/// Fades out as fast as windows close.
void PlayPage::OnFrame() {
    constexpr float seconds = 0.12f;
    // Before the early return below, as the countdown must go on when no fade is running.
    UpdateTournament();
    // The exact comparison works because Clamp01() ends the fade at precisely 0 or 1. At 60 frames
    // a second a step is about 0.14, so a full fade takes 8 frames.
    if (group->Alpha() == float(visible)) return;
    const float step = Time::RealDelta() / seconds;
    group->SetAlpha(Clamp01(group->Alpha() + (visible ? step : -step)));
    if (group->Alpha() <= 0) Object().SetActive(false);
}

}  // namespace Vorlane
