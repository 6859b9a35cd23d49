/*
 * Shows the tournaments as a row of cards that scrolls sideways, keeps their countdowns running
 * and lets the player join. Load refreshes the service's data, and ShowAll rebuilds the cards
 * whenever the string that describes their content differs from the last one. Buttons keep only a
 * tournament's id and look it up again when tapped, since the data may have changed meanwhile. A
 * paid entry passes through `confirming`, which Join sets and OnFrame lets expire. Cups against
 * the computer get a wider card and a window of their own.
 */
#include "cups/TournamentWindow.h"

#include <algorithm>

#include "base/Text.h"
#include "base/Texts.h"
#include "cups/CupLook.h"
#include "cups/TournamentCard.h"
#include "cups/TournamentTexts.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/ui/QuickTaps.h"
#include "online/OnlinePlay.h"
#include "player/CollectionService.h"
#include "player/TournamentService.h"
#include "player/Wallet.h"
#include "ui/Busy.h"
#include "ui/MotionAndSound.h"
#include "ui/PopIn.h"
#include "ui/RemotePicture.h"
#include "ui/Toast.h"

namespace Vorlane {
namespace {

// Edge is the room kept above and below the cards within their area, which is thus 884 + 2 × 26 =
// 936 high.
constexpr float CardHeight = 884, CupWidth = 1180, Gap = 40, Top = 156, Edge = 26;
constexpr Color OpenColor = Color::Hex(0x8FE8B8);

/// A cup's card takes the width that one league's card leaves, so that both fit on every phone.
float WidthOf(const Tournament& tournament, const Rect& page) {
    if (!tournament.cpu_only) return TournamentCard::Width;
    // With side margins of 60, a page 1800 wide leaves 1800 - 120 - 40 - 640 = 1000 for the cup.
    // At 2400 it would be 1600, so the cap of 1180 applies.
    return std::min(CupWidth, page.Size().x - 2 * CupLook::SideMargin(page) - Gap - TournamentCard::Width);
}

/// What the player can still win in the cup.
void AddCupGains(const Tournament& cup, Rect& facts) {
    const bool again = TournamentTexts::IsCupOver(cup);
    Plate& gains = GameUi::Hollow(facts, "Gains", FromTop(462, 156, 22), 24);
    GameUi::Text(
        gains, "Gain titre",
        {.text = again ? Texts::Get("Cup_ReplayGains", "GAINS MAXIMUM AU REJEU") : Texts::Get("Cup_Maximum", "MAXIMUM"),
         .size = 36,
         .smallest = 28,
         .place = FromTop(12, 48, 16),
         .color = GameUi::Muted});
    Rect& money = Ui::Group(gains, "Montants", At(Anchor::Bottom, {100, 74}, {0, 16}));
    // Before joining, the cup's totals are shown; afterwards, what is still available to this
    // player.
    float wide = CupLook::AddMoney(money, Currency::Pieces, cup.joined ? cup.available_pieces : cup.total_pieces, 48,
                                   At(Anchor::Left, {100, 74}));
    // The second amount starts 44 after the first: if that is 200 wide, it begins at 244. The call
    // reads `wide` before the sum is stored. Without billets, nothing is added.
    if (const int billets = cup.joined ? cup.available_billets : cup.total_billets; billets > 0)
        wide +=
            44 + CupLook::AddMoney(money, Currency::Billets, billets, 48, At(Anchor::Left, {100, 74}, {wide + 44, 0}));
    // The full width is known only now, and the group needs it to keep the amounts centred as a
    // whole.
    money.SetWidth(wide);
}

/// No method of the window, so that a refusal is shown even if the player has closed it.
Task<Outcome> JoinOrExplain(std::string id) {
    // The id is taken by value because the coroutine outlives the call, and the caller's string
    // may be gone by the time it resumes.
    const Outcome outcome = co_await The<TournamentService>().Join(std::move(id));
    Toast::ShowFailure(outcome, TournamentService::Explain(outcome));
    co_return outcome;
}

}  // namespace

void TournamentWindow::OnStarted() {
    // Both listeners are in place before Load, so the changes it brings are not missed.
    The<TournamentService>().Changed.Add(this, &TournamentWindow::ShowAll);
    The<Wallet>().Changed.Add(this, &TournamentWindow::ShowMoney);
    Load();
    // If the data is already there, the cup opens without waiting for the refresh. Otherwise Load
    // tries again when it ends.
    OpenWantedCup();
}

void TournamentWindow::OpenWantedCup() {
    const Tournament* wanted = The<TournamentService>().Find(Subject());
    // When the tournament isn't known yet or another window is on top, the flag stays unset, so
    // the next finished Load tries again.
    if (cupOpened || !wanted || Windows::Top() != this) return;
    // Set for leagues too. Without it, closing the cup would bring the focus back, OnFocus would
    // load, and the cup would open again.
    cupOpened = true;
    if (wanted->cpu_only) Windows::Open("cup", wanted->id);
}

void TournamentWindow::Build(Rect& page) {
    // The page is new and empty. With the old state kept, ShowAll would find nothing changed and
    // add no cards.
    shownState.clear();
    CupLook::AddFrame(*this, page, Texts::Get("Tournament_Title", "TOURNOIS"));
    // The amounts are placed from the right edge, past the closing cross. The coins lie another
    // 302 to the left: 274 for the tickets' width and a gap of 28.
    const float right = CupLook::SideMargin(page) + CupLook::CrossSize + 66;
    tickets =
        Ui::Amount(page, {.place = At(Anchor::TopRight, {274, 84}, {-right, -34}), .currency = Currency::Billets});
    coins = Ui::Amount(page, {.place = At(Anchor::TopRight, {290, 84}, {-right - 302, -34})});
    const float high = page.Size().y;
    // On a wide page the area starts at 156 - 26 = 130, so that the cards, centred in it, start at
    // Top. Otherwise it follows the page's height: 1440 gives (1440 - 884) / 2 + 20 = 298.
    const float top = CupLook::IsWide(page) ? Top - Edge : (high - CardHeight) / 2 + 20;
    cardArea = Ui::Group(page, "Tournois", FromTop(top, CardHeight + 2 * Edge));
    ShowMoney();
    ShowAll();
}

void TournamentWindow::ShowMoney() {
    // The wallet may report a change before the page is built. Both amounts are created together,
    // so testing one is enough.
    if (!coins || !The<Wallet>().Loaded()) return;
    coins->Set(The<Wallet>().BalanceOf(Pay::Pieces));
    tickets->Set(The<Wallet>().BalanceOf(Pay::Billets));
}

Task<> TournamentWindow::Load() {
    // Starting, regaining the focus, retrying and an ended countdown all load; while one refresh
    // runs, the others return at once.
    if (loading) co_return;
    loading = true;
    ShowAll();
    co_await The<TournamentService>().Refresh().Ended();
    // Must be reset before ShowAll, or a failed first load would leave the spinner up instead of
    // the retry button.
    loading = false;
    ShowAll();
    OpenWantedCup();
}

Task<> TournamentWindow::Retry() {
    // Only a retry that the player asked for reports its failure in a toast; the other loads leave
    // it to the text on the page.
    co_await Load();
    if (!The<TournamentService>().Loaded()) Toast::ShowFailure({Outcome::Offline, {}});
}

/// Rebuilds the cards only when the data has changed, so that no button is replaced while it is pressed.
void TournamentWindow::ShowAll() {
    if (!cardArea) return;
    const auto& service = The<TournamentService>();
    const char* const status = service.Loaded() ? "loaded" : loading ? "loading" : "failed";
    // Has to contain everything the cards depend on, since a change missing here would not be
    // drawn. Countdowns are left out on purpose: OnFrame updates them in place, without a rebuild
    // each second.
    const std::string state =
        ToJson(service.Current().tournaments) + confirming + ToJson(The<CollectionService>().Squad()) + status;
    if (state == shownState) return;
    shownState = state;
    // Read before the area is cleared, because the row goes with it.
    const Vec2 position = row ? row->Where().position : Vec2(0);
    GameUi::Clear(*cardArea);
    // These entries belong to the removed labels; AddClock fills the list again.
    clocks.clear();
    // Data loaded earlier stays visible during a refresh, so the spinner appears only while there
    // is nothing to show.
    if (!service.Loaded() && loading)
        Spinner::Add(*cardArea, 110);
    else if (!service.Loaded())
        AddRetry();
    else if (service.Current().tournaments.empty())
        GameUi::Text(
            *cardArea, "Etat",
            {.text = Texts::Get("Tournament_None", "Aucun tournoi pour le moment. Reviens bientôt !"), .size = 42});
    else
        AddCards(position);
}

void TournamentWindow::AddRetry() {
    GameUi::Text(*cardArea, "Etat",
                 {.text = TournamentService::Explain({Outcome::Offline, {}}),
                  .size = 42,
                  .place = At(Anchor::Centre, {1500, 80}, {0, 90})});
    GameUi::Button(*cardArea, "Reessayer",
                   {.text = Texts::Get("UI_Retry", "RÉESSAYER"), .place = At(Anchor::Centre, {520, 130}, {0, -50})})
        .Clicked.Add(this, &TournamentWindow::Retry);
}

/// `position` is the previous scroll position.
void TournamentWindow::AddCards(Vec2 position) {
    ScrollView& list = Ui::Scroll(*cardArea, "Defilement", Fill(), false);
    row = list.content;
    const Rect& page = *cardArea->ParentRect();
    const float side = CupLook::SideMargin(page);
    const auto& tournaments = The<TournamentService>().Current().tournaments;
    // Each card adds its width and a gap, so starting at minus one gap leaves gaps only between
    // cards: two of 640 make -40 + 680 + 680 = 1320.
    float wide = -Gap;
    for (const Tournament& tournament : tournaments) wide += WidthOf(tournament, page) + Gap;
    // A row that fits is centred: 1320 on a page of 2400 starts at 540. A longer one starts at the
    // side margin and scrolls.
    float left = std::max(side, (page.Size().x - wide) / 2);
    int index = 0;
    for (const Tournament& tournament : tournaments) {
        const float width = WidthOf(tournament, page);
        Rect& spot = Ui::Group(*row, "Place", Place{{0, 0.5f}, {0, 0.5f}, {0, 0.5f}, {left, 0}, {width, CardHeight}});
        spot.AddSibling<CanvasGroup>();
        // The cards pop in one after the other, 0.05 s apart, but only the first time. Otherwise
        // each rebuild, even for a confirmation, would replay it.
        if (!cardsAppeared) spot.AddSibling<PopIn>().delay = 0.05f * float(index++);
        AddCard(tournament, spot);
        left += width + Gap;
    }
    cardsAppeared = true;
    // `left` is now one gap past the last card; that gap is replaced by the side margin.
    row->SetWidth(left - Gap + side);
    row->SetPosition(position);
}

void TournamentWindow::AddCard(const Tournament& tournament, Rect& place) {
    if (tournament.cpu_only) return AddCupCard(tournament, place);
    Rect& card = GameUi::Panel(place, "Tournoi " + tournament.id, Fill(), {.radius = 40}).GetRect();
    const auto& all = The<TournamentService>().Current().tournaments;
    // The index is the distance from the vector's first element, so `tournament` must be a
    // reference into that vector, as AddCards passes it. A copy would give a meaningless number.
    TournamentCard::AddContent(tournament, int(&tournament - all.data()), card);
    AddClock(tournament, card, FromTop(256, 56, 28));
    AddAction(tournament, card);
}

/// The order of the conditions matters: the first that holds decides the button's text.
void TournamentWindow::AddAction(const Tournament& t, Rect& card) {
    // A limit of 0 means any number of matches.
    const bool played = t.joined && t.max_matches > 0 && t.matches >= t.max_matches;
    const bool soon = !t.playable || t.phase == "upcoming", over = t.phase == "ended", confirm = confirming == t.id;
    const bool closed = soon || over || played;
    // An ended tournament says so even if all matches were played, and a player who has joined is
    // never asked to confirm.
    const std::string caption = soon                         ? Texts::Get("Shop_Soon", "BIENTÔT")
                                : over                       ? Texts::Get("Tournament_EndedButton", "TERMINÉ")
                                : played                     ? Texts::Get("Tournament_AllPlayed", "MATCHS JOUÉS")
                                : t.joined                   ? Texts::Get("Tournament_Play", "JOUER")
                                : confirm                    ? Texts::Get("Shop_Confirm", "CONFIRMER ?")
                                : TournamentTexts::IsFree(t) ? Texts::Get("Tournament_Join", "S'INSCRIRE")
                                                             : Texts::Get("Tournament_JoinPaid", "S'INSCRIRE · {0}",
                                                                          {TournamentTexts::EntryShort(t.entry)});
    auto& button = GameUi::Button(card, "Action",
                                  {.text = caption,
                                   .size = 60,
                                   .tone = closed                 ? Tone::Dark
                                           : confirm && !t.joined ? Tone::Gold
                                                                  : Tone::Teal,
                                   .place = FromBottom(26, 118, 26),
                                   .tags = true});
    button.AddSibling<DeliberateTaps>();
    button.SetInteractable(!closed);
    // Captures the id, not the tournament, because a refresh can replace the data while the button
    // stays. Whether the tap joins or searches for a match depends on the data at that moment.
    button.Clicked.Add(this, [this, id = t.id] {
        const Tournament* now = The<TournamentService>().Find(id);
        if (!now) return;
        if (!now->joined) return Join(*now);
        Toast::Hide();  // "À toi de jouer." would cover the search
        The<OnlinePlay>().Search(id);
    });
}

void TournamentWindow::AddClock(const Tournament& tournament, Component& parent, Place place) {
    Rect& line = Ui::Group(parent, "Horloge", place);
    Ui::Box(line, "Cadran",
            {.place = At(Anchor::Left, {44, 44}), .sprite = MatchUi::Art("Tournaments/clock"), .keepAspect = true});
    Label& text = GameUi::Text(line, "Temps",
                               {.text = TournamentTexts::TimeLine(tournament, The<TournamentService>().ServerNow()),
                                .size = 38,
                                .smallest = 28,
                                .place = Fill(56, 0, 0, 0),
                                .color = tournament.phase == "open" ? OpenColor : GameUi::Muted,
                                .align = Align::Left});
    // Registers the label with its id, so that OnFrame can find the tournament's current data.
    clocks.push_back({text, tournament.id});
}

/// Updates the countdowns every second. When a tournament has ended, reloads every 30 s until the server says so too.
void TournamentWindow::OnFrame() {
    RebuildOnResize();
    // The confirmation expires here. As `confirming` is part of the state string, ShowAll then
    // restores the normal caption.
    if (!confirming.empty() && Time::RealNow() > confirmUntil) {
        confirming.clear();
        ShowAll();
    }
    if (Time::RealNow() < nextUpdate) return;
    nextUpdate = Time::RealNow() + 1;
    const auto& service = The<TournamentService>();
    const int64_t now = service.ServerNow();
    bool ended = false;
    for (const Clock& clock : clocks) {
        const Tournament* tournament = service.Find(clock.id);
        // The label or the tournament can be gone by now.
        if (!clock.text || !tournament) continue;
        clock.text->SetText(TournamentTexts::TimeLine(*tournament, now));
        // The end has passed by the server's time, but the loaded phase is still open. An end of 0
        // is no end and never triggers a reload.
        ended |= tournament->phase == "open" && tournament->end > 0 && now >= tournament->end;
    }
    // `nextReload` starts at 0, so the first reload comes at once and the next ones at least 30 s
    // apart.
    if (!ended || Time::RealNow() < nextReload) return;
    nextReload = Time::RealNow() + 30;
    Load();  // last, because it may replace `clocks`
}

// --- the cup against the computer ---

void TournamentWindow::AddCupCard(const Tournament& cup, Rect& place) {
    Plate& card = GameUi::Panel(place, "Coupe " + cup.id, Fill(-8), {.radius = 48, .golden = true});
    Image& poster = Ui::Box(card, "Affiche", {.place = Fill(19, 30, 19, 19), .color = GameUi::Cell, .radius = 30});
    // The illustration is 1010 high, more than the card's 884, so it has to be cut to the poster's
    // shape.
    poster.AddSibling<ShapeMask>();
    // A picture from the resources comes first, then one from the web address. With neither, the
    // plain cell colour remains.
    const auto picture = cup.image_key.empty() ? nullptr : Resources::Load<Sprite>(cup.image_key);
    constexpr float High = 1010, Cup = 292;  // from the card's left edge to the cup's middle
    Image& image = Ui::Box(poster, "Illustration", {.place = Fill(), .color = GameUi::Cell});
    if (picture) {
        // Keeps the picture's proportions and moves it so that its middle lies at 292: at 2:1 it
        // is 2020 wide and starts at 292 - 1010 = -718.
        const float wide = High * picture->Size().x / picture->Size().y;
        image.GetRect().Set(At(Anchor::Left, {wide, High}, {Cup - wide / 2, 0}));
        image.SetSprite(picture);
        image.SetColor(Color::White);
    } else if (!cup.image_url.empty()) {
        image.AddSibling<RemotePicture>().Show(cup.image_url);
    }
    const bool open = cup.phase == "open";
    CupLook::AddBadge(card, TournamentTexts::PhaseName(cup), At(Anchor::TopLeft, {100, 58}, {40, -44}),
                      CupLook::BadgeLook(open ? Tone::Green : Tone::Gold), Color::Hex(0x16330F));
    PlateLook look;
    look.top.a = look.bottom.a = 0.95f;
    look.radius = 36, look.depth = 0;
    AddCupFacts(
        cup,
        GameUi::Panel(card, "Informations", Place{{1, 0}, {1, 1}, {1, 0.5f}, {-26, 5}, {560, -74}}, look).GetRect());
}

void TournamentWindow::AddCupFacts(const Tournament& cup, Rect& facts) {
    GameUi::Title(facts, "Titre",
                  {.text = ToUpper(TournamentService::Title(cup)),
                   .size = 66,
                   .place = FromTop(22, 226, 32),
                   .color = GameUi::Gold,
                   .align = Align::Left,
                   .wrap = true});
    // Adds an icon 62 wide and its text, which starts 76 from `left` and so leaves a gap of 14.
    const auto fact = [&](const char* icon, const std::string& text, float left) {
        Ui::Box(facts, "Logo",
                {.place = At(Anchor::TopLeft, {62, 62}, {left, -278}),
                 .sprite = MatchUi::Art(std::string("Tournaments/icon_") + icon),
                 .keepAspect = true});
        GameUi::Title(facts, "Fait",
                      {.text = text,
                       .size = 44,
                       .place = At(Anchor::TopLeft, {130, 62}, {left + 76, -278}),
                       .align = Align::Left});
    };
    fact("teams", std::to_string(cup.participants), 34);
    // Fixed text, since AddCard sends only tournaments with `cpu_only` here.
    fact("formation", "CPU", 226);
    AddClock(cup, facts, FromTop(362, 58, 36));

    AddCupGains(cup, facts);
    AddCupAction(cup, facts);
}

void TournamentWindow::AddCupAction(const Tournament& cup, Rect& facts) {
    auto& button = GameUi::Button(facts, "Action",
                                  {.text = cup.joined ? Texts::Get("Cup_Continue", "VOIR MA COUPE")
                                                      : Texts::Get("Cup_Discover", "PARTICIPER · GRATUIT"),
                                   .size = 44,
                                   .tone = Tone::Gold,
                                   .place = FromBottom(20, 124, 22)});
    // Only the tap that enters the cup is guarded; opening a cup already joined commits the player
    // to nothing.
    if (!cup.joined) button.AddSibling<DeliberateTaps>();
    // Someone who has joined can still look at the cup after it has closed.
    button.SetInteractable(cup.phase == "open" || cup.joined);
    // A joined cup opens directly, a free one is joined and then opened, and one with a fee goes
    // through Join for its confirmation.
    button.Clicked.Add(this, [this, id = cup.id] {
        const Tournament* now = The<TournamentService>().Find(id);
        if (now && now->joined)
            Windows::Open("cup", id);
        else if (now && TournamentTexts::IsFree(*now))
            OpenCup(id);
        else if (now)
            Join(*now);
    });
}

// --- joining ---

/// An entry fee needs a second tap within eight seconds.
void TournamentWindow::Join(const Tournament& tournament) {
    constexpr float ConfirmSeconds = 8;
    // The first tap only stores the id and redraws the button; the second finds the same id and
    // goes on. Tapping another paid tournament moves the confirmation there, so a single one waits
    // at a time.
    if (!TournamentTexts::IsFree(tournament) && confirming != tournament.id) {
        confirming = tournament.id;
        confirmUntil = Time::RealNow() + ConfirmSeconds;
        return ShowAll();
    }
    // Cleared before sending, so that after a refusal a new attempt has to be confirmed again.
    confirming.clear();
    SendJoin(tournament.id);
}

Task<> TournamentWindow::SendJoin(std::string id) {
    // Lives until the coroutine ends, so it also covers the wait for the server. If it tests
    // false, nothing is sent.
    const Busy busy(*cardArea);
    if (!busy) co_return;
    if (!co_await JoinOrExplain(id)) co_return;
    PlaySound("coin");
    // Looked up after the wait, since joining may have replaced the data. If the tournament is
    // gone, the title stays empty.
    const Tournament* joined = The<TournamentService>().Find(id);
    Toast::Show(Texts::Get("Tournament_Joined", "Inscrit à « {0} » ! À toi de jouer.",
                           {joined ? TournamentService::Title(*joined) : ""}));
}

Task<> TournamentWindow::OpenCup(std::string id) {
    const Busy busy(*cardArea);
    if (!busy) co_return;
    // Here the cup's window takes the place of SendJoin's sound and toast. After a refusal the
    // player stays on the list, with the reason shown by JoinOrExplain.
    if (co_await JoinOrExplain(id)) Windows::Open("cup", id);
}

}  // namespace Vorlane
