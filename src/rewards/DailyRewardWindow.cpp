/*
 * Shows the daily gift and the seven-day calendar, and lets the player claim what is pending. Data
 * comes from RewardService: Refresh() asks for it, and each change leads to Render(), which
 * updates the message line and rebuilds the gift panel and the week only when the state they show
 * differs from the last one. Claim() sets `claiming` for its whole run, celebration included;
 * meanwhile the window can't be closed by its button and Refresh() does nothing. Build() creates
 * the fixed parts and forgets the shown state, so it must run before Render() can draw anything.
 */
#include "rewards/DailyRewardWindow.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"
#include "base/Texts.h"
#include "engine/Time.h"
#include "player/RewardService.h"
#include "player/Wallet.h"
#include "rewards/RewardPart.h"
#include "rewards/RewardWindow.h"
#include "ui/Amount.h"
#include "ui/Countdown.h"
#include "ui/GameUi.h"
#include "ui/MotionAndSound.h"
#include "ui/Sparks.h"
#include "ui/TreasureLight.h"

namespace Vorlane {
namespace {

constexpr float GiftTop = 204, GiftHeight = 330, WeekTop = 568, Gap = 18;
constexpr Color Warm = Color::Hex(0xFFB860);

/// The day in the series of seven; 0 until the server has told it.
int CurrentDay() {
    // A day outside 1 to 7 also counts as unknown, so callers may treat any other value as a real
    // day with `daily` present.
    const auto& daily = The<RewardService>().Current().daily;
    return daily && daily->day >= 1 && daily->day <= 7 ? daily->day : 0;
}

bool Includes(const std::optional<std::vector<int>>& days, int day) {
    // A list that the server left out counts as empty.
    return days && std::ranges::find(*days, day) != days->end();
}

PlateLook DayLook(bool received, bool chosen, bool grand) {
    PlateLook look{.radius = 34, .depth = 10, .gloss = 0, .shadow = 0.3f, .golden = chosen || grand};
    auto face = [&](uint32_t top, uint32_t bottom) { look.top = Color::Hex(top), look.bottom = Color::Hex(bottom); };
    // The order decides when several apply: a received day is dark even if it is the seventh, and
    // the seventh keeps its violet even when it can be claimed. The golden border is independent
    // of this.
    if (received)
        face(0x1C4651, 0x13343D);
    else if (grand)
        face(0x9D5FD8, 0x582B98);
    else if (chosen)
        face(0x4DB6B0, 0x2B7B80);
    else
        face(0x2B7583, 0x184D5B);
    return look;
}

/// Rays that are clipped at the tile's border.
void AddRays(Plate& tile) {
    Rect& inside = Ui::Group(tile, "Lumiere", Fill(20, 30, 20, 20));
    inside.AddSibling<RectMask>();
    // The rays are larger than their group on every side, so they fill it to the edge; the mask
    // cuts off the rest, which would otherwise cover neighbouring tiles.
    auto& rays = Ui::Group(inside, "Rayons", Share(-0.6f, -0.5f, 1.6f, 1.6f)).AddSibling<Rays>();
    rays.turning = 0;
    rays.SetColor(Color(1, 0.95f, 0.8f, 0.34f));
}

void AddAmounts(Rect& line, const Reward& gift) {
    const auto parts = RewardPart::Of(gift);
    // Parts share the line equally, up to 380 each, and the lower bound of 1 avoids a division by
    // zero for an empty gift. On a line of 900, three parts get 300 each and the full size 84;
    // four get 225 each and a size of about 70.
    const float wide = std::min(380.0f, line.Size().x / float(std::max<size_t>(1, parts.size())));
    for (size_t i = 0; i < parts.size(); ++i)
        parts[i].AddLine(line, At(Anchor::Left, {wide, 110}, {wide * float(i), 0}), std::min(84.0f, 0.31f * wide),
                         Align::Left);
}

/// Whether all parts are readable side by side in that width.
bool FitInOneLine(const std::vector<RewardPart>& parts, float width) {
    // Estimated widths, not measured ones. Since all columns are equally wide, the longest text
    // decides: two parts of at most 5 characters need 2 * (65 + 18 * 5) = 310. Characters are
    // counted as code points, so accents don't count twice.
    constexpr float Picture = 65, Letter = 18;
    size_t longest = 0;
    for (const RewardPart& part : parts) longest = std::max(longest, CodePoints(part.Text()).size());
    return width >= float(parts.size()) * (Picture + Letter * float(longest));
}

}  // namespace

// --- layout ---

void DailyRewardWindow::OnStarted() {
    The<RewardService>().Changed.Add(this, [this] {
        // New data has arrived, so an earlier failure to read no longer needs to be shown.
        readFailed = false;
        Render();
    });
    The<Wallet>().Changed.Add(this, &DailyRewardWindow::ShowMoney);
    Refresh();
}

void DailyRewardWindow::Build(Rect& page) {
    // Decides between the two layouts: a page of 1600 x 1200 is tall, one of 2000 x 1000 is not.
    // AddHeading(), ShowGift(), AddClaimButton() and PlaceOf() use it too, so it must be set
    // first.
    tall = page.Size().x < 1.6f * page.Size().y;
    const float side = tall ? 56 : 90;
    auto& ground = Ui::Group(page, "Fond", Fill(-300)).AddSibling<Shade>();
    ground.top = Color::Hex(0x1F666E), ground.bottom = Color::Hex(0x07202D);
    // The middle of the chest, from the page's top left corner: ShowGift() puts a picture 290 wide
    // at 46 from the panel's edge, so its centre is about 190 in. Change both together.
    const Vec2 shining{side + 190, -GiftTop - GiftHeight / 2};
    // The light is placed from the middle of the page, so half the page size is added. With 2000 x
    // 1000 and a side of 90, {280, -369} becomes {-720, 131}. The sparks below are anchored to the
    // corner and take the point as it is.
    light = TreasureLight::Add(page, 700, shining + page.Size() * Vec2(-0.5f, 0.5f));
    light->Shine(Warm, 0.3f, 0.12f);
    AddHeading(page);
    const float foot = 130;
    gift =
        Ui::Group(page, "Récompense du jour", Place{{0, 1}, {1, 1}, {0.5f, 1}, {0, -GiftTop}, {-2 * side, GiftHeight}});
    // The bottom margin leaves room for the two text lines below, the upper of which ends at 72 +
    // 52 = 124. The top margin starts 34 below the gift panel.
    week = Ui::Group(page, "Cycle de sept jours", Fill(side, foot + 16, side, WeekTop));
    sparks = Ui::Group(page, "Eclats", Place{{0, 1}, {0, 1}, {0.5f, 0.5f}, shining, {900, 900}}).AddSibling<Sparks>();
    information = GameUi::Text(
        page, "Information",
        {.size = 40, .place = Place{{0, 0}, {1, 0}, {0.5f, 0}, {0, 72}, {-2 * side, 52}}, .color = GameUi::Gold});
    GameUi::Text(page, "Règle",
                 {.text = Texts::Get("Daily_Rules",
                                     "Reviens chaque jour : un jour manqué recommence la série. Renouvellement à "
                                     "minuit, heure de Zezadod (UTC+1)."),
                  .size = 34,
                  .smallest = 30,
                  .place = Place{{0, 0}, {1, 0}, {0.5f, 0}, {0, 24}, {-2 * side, 46}},
                  .color = GameUi::Muted});
    // The new page has empty groups. Without this, Render() would find the state unchanged and
    // leave them empty.
    shownState.clear();
    Render();
    ShowMoney();
}

void DailyRewardWindow::AddHeading(Rect& page) {
    // `money` is the width kept free on the right for the balances and the close button. The tall
    // layout shows only the coins and needs less.
    const float side = tall ? 56 : 90, money = tall ? 560 : 980;
    GameUi::Title(page, "Titre",
                  {.text = Texts::Get("Daily_Title", "CADEAUX DE ZEZADOD"),
                   .size = 90,
                   .place = Place{{0, 1}, {1, 1}, {0, 1}, {side, -24}, {-side - money, 100}},
                   .color = GameUi::Gold,
                   .align = Align::Left});
    GameUi::Text(
        page, "Sous-titre",
        {.text = Texts::Get("Daily_Subtitle", "Un nouveau cadeau chaque jour. Une belle récompense au septième."),
         .size = 38,
         .smallest = 32,
         .place = Place{{0, 1}, {1, 1}, {0, 1}, {side, -128}, {-side - 260, 50}},
         .align = Align::Left});
    GameUi::CloseButton(page, At(Anchor::TopRight, {124, 124}, {-side, -28})).Clicked.Add(this, [this] {
        // The answer to a claim and its celebration still use this window, so closing waits for
        // them.
        if (!claiming) Close();
    });
    coins = Ui::Amount(page, {.place = At(Anchor::TopRight, {280, 84}, {tall ? -250 : -side - 490, -48})});
    // Cleared because an earlier layout may have had this amount; ShowMoney() skips it when it is
    // null.
    tickets = nullptr;
    if (!tall)
        tickets = Ui::Amount(
            page, {.place = At(Anchor::TopRight, {280, 84}, {-side - 170, -48}), .currency = Currency::Billets});
}

void DailyRewardWindow::ShowMoney() {
    // Until the wallet has loaded the amounts stay as they are, rather than showing a balance that
    // isn't known. The wallet may also report a change before Build() has made them.
    if (!The<Wallet>().Loaded() || !coins) return;
    coins->Set(The<Wallet>().BalanceOf(Pay::Pieces));
    if (tickets) tickets->Set(The<Wallet>().BalanceOf(Pay::Billets));
}

/// Rebuilds gift and week only if they changed: a finger may rest on the button when the inbox is updated.
void DailyRewardWindow::Render() {
    // Changes can be reported before the page is built or while it closes.
    if (!gift || Closing()) return;
    const RewardInbox& inbox = The<RewardService>().Current();
    const std::string error = ErrorText();
    // The message is set on every call, before the comparison below, because it also depends on
    // flags that aren't part of the compared state.
    information->SetText(error.empty() ? StatusText() : error);
    information->SetColor(error.empty() ? GameUi::Gold : GameUi::WarningInk);
    const std::string pending = ToJson(The<RewardService>().AllDailyPending());
    auto status = inbox.daily.value_or(DailyStatus());
    // Left out of the comparison, so a status that differs only in this field doesn't cause a
    // rebuild.
    status.now = 0;
    // Whatever ShowGift() and ShowWeek() come to depend on must be part of this text, or a change
    // in it stays invisible until something else changes.
    const std::string state = ToJson(status) + pending + std::to_string(inbox.supportsDailyClaims) +
                              std::to_string(claiming) + std::to_string(loading && !inbox.daily);
    if (state == shownState) return;
    shownState = state;
    ShowGift();
    ShowWeek();
}

/// A failed claim is only reported while the gift is still pending: the server may have granted it although its answer
/// was lost.
std::string DailyRewardWindow::ErrorText() const {
    const auto& rewards = The<RewardService>();
    // The order sets the priority: a failed read hides a failed claim, and both hide the notice
    // that claims are unavailable.
    if (readFailed)
        return Texts::Get("Daily_Offline", "Connexion indisponible. Ferme puis rouvre cette fenêtre pour réessayer.");
    if (claimFailed && rewards.DailyPending())
        return Texts::Get("Daily_ClaimFailed",
                          "Récupération non confirmée. Réessaie : aucun gain n’est affiché avant la réponse du "
                          "serveur.");
    // Before the first load the flag says nothing yet, so no notice is shown.
    if (rewards.Loaded() && !rewards.Current().supportsDailyClaims)
        return Texts::Get("Daily_ClaimsUnavailable",
                          "Calendrier disponible. La récupération est momentanément indisponible.");
    return {};
}

std::string DailyRewardWindow::StatusText() const {
    const int day = CurrentDay();
    if (day == 0) return Texts::Get("Daily_Intro", "Un cadeau chaque jour, un grand cadeau au septième.");
    if (The<RewardService>().DailyPending() && day == 7)
        return Texts::Get("Daily_GrandWaiting", "Le grand cadeau de ta série t’attend !");
    // A day other than 0 implies that `daily` is present, so it can be read here without another
    // check.
    return Texts::ChoosePlural(Texts::Get("Daily_Streak", "Série de {0} jour(s) · Reviens demain pour continuer.",
                                          {The<RewardService>().Current().daily->streak}));
}

// --- today's gift ---

void DailyRewardWindow::ShowGift() {
    GameUi::Clear(*gift);
    const Reward* pending = The<RewardService>().DailyPending();
    const int day = CurrentDay();
    Plate& panel = GameUi::Panel(
        *gift, "Cadeau", Fill(),
        {.top = Color::Hex(0x34908F), .bottom = Color::Hex(0x144A56), .radius = 44, .golden = pending != nullptr});
    // Space kept free for the chest, which ends at 46 + 290 = 336, and for the button with its
    // margin: 510 + 56 = 566 in the tall layout, 590 + 56 = 646 in the wide one.
    const float left = 380, right = tall ? 590 : 690;
    chest = Ui::Box(
        panel, "Coffre",
        {.place = At(Anchor::Left, {290, 290}, {46, 10}), .sprite = MatchUi::Art("daily_reward"), .keepAspect = true});
    const std::string state =
        pending ? Texts::Get("Daily_ToClaim", "À RÉCUPÉRER") : Texts::Get("Daily_Claimed", "RÉCUPÉRÉ");
    GameUi::Title(panel, "Jour",
                  {.text = day ? Texts::Get("Daily_Headline", "JOUR {0} / 7 · {1}", {day, state})
                               : Texts::Get("Daily_Discover", "DÉCOUVRE LES 7 CADEAUX"),
                   .size = 60,
                   .place = Place{{0, 1}, {1, 1}, {0, 1}, {left, -32}, {-left - right, 74}},
                   .color = GameUi::Gold,
                   .align = Align::Left});
    const Place middle{{0, 1}, {1, 1}, {0, 1}, {left, -112}, {-left - right, 112}};
    if (pending) {
        // Takes the same sum that Render() compares, so a further pending gift redraws the
        // amounts.
        AddAmounts(Ui::Group(panel, "Montants du cadeau", middle), The<RewardService>().AllDailyPending());
    } else {
        GameUi::Text(
            panel, "Gain",
            {.text = day ? Texts::Get("Daily_ComeBack", "Cadeau récupéré. À demain !")
                         : Texts::Get("Daily_ConnectProgress", "Ta progression apparaîtra après la connexion."),
             .size = 44,
             .place = middle,
             .align = Align::Left,
             .wrap = true});
    }
    AddTimer(panel);
    AddClaimButton(panel);
}

void DailyRewardWindow::AddTimer(Plate& panel) {
    Label& timer = GameUi::Text(panel, "Prochain cadeau",
                                {.text = Texts::Get("Daily_Midnight", "Renouvellement à minuit · UTC+1"),
                                 .size = 38,
                                 .place = Place{{0, 0}, {1, 0}, {0, 0}, {380, 40}, {-380 - 500, 52}},
                                 .align = Align::Left});
    // Without a status there is no time to count down to, and the fixed text about midnight stays.
    if (!The<RewardService>().Current().daily) return;
    timer.AddSibling<Countdown>().Start(The<RewardService>().SecondsToNextGift(), [](const std::string& time) {
        return Texts::Get("Daily_Timer", "Prochain cadeau dans {0}", {time});
    });
}

void DailyRewardWindow::AddClaimButton(Plate& panel) {
    const RewardInbox& inbox = The<RewardService>().Current();
    const bool pending = The<RewardService>().DailyPending() != nullptr;
    // The first case that applies wins. A running claim comes before all others, since the gift is
    // still pending during it.
    const std::string caption = claiming                               ? Texts::Get("Daily_Busy", "EN COURS…")
                                : pending && inbox.supportsDailyClaims ? Texts::Get("Reward_Claim", "RÉCUPÉRER")
                                : pending                              ? Texts::Get("Daily_Unavailable", "INDISPONIBLE")
                                : CurrentDay()                         ? Texts::Get("Daily_Tomorrow", "À DEMAIN")
                                                                       : Texts::Get("Daily_Connecting", "CONNEXION…");
    // Differs from the tone below only by `claiming`: during a claim the button stays golden but
    // can't be pressed again.
    const bool possible = pending && inbox.supportsDailyClaims && !claiming;
    Button& button = GameUi::Button(panel, "Récupérer",
                                    {.text = caption,
                                     .size = 76,
                                     .tone = pending && inbox.supportsDailyClaims ? Tone::Gold : Tone::Dark,
                                     .place = At(Anchor::Right, {tall ? 510.0f : 590.0f, 164}, {-56, 6})});
    button.SetInteractable(possible);
    button.Clicked.Add(this, [this] { Claim(); });
}

// --- the seven days ---

void DailyRewardWindow::ShowWeek() {
    GameUi::Clear(*week);
    const auto& daily = The<RewardService>().Current().daily;
    // AddDay() reads `daily` without a check and relies on this return.
    if (!daily || !daily->schedule) {
        GameUi::Text(
            *week, "Chargement",
            {.text = Texts::Get("Daily_CalendarLoading", "Le calendrier apparaîtra après la connexion au serveur."),
             .size = 42,
             .color = GameUi::Muted,
             .wrap = true});
        return;
    }
    // A shorter schedule gives fewer tiles, and entries after the seventh are ignored. Days count
    // from 1, the schedule from 0.
    const int days = std::min(7, int(daily->schedule->size()));
    for (int day = 1; day <= days; ++day) AddDay(day, (*daily->schedule)[size_t(day - 1)], PlaceOf(day));
}

Place DailyRewardWindow::PlaceOf(int day) const {
    const Vec2 room = week->Size();
    if (tall) {
        // Four columns and two rows, where the seventh day takes the last two cells. With 1654 x
        // 418 a cell is 400 x 200; day 7 starts at x = 836, y = -218 and is 818 wide, which ends
        // exactly at the right edge.
        const Vec2 cell = (room - Vec2(3, 1) * Gap) / Vec2(4, 2);
        const int column = (day - 1) % 4, row = (day - 1) / 4;
        return At(Anchor::TopLeft, {day == 7 ? 2 * cell.x + Gap : cell.x, cell.y},
                  {float(column) * (cell.x + Gap), -float(row) * (cell.y + Gap)});
    }
    constexpr float more = 66;  // extra width of the seventh day
    // Six gaps and the extra width are taken off before dividing by seven. A width of 1574 gives
    // 200 per day; day 7 starts at 6 * 218 = 1308 and is 266 wide, ending at 1574.
    const float wide = (room.x - more - 6 * Gap) / 7;
    return At(Anchor::TopLeft, {day == 7 ? wide + more : wide, room.y}, {float(day - 1) * (wide + Gap), 0});
}

void DailyRewardWindow::AddDay(int day, const Reward& content, Place place) {
    const DailyStatus& daily = *The<RewardService>().Current().daily;
    const bool available = Includes(daily.available_days, day), received = Includes(daily.received_days, day);
    const bool today = daily.day == day, grand = day == 7;
    Plate& tile =
        GameUi::Panel(*week, "Jour " + std::to_string(day), place, DayLook(received, available, grand && !received));
    if (!received && (available || grand)) AddRays(tile);
    // Today's title is golden even when the gift isn't available yet, but the tile's border and
    // rays don't follow that.
    const bool golden = available || grand || (today && !received);
    GameUi::Title(tile, "Jour",
                  {.text = Texts::Get("Daily_Day", "JOUR {0}", {day}),
                   .size = 44,
                   .place = Share(0.05f, 0.8f, 0.95f, 0.96f),
                   .color = received ? GameUi::Muted
                            : golden ? GameUi::Gold
                                     : Color::White});
    AddContent(tile, day, content, received);
    // Received comes first, so a day that is in both lists isn't offered again.
    const std::string state = received    ? Texts::Get("Daily_Claimed", "RÉCUPÉRÉ")
                              : available ? Texts::Get("Daily_Available", "DISPONIBLE")
                              : today     ? Texts::Get("Daily_Today", "AUJOURD’HUI")
                              : grand     ? Texts::Get("Daily_Grand", "GRAND CADEAU")
                                          : Texts::Get("Daily_Upcoming", "À VENIR");
    GameUi::Text(tile, "État",
                 {.text = state,
                  .size = 34,
                  .smallest = 26,
                  .place = Share(0.12f, 0.07f, 0.88f, 0.22f),
                  .color = golden && !received ? GameUi::Gold : GameUi::Muted})
        .Restyle([](TextStyle& style) {
            style.outline = 0.5f;
            style.outlineColor = Color32(GameUi::Line);
        });
    if (received) GameUi::CheckMark(tile, {-44, -16}, {1, 0.5f});
}

void DailyRewardWindow::AddContent(Plate& tile, int day, const Reward& content, bool received) {
    const auto parts = RewardPart::Of(content);
    // The seventh day shows the chest even with a single part. Empty content also counts as
    // several, which keeps parts[0] from being read below.
    const bool several = parts.size() != 1 || day == 7;
    const Color dim = received ? Color(1, 1, 1, 0.5f) : Color::White;
    const Vec2 room = tile.GetRect().Size();
    // The margin gives each part 160 of width, counting at least two parts, but never drops below
    // 9 % per side. In a tile 400 wide, two parts get a margin of 0.1 and so 320 together.
    const float count = float(parts.size()), side = std::max(0.09f, 0.5f - 80 * std::max(2.0f, count) / room.x);
    const bool below = several && !FitInOneLine(parts, (1 - 2 * side) * room.x);
    // Stacked rows take at most 11.5 % of the tile's height each and 42 % together. Two rows end
    // at 0.22 + 0.23 = 0.45, five at 0.64. The picture starts just above that and shrinks
    // accordingly.
    const float row = std::min(0.115f, 0.42f / count), top = below ? 0.22f + row * count : 0.41f;
    const Place picture = Share(0.1f, top + 0.01f, 0.9f, 0.81f);
    if (several)
        Ui::Box(tile, "Illustration",
                {.place = picture, .color = dim, .sprite = MatchUi::Art("daily_reward"), .keepAspect = true});
    else
        parts[0].AddPicture(tile, picture, dim);
    const Place line = Share(0.05f, 0.22f, 0.95f, 0.41f);
    if (!several) {
        GameUi::Title(
            tile, "Récompense",
            {.text = parts[0].Text(), .size = 54, .place = line, .color = received ? GameUi::Muted : Color::White});
        return;
    }
    Rect& amounts = Ui::Group(tile, "Montants", Share(side, 0.22f, 1 - side, top));
    // The lines take no colour, unlike the pictures, so the group as a whole is faded.
    if (received) amounts.AddSibling<CanvasGroup>().SetAlpha(0.6f);
    for (size_t i = 0; i < parts.size(); ++i) {
        const float from = float(i) / count, to = float(i + 1) / count;
        // Shares count from the bottom, so the range is turned round to put the first part at the
        // top: of three, it gets 2/3 to 1. A stacked line uses 82 % of its row's height as size,
        // which leaves a gap between rows.
        parts[i].AddLine(amounts, below ? Share(0, 1 - to, 1, 1 - from) : Share(from, 0, to, 1),
                         below ? 0.82f * row * room.y : 44, Align::Centre);
    }
}

// --- actions ---

void DailyRewardWindow::OnFrame() {
    RebuildOnResize();
    // The chest swells and shrinks by 2.5 %, once in about three seconds.
    if (chest && !ReducedMotion()) chest->Object().SetLocalScale(Vec3(1 + 0.025f * std::sin(2 * Time::RealNow())));
    const auto& rewards = The<RewardService>();
    // Runs in every frame, so once the countdown has ended nextRefresh limits the requests.
    // Without it, an answer that still names the old day would lead to a new request at once.
    if (!rewards.Current().daily || rewards.SecondsToNextGift() > 0 || Time::RealNow() < nextRefresh) return;
    Refresh();
}

/// The day may have changed while the phone was asleep.
void DailyRewardWindow::OnFocus(bool focused) {
    if (focused) Refresh();
}

Task<> DailyRewardWindow::Refresh() {
    // One request at a time, and none during a claim, whose outcome this one would otherwise mix
    // with by clearing claimFailed.
    if (loading || claiming) co_return;
    constexpr double pause = 30;
    // Set before waiting, so a failed request also delays the next automatic one by 30 seconds.
    // OnFocus() doesn't wait for that time.
    nextRefresh = Time::RealNow() + pause;
    loading = true;
    const Outcome outcome = co_await The<RewardService>().RefreshForPlayer();
    loading = false;
    // A stale outcome isn't reported as a connection problem.
    readFailed = !outcome && outcome.end != Outcome::Stale;
    claimFailed = false;
    Render();
}

Task<> DailyRewardWindow::Claim() {
    // Checked again here, because the state may have changed since the button was drawn.
    if (claiming || Closing() || !The<RewardService>().DailyPending()) co_return;
    claiming = true;
    readFailed = claimFailed = false;
    // Redraws the button as busy before the wait begins.
    Render();
    const auto claimed = co_await The<RewardService>().ClaimDaily();
    // Success with an empty list shows neither a celebration nor an error; the last Render()
    // simply draws the current state.
    if (claimed && !claimed->empty()) {
        Reward all = RewardService::SummarizeForDisplay(*claimed);
        all.title = Texts::Get("Daily_Received", "CADEAU RÉCUPÉRÉ");
        all.reason = Texts::Get("Daily_NextGift", "À demain pour le prochain cadeau !");
        // The celebration ends before the window with the rewards opens, so its light and sparks
        // aren't covered.
        co_await Celebrate(all);
        RewardWindow::ShowReceived(all);
    } else if (!claimed && claimed.outcome.end != Outcome::Stale) {
        PlaySound("ui_error");
        // ErrorText() shows this only while the gift is still pending.
        claimFailed = true;
    }
    // Reset on every path that got past the first check. Otherwise the window could no longer be
    // closed or refreshed.
    claiming = false;
    Render();
}

Routine DailyRewardWindow::Celebrate(Reward received) {
    PlaySound("chest");
    // More parts give more sparks: two make 24 + 12 = 36. With reduced motion the burst is still
    // requested, but the light stays still.
    sparks->Burst(24 + 6 * int(RewardPart::Of(received).size()), GameUi::Gold);
    if (ReducedMotion()) co_return;
    co_await Animate(0.65f, [this](float k) {
        // As k runs from 0 to 1 the sine rises to 1 and falls back to 0. The light thus goes from
        // 0.3 to 0.8 and returns to the values that Build() gave it, so nothing needs resetting.
        light->Shine(Warm, 0.3f + 0.5f * std::sin(Pi * k), 0.12f + 0.3f * std::sin(Pi * k));
    });
}

}  // namespace Vorlane
