#include "cups/TournamentWindow.h"

#include <algorithm>

#include "base/Text.h"
#include "base/Texts.h"
#include "cups/CupLook.h"
#include "cups/TournamentTexts.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "online/OnlinePlay.h"
#include "player/CollectionService.h"
#include "player/TournamentService.h"
#include "player/Wallet.h"
#include "ui/Busy.h"
#include "ui/PressScale.h"
#include "ui/RemotePicture.h"
#include "ui/SoundManager.h"
#include "ui/Toast.h"

namespace Vorlane {
namespace {

constexpr float Height = 884, CardWidth = 640, CupWidth = 1180, Gap = 40, Top = 156, Edge = 26;
constexpr Color Fresh = Color::Hex(0x8FE8B8);

struct HeadColors {
    uint32_t top, bottom;
};
constexpr HeadColors League{0x8B62D0, 0x53348F};
constexpr HeadColors Others[] = {{0x2FA898, 0x14695F}, {0xD8843E, 0x9A4A26}, {0x3F8FDC, 0x22549C}};

/// Cup and league stand side by side on every phone, whole.
float WidthOf(const Tournament& tournament, const Rect& page) {
    if (!tournament.cpu_only) return CardWidth;
    return std::min(CupWidth, page.Size().x - 2 * CupLook::Side(page) - Gap - CardWidth);
}

/// The stand that leagues are won on.
void AddPodium(Component& head) {
    Rect& podium = Ui::Group(head, "Podium", At(Anchor::Left, {160, 170}, {62, 0}));
    const auto step = [&](float left, float high, Color color) {
        GameUi::Panel(podium, "Marche", At(Anchor::BottomLeft, {58, high}, {left, 2}),
                      {.top = color,
                       .bottom = color,
                       .edge = color,
                       .radius = 6,
                       .line = 5,
                       .depth = 0,
                       .gloss = 0,
                       .shadow = 0});
    };
    step(2, 56, Color::Hex(0x35C4A2));
    step(100, 42, Color::Hex(0xFF7A4A));
    step(51, 88, Color::Hex(0xF9B432));
    GameUi::Title(
        podium, "Premier",
        {.text = "1", .size = 50, .place = At(Anchor::BottomLeft, {58, 70}, {51, 12}), .color = Color::Hex(0x7B4A12)});
    Ui::Box(
        podium, "Etoile",
        {.place = At(Anchor::Top, {78, 78}, {0, 4}), .sprite = MatchUi::Art("Tournaments/star"), .keepAspect = true});
}

}  // namespace

void TournamentWindow::OnStarted() {
    The<TournamentService>().Changed.Add(this, &TournamentWindow::ShowAll);
    The<Wallet>().Changed.Add(this, &TournamentWindow::ShowMoney);
    Load();
}

void TournamentWindow::Build(Rect& page) {
    shown.clear();
    CupLook::AddFrame(*this, page, Texts::Get("Tournament_Title", "TOURNOIS"));
    const float right = CupLook::Side(page) + CupLook::CrossSize + 66;
    tickets =
        Ui::Amount(page, {.place = At(Anchor::TopRight, {274, 84}, {-right, -34}), .currency = Currency::Tickets});
    coins = Ui::Amount(page, {.place = At(Anchor::TopRight, {290, 84}, {-right - 302, -34})});
    const float high = page.Size().y;
    const float top = CupLook::IsWide(page) ? Top - Edge : (high - Height) / 2 + 20;
    room = Ui::Group(page, "Tournois", FromTop(top, Height + 2 * Edge));
    ShowMoney();
    ShowAll();
}

void TournamentWindow::ShowMoney() {
    if (!coins || !The<Wallet>().Loaded()) return;
    coins->Set(The<Wallet>().BalanceOf(Pay::Pieces));
    tickets->Set(The<Wallet>().BalanceOf(Pay::Billets));
}

Task<> TournamentWindow::Load() {
    if (loading) co_return;
    loading = true;
    ShowAll();
    co_await The<TournamentService>().Refresh().Ended();
    loading = false;
    ShowAll();
}

/// Nothing changes under a finger while the server says the same as before.
void TournamentWindow::ShowAll() {
    if (!room) return;
    const auto& service = The<TournamentService>();
    const std::string state = ToJson(service.Current().tournaments) + confirming +
                              ToJson(The<CollectionService>().Squad()) +
                              (service.Loaded() ? ""
                               : loading        ? "?"
                                                : "!");
    if (state == shown) return;
    shown = state;
    const Vec2 place = row ? row->Where().position : Vec2(0);
    GameUi::Clear(*room);
    clocks.clear();
    if (!service.Loaded()) {
        if (loading) {
            Spinner::Add(*room, 110);
            return;
        }
        GameUi::Text(*room, "Etat",
                     {.text = TournamentService::Explain({Outcome::Offline, {}}),
                      .size = 42,
                      .place = At(Anchor::Centre, {1500, 80}, {0, 90})});
        GameUi::Button(*room, "Reessayer",
                       {.text = Texts::Get("UI_Retry", "RÉESSAYER"), .place = At(Anchor::Centre, {520, 130}, {0, -50})})
            .Clicked.Add(this, [this] { Load(); });
        return;
    }
    if (service.Current().tournaments.empty()) {
        GameUi::Text(
            *room, "Etat",
            {.text = Texts::Get("Tournament_None", "Aucun tournoi pour le moment. Reviens bientôt !"), .size = 42});
        return;
    }
    ScrollView& list = Ui::Scroll(*room, "Defilement", Fill(), false);
    row = list.content;
    const Rect& page = *room->ParentRect();
    const float side = CupLook::Side(page);
    float left = side;
    int index = 0;
    for (const Tournament& tournament : service.Current().tournaments) {
        const float width = WidthOf(tournament, page);
        Rect& spot = Ui::Group(*row, "Place", Place{{0, 0.5f}, {0, 0.5f}, {0, 0.5f}, {left, 0}, {width, Height}});
        spot.AddSibling<CanvasGroup>();
        if (!arrived) spot.AddSibling<PopIn>().delay = 0.05f * float(index++);
        AddCard(tournament, spot);
        left += width + Gap;
    }
    arrived = true;
    row->SetWidth(left - Gap + side);
    row->SetPosition(place);
}

void TournamentWindow::AddCard(const Tournament& tournament, Rect& place) {
    if (tournament.cpu_only) return AddCupCard(tournament, place);
    Rect& card = GameUi::Panel(place, "Tournoi " + tournament.id, Fill(), {.radius = 40}).GetRect();
    const auto& all = The<TournamentService>().Current().tournaments;
    AddHead(tournament, card, int(&tournament - all.data()));
    GameUi::Title(card, "Titre",
                  {.text = ToUpper(TournamentService::Title(tournament)),
                   .size = 50,
                   .place = FromTop(186, 66, 28),
                   .align = Align::Left});
    AddClock(tournament, card, FromTop(256, 56, 28));
    AddRules(tournament, card);
    AddPrizes(tournament, card);
    AddSituation(tournament, card);
    AddAction(tournament, card);
}

void TournamentWindow::AddHead(const Tournament& tournament, Rect& card, int index) {
    const bool league = tournament.format != "knockout" && tournament.format != "challenge";
    const HeadColors colors = league ? League : Others[size_t(index) % std::size(Others)];
    GameUi::Panel(card, "Tete", FromTop(6, 172, 6),
                  {.top = Color::Hex(colors.top),
                   .bottom = Color::Hex(colors.bottom),
                   .radius = 34,
                   .line = 0,
                   .depth = 0,
                   .gloss = 0,
                   .shadow = 0});
    Rect& head = Ui::Group(card, "Image", FromTop(6, 174, 6));
    auto& foot = Ui::Group(head, "Bas", FromBottom(0, 60)).AddSibling<Shade>();  // its lower edge is straight
    foot.top = Lerp(Color::Hex(colors.bottom), Color::Hex(colors.top), 60 / 172.0f);
    foot.bottom = Color::Hex(colors.bottom);
    foot.SetCatchesTouches(false);
    Ui::Box(head, "Trait", {.place = FromBottom(-3, 6), .color = GameUi::Line});
    head.AddSibling<RectMask>();
    auto& rays =
        Ui::Group(head, "Rayons", Place{{0, 0.5f}, {0, 0.5f}, Vec2(0.5f), {142, 0}, Vec2(1300)}).AddSibling<Rays>();
    rays.SetColor(Color(1, 1, 1, 0.22f));
    rays.SetCatchesTouches(false);
    if (league)
        AddPodium(head);
    else
        Ui::Box(head, "Coupe",
                {.place = At(Anchor::Left, {160, 160}, {62, 0}),
                 .sprite = MatchUi::Art("Tournaments/icon_cup"),
                 .keepAspect = true});
    if (!tournament.image_url.empty()) {
        Image& picture = Ui::Box(head, "Illustration", {.sprite = MatchUi::Art("Tournaments/exhibition_champions")});
        picture.AddSibling<AspectFitter>(16 / 9.0f, AspectFitter::EnvelopParent);
        picture.AddSibling<RemotePicture>().Show(tournament.image_url);
    }
    const bool open = tournament.phase == "open", soon = tournament.phase == "upcoming";
    PlateLook phase = CupLook::PillLook(open ? Tone::Green : soon ? Tone::Gold : Tone::Dark);
    CupLook::AddPill(head, TournamentTexts::PhaseName(tournament), At(Anchor::TopRight, {100, 58}, {-14, -18}), phase,
                     open || soon ? Color::Hex(0x16330F) : GameUi::Muted);
    CupLook::AddPill(head, TournamentTexts::FormatName(tournament), At(Anchor::BottomRight, {100, 58}, {-14, 20}),
                     CupLook::PillLook(Tone::Dark), Color::White);
}

/// What the tournament is about, in two lines at most. Returns where the rules below it begin.
float TournamentWindow::AddDescription(const Tournament& tournament, Rect& card) {
    constexpr float Top = 308, Most = 84;
    const std::string description = TournamentService::Description(tournament);
    if (description.empty()) return Top + 14;
    Label& text = GameUi::Text(card, "Description",
                               {.text = description,
                                .size = 34,
                                .color = GameUi::Muted,
                                .align = Align::Left,
                                .wrap = true,
                                .ellipsis = true});
    const float high = std::min(Most, text.PreferredSize(CardWidth - 56).y);
    text.GetRect().Set(FromTop(Top, high, 28));
    return Top + high + 6;
}

/// Small dark chips, as many as fit above the prizes.
void TournamentWindow::AddRules(const Tournament& tournament, Rect& card) {
    constexpr float Wide = CardWidth - 56, Bottom = 516, High = 48, Between = 7;
    const float top = AddDescription(tournament, card);
    const int lines = int((Bottom + Between - top) / (High + Between));
    Rect& rules = Ui::Group(card, "Regles", FromTop(top, Bottom - top, 28));
    float x = 0;
    int line = 0;
    const auto add = [&](const std::string& text) {
        Plate& chip = GameUi::Hollow(rules, text, At(Anchor::TopLeft, {100, High}));
        PlateLook look = chip.Look();
        look.radius = High / 2, look.line = 0;
        chip.SetLook(look);
        Label& label = GameUi::Text(chip, "Texte", {.text = text, .size = 34, .place = Fill(4, 0, 4, 0)});
        const float width = std::min(label.PreferredSize().x + 36, Wide);
        if (x > 0 && x + width > Wide) x = 0, ++line;
        if (line >= lines) {
            chip.Object().Destroy();
            return false;
        }
        chip.GetRect().Set(At(Anchor::TopLeft, {width, High}, {x, -(High + Between) * float(line)}));
        x += width + Between;
        return true;
    };
    for (const std::string& rule : TournamentTexts::Rules(tournament))
        if (!add(rule)) break;
}

void TournamentWindow::AddPrizes(const Tournament& tournament, Rect& card) {
    constexpr size_t Shown = 3;
    constexpr float High = 158;
    Rect& prizes = Ui::Group(card, "Recompenses", FromTop(520, High, 28));
    if (tournament.rewards.empty()) {
        GameUi::Text(
            prizes, "Gloire",
            {.text = Texts::Get("Tournament_NoRewards", "Pour la gloire !"), .size = 40, .color = GameUi::Gold});
        return;
    }
    constexpr uint32_t Metals[] = {0xFFD15C, 0xD8E0E6, 0xE39A5E};
    for (size_t i = 0; i < std::min(Shown, tournament.rewards.size()); ++i) {
        const RankReward& reward = tournament.rewards[i];
        const Color metal = Color::Hex(Metals[i]);
        Place place = Share(float(i) / Shown, 0, float(i + 1) / Shown, 1);
        place.size.x = -12;
        Image& edge = Ui::Box(prizes, "Prix", {.place = place, .color = metal.WithAlpha(0.6f), .radius = 20});
        Rect& tile = Ui::Box(edge, "Fond", {.place = Fill(3), .color = Color::Hex(0x0C2F3A), .radius = 18}).GetRect();
        GameUi::Text(tile, "Rang",
                     {.text = TournamentTexts::Ranks(reward),
                      .size = 36,
                      .smallest = 26,
                      .place = FromTop(6, 46, 6),
                      .color = metal});
        float down = 58;
        if (reward.pieces > 0)
            CupLook::AddMoney(tile, Currency::Coins, reward.pieces, 32,
                              At(Anchor::TopLeft, {120, 42}, {22, -std::exchange(down, down + 48)}));
        if (reward.billets > 0)
            CupLook::AddMoney(tile, Currency::Tickets, reward.billets, 32, At(Anchor::TopLeft, {120, 42}, {22, -down}));
        if (reward.pieces <= 0 && reward.billets <= 0)
            GameUi::Text(tile, "Objets",
                         {.text = Texts::Get("Tournament_Items", "objets"), .size = 34, .place = Fill(6, 10, 6, 56)});
    }
}

void TournamentWindow::AddSituation(const Tournament& tournament, Rect& card) {
    const std::string warning = TournamentTexts::SquadWarning(tournament, The<CollectionService>().Squad());
    GameUi::Text(card, "Situation",
                 {.text = warning.empty() ? TournamentTexts::Standing(tournament) : warning,
                  .size = 36,
                  .smallest = 28,
                  .place = FromBottom(146, 62, 28),
                  .color = GameUi::Gold,
                  .wrap = true});
}

/// What can be done depends on the first of these that holds.
void TournamentWindow::AddAction(const Tournament& t, Rect& card) {
    const bool played = t.joined && t.max_matches > 0 && t.matches >= t.max_matches;
    const bool soon = !t.playable || t.phase == "upcoming", over = t.phase == "ended", confirm = confirming == t.id;
    const bool closed = soon || over || played;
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
    button.SetInteractable(!closed);
    button.Clicked.Add(this, [this, id = t.id] {
        const Tournament* now = The<TournamentService>().Find(id);
        if (!now || !taps.Counts()) return;
        if (now->joined)
            The<OnlinePlay>().Search(id);
        else
            Join(*now);
    });
}

Label& TournamentWindow::AddClock(const Tournament& tournament, Component& parent, Place place) {
    Rect& line = Ui::Group(parent, "Horloge", place);
    Ui::Box(line, "Cadran",
            {.place = At(Anchor::Left, {44, 44}), .sprite = MatchUi::Art("Tournaments/clock"), .keepAspect = true});
    Label& text = GameUi::Text(line, "Temps",
                               {.text = TournamentTexts::TimeLine(tournament, The<TournamentService>().ServerNow()),
                                .size = 38,
                                .smallest = 28,
                                .place = Fill(56, 0, 0, 0),
                                .color = tournament.phase == "open" ? Fresh : GameUi::Muted,
                                .align = Align::Left});
    clocks.push_back({text, tournament.id});
    return text;
}

/// Countdowns go by the second, and what has ended is asked for anew.
void TournamentWindow::OnFrame() {
    FollowRoom();
    if (!confirming.empty() && Time::RealNow() > confirmUntil) {
        confirming.clear();
        ShowAll();
    }
    if (Time::RealNow() < nextClock) return;
    nextClock = Time::RealNow() + 1;
    const auto& service = The<TournamentService>();
    const int64_t now = service.ServerNow();
    for (const Clock& clock : clocks) {
        const Tournament* tournament = service.Find(clock.id);
        if (!clock.text || !tournament) continue;
        clock.text->SetText(TournamentTexts::TimeLine(*tournament, now));
        if (tournament->phase == "open" && tournament->end > 0 && now >= tournament->end && now % 30 == 0) Load();
    }
}

// --- the cup against the computer ---

void TournamentWindow::AddCupCard(const Tournament& cup, Rect& place) {
    Plate& card = GameUi::Panel(place, "Coupe " + cup.id, Fill(-8), {.radius = 48, .golden = true});
    Image& poster = Ui::Box(card, "Affiche", {.place = Fill(19, 30, 19, 19), .color = GameUi::Cell, .radius = 30});
    poster.AddSibling<ShapeMask>();
    const auto picture = cup.image_key.empty() ? nullptr : Resources::Load<Sprite>(cup.image_key);
    constexpr float High = 1010, Cup = 292;  // from the card's left edge to the cup's middle
    Image& image = Ui::Box(poster, "Illustration", {.place = Fill(), .color = GameUi::Cell});
    if (picture) {
        const float wide = High * picture->Size().x / picture->Size().y;
        image.GetRect().Set(At(Anchor::Left, {wide, High}, {Cup - wide / 2, 0}));
        image.SetSprite(picture);
        image.SetColor(Color::White);
    } else if (!cup.image_url.empty()) {
        image.AddSibling<RemotePicture>().Show(cup.image_url);
    }
    const bool open = cup.phase == "open";
    CupLook::AddPill(card, TournamentTexts::PhaseName(cup), At(Anchor::TopLeft, {100, 58}, {40, -44}),
                     CupLook::PillLook(open ? Tone::Green : Tone::Gold), Color::Hex(0x16330F));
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
    fact("formation", "CPU", 226);
    AddClock(cup, facts, FromTop(362, 58, 36));

    const bool again = cup.stage == "champion" || cup.stage == "eliminated";
    Plate& gains = GameUi::Hollow(facts, "Gains", FromTop(462, 156, 22));
    PlateLook look = gains.Look();
    look.radius = 24;
    gains.SetLook(look);
    GameUi::Text(
        gains, "Gain titre",
        {.text = again ? Texts::Get("Cup_ReplayGains", "GAINS MAXIMUM AU REJEU") : Texts::Get("Cup_Maximum", "MAXIMUM"),
         .size = 36,
         .smallest = 28,
         .place = FromTop(12, 48, 16),
         .color = GameUi::Muted});
    Rect& money = Ui::Group(gains, "Montants", At(Anchor::Bottom, {100, 74}, {0, 16}));
    float wide = CupLook::AddMoney(money, Currency::Coins, cup.joined ? cup.available_pieces : cup.total_pieces, 48,
                                   At(Anchor::Left, {100, 74}));
    if (const int billets = cup.joined ? cup.available_billets : cup.total_billets; billets > 0)
        wide +=
            44 + CupLook::AddMoney(money, Currency::Tickets, billets, 48, At(Anchor::Left, {100, 74}, {wide + 44, 0}));
    money.SetWidth(wide);

    auto& button = GameUi::Button(facts, "Action",
                                  {.text = cup.joined ? Texts::Get("Cup_Continue", "VOIR MA COUPE")
                                                      : Texts::Get("Cup_Discover", "PARTICIPER · GRATUIT"),
                                   .size = 44,
                                   .tone = Tone::Gold,
                                   .place = FromBottom(20, 124, 22)});
    button.SetInteractable(cup.phase == "open" || cup.joined);
    button.Clicked.Add(this, [this, id = cup.id] {
        const Tournament* now = The<TournamentService>().Find(id);
        if (now && now->joined)
            Windows::Open("cup", id);
        else if (now && TournamentTexts::IsFree(*now))
            OpenCup(id);
        else if (now && taps.Counts())
            Join(*now);
    });
}

// --- joining ---

/// What costs something is asked twice.
void TournamentWindow::Join(const Tournament& tournament) {
    constexpr float Patience = 8;  // seconds
    if (!TournamentTexts::IsFree(tournament) && confirming != tournament.id) {
        confirming = tournament.id;
        confirmUntil = Time::RealNow() + Patience;
        return ShowAll();
    }
    confirming.clear();
    SendJoin(tournament.id);
}

Task<> TournamentWindow::SendJoin(std::string id) {
    const Busy busy(*room);
    if (!busy) co_return;
    const Outcome outcome = co_await The<TournamentService>().Join(id);
    if (!outcome) {
        Toast::Tell(outcome, TournamentService::Explain(outcome));
        co_return;
    }
    SoundManager::Here().PlaySFX("coin");
    const Tournament* joined = The<TournamentService>().Find(id);
    Toast::Show(Texts::Get("Tournament_Joined", "Inscrit à « {0} » ! À toi de jouer.",
                           {joined ? TournamentService::Title(*joined) : ""}));
}

Task<> TournamentWindow::OpenCup(std::string id) {
    const Busy busy(*room);
    if (!busy) co_return;
    const Outcome outcome = co_await The<TournamentService>().Join(id);
    if (outcome)
        Windows::Open("cup", id);
    else
        Toast::Tell(outcome, TournamentService::Explain(outcome));
}

}  // namespace Vorlane
