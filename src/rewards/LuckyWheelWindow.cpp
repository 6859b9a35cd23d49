/*
 * Shows the wheel with its prizes, a status line and buttons, and leads the player through a spin.
 * Render() derives texts, pictures and button states from the services and a few flags, and reruns
 * when a service reports a change. A tap goes to Act(), which loads the status, claims a waiting
 * prize or starts a spin; a new spin runs through Spin(), Present() and Claim(). While busy is
 * set, no other action starts and Render() leaves the wheel alone. A video can earn a credit,
 * which SpinForVideo() turns into a spin, if need be after a later Refresh().
 */
#include "rewards/LuckyWheelWindow.h"

#include <algorithm>

#include "base/Texts.h"
#include "engine/Time.h"
#include "engine/ui/QuickTaps.h"
#include "player/RewardService.h"
#include "player/Wallet.h"
#include "rewards/LuckyWheel.h"
#include "rewards/RewardWindow.h"
#include "rewards/SectorPrize.h"
#include "ui/Countdown.h"
#include "ui/CurrencyText.h"
#include "ui/GameUi.h"
#include "ui/InfoButton.h"
#include "ui/MotionAndSound.h"
#include "ui/Toast.h"

namespace Vorlane {
namespace {

constexpr Color TileColor = Color::Hex(0x28124F), GrandColor = Color::Hex(0x7B43C6), WonColor = Color::Hex(0x1F8C84);
constexpr double RetrySoon = 5, RetryLater = 30;  // seconds until the next request

Color TileColorOf(int segment) {
    return segment == LuckyWheelService::Sectors - 1 ? GrandColor : TileColor;
}

int WonSegment() {
    return std::clamp(The<LuckyWheelService>().Current().segment, 0, LuckyWheelService::Sectors - 1);
}

}  // namespace

// --- layout ---

void LuckyWheelWindow::OnStarted() {
    The<LuckyWheelService>().Changed.Add(this, &LuckyWheelWindow::Render);
    The<WheelVideos>().Changed.Add(this, &LuckyWheelWindow::Render);
    The<Wallet>().Changed.Add(this, &LuckyWheelWindow::Render);
    Refresh();
}

void LuckyWheelWindow::Build(Rect& page) {
    const auto scenery = MatchUi::Art("lucky_wheel_background");
    constexpr float Beyond = 160;  // how far the background extends beyond the safe area
    const Vec2 room = page.Size();
    Rect& ground = Ui::Group(page, "Fond", Fill(-Beyond));
    Ui::Box(ground, "Nuit", {.color = Color::Hex(0x170A33)});
    if (scenery) {  // wide screens cut off the lower part, never the lanterns
        const float shape = scenery->Size().y / scenery->Size().x;
        // The picture starts at the top of the page, 160 below that of the ground, and has to
        // reach the ground's other three edges. For a room of 2400 x 1080 and a shape of 0.5, the
        // width is max(2720, 2480) = 2720 and the height 1360, of which 1240 are needed.
        const float width = std::max(room.x + 2 * Beyond, (room.y + Beyond) / shape);
        Ui::Box(ground, "Décor illustré",
                {.place = At(Anchor::Top, {width, width * shape}, {0, -Beyond}), .sprite = scenery});
    }
    // The wheel, the column and at least 110 units of space share the width. At 2400 they get 860,
    // 1115 and 425; the space is split into 195.5 to the left of the wheel, 144.5 in between and
    // 85 to the right of the column.
    const float size = std::min(860.0f, 0.46f * room.x), wide = std::min(1115.0f, room.x - size - 110);
    const float spare = room.x - size - wide;
    const Vec2 middle{0.46f * spare + size / 2, -58};
    auto& rays =
        Ui::Group(page, "Rayons", Place{{0, 0.5f}, {0, 0.5f}, {0.5f, 0.5f}, middle, Vec2(1900)}).AddSibling<Rays>();
    rays.SetColor(Color(1, 0.78f, 0.5f, 0.2f));
    wheel = LuckyWheel::Add(page, Place{{0, 0.5f}, {0, 0.5f}, {0.5f, 0.5f}, middle, Vec2(size)});
    Rect& column = Ui::Group(page, "Colonne", At(Anchor::Right, {wide, 1080}, {-0.2f * spare, 0}));
    AddColumn(column);
    const float edge = std::max(30.0f, 0.2f * spare);
    GameUi::CloseButton(page, At(Anchor::TopRight, {124, 124}, {-edge, -28})).Clicked.Add(this, [this] {
        if (!Back()) Close();
    });
    Render();
}

void LuckyWheelWindow::AddColumn(Rect& column) {
    // Here top counts downwards from the column's upper edge. A row ends 150 units before the
    // right edge, which leaves room for the close button.
    const auto row = [](float top, float high) { return Place{{0, 1}, {1, 1}, {0, 1}, {0, -top}, {-150, high}}; };
    GameUi::Title(column, "Titre",
                  {.text = Texts::Get("Wheel_Title", "ROUE DE LA CHANCE"),
                   .size = 96,
                   .place = row(18, 106),
                   .color = GameUi::Gold,
                   .align = Align::Left});
    GameUi::Text(column, "Sous-titre",
                 {.text = Texts::Get("Wheel_Subtitle", "UN TOUR OFFERT CHAQUE JOUR"),
                  .size = 40,
                  .place = row(126, 52),
                  .align = Align::Left});
    AddPrizes(column);
    statusLabel = GameUi::Text(column, "Tour disponible",
                               {.text = Texts::Get("Wheel_Connecting", "Connexion…"),
                                .size = 40,
                                .smallest = 30,
                                .place = Place{{0, 1}, {1, 1}, {0.5f, 1}, {0, -816}, {0, 60}},
                                .tags = true});
    statusLabel->Restyle([](TextStyle& style) {
        style.outline = 0.7f;  // keeps it readable on the background picture
        style.outlineColor = Color32(GameUi::Line);
    });
    AddButtons(column);
}

void LuckyWheelWindow::AddPrizes(Rect& column) {
    Plate& panel = GameUi::Panel(
        column, "Lots possibles", Place{{0, 1}, {1, 1}, {0.5f, 1}, {0, -200}, {0, 604}},
        {.top = Color::Hex(0x4E2C86), .bottom = Color::Hex(0x2C1556), .edge = Color::Hex(0x180A33), .radius = 42});
    GameUi::Title(panel, "Titre des lots",
                  {.text = Texts::Get("Wheel_Gifts", "FAIS LE PLEIN DE CADEAUX !"),
                   .size = 52,
                   .place = Place{{0, 1}, {1, 1}, {0, 1}, {36, -26}, {-190, 66}},
                   .color = GameUi::Gold,
                   .align = Align::Left});
    InfoButton(panel, At(Anchor::TopRight, {96, 96}, {-24, -12})).Clicked.Add(this, [] {
        Windows::Open("wheel_odds");
    });
    for (int i = 0; i < LuckyWheelService::Sectors; ++i) AddPrize(panel.GetRect(), i);
}

void LuckyWheelWindow::AddPrize(Rect& panel, int segment) {
    constexpr float high = 106, step = 116, top = 116;
    const bool grand = segment == LuckyWheelService::Sectors - 1;
    // The tiles fill two columns, with even segments on the left. Each is 46 narrower than half
    // the panel and moved 13 towards the middle, which leaves 36 outside and 20 between the two.
    // Segment 5 is on the right, 116 + 2 * 116 = 348 below the panel's top.
    const float left = segment % 2 ? 0.5f : 0, inner = segment % 2 ? -13 : 13;
    const Place place{{left, 1}, {left + 0.5f, 1}, {0.5f, 1}, {inner, -top - step * float(segment / 2)}, {-46, high}};
    Rect& tile = Ui::Group(panel, "Lot possible " + std::to_string(segment), place);
    if (grand) Ui::Box(tile, "Liseré", {.place = Fill(-4), .color = GameUi::Gold, .radius = 28});
    Image& ground = Ui::Box(tile, "Plaque", {.color = TileColorOf(segment), .radius = 24});
    tiles[size_t(segment)] = {ground, Ui::Group(tile, "Illustration du lot", At(Anchor::Left, {84, 84}, {22, 0})),
                              GameUi::Text(tile, "Lot",
                                           {.size = 40,
                                            .smallest = 28,
                                            .place = Fill(126, 0, 16, 0),
                                            .color = grand ? GameUi::Gold : Color::White,
                                            .align = Align::Left})};
}

void LuckyWheelWindow::AddButtons(Rect& column) {
    // No place is given, since ShowVideoOffer() sets it for both buttons on each Render(). The
    // button has no sound of its own: Spin() and Act() play one that fits what the tap led to.
    action = GameUi::Button(column, "Tourner",
                            {.text = Texts::Get("Wheel_Free", "TOUR GRATUIT"),
                             .size = 76,
                             .tone = Tone::Gold,
                             .sound = false,
                             .tags = true});
    action->Clicked.Add(this, [this] { Act(false); });

    videoButton = GameUi::Button(column, "Tour avec publicité", {.place = Share(0.57f, 0, 1, 0)});
    for (Button* button : {action.Get(), videoButton.Get()}) button->AddSibling<DeliberateTaps>();
    Rect& inside = Ui::Group(*videoButton, "Offre de pub", Fill(18, 18, 20, 8));
    Ui::Box(inside, "Icône vidéo du bouton",
            {.place = At(Anchor::Left, {110, 110}, {4, 0}),
             .sprite = MatchUi::Art("Kit/kit_icone_video_recompensee"),
             .keepAspect = true});
    GameUi::Title(inside, "Offre",
                  {.text = Texts::Get("Wheel_Ads", "1 PUB = 1 TOUR"), .size = 46, .place = Fill(120, 54, 0, 0)});
    videoHint = GameUi::Text(inside, "Disponibilité", {.size = 36, .smallest = 28, .place = Fill(120, 8, 0, 70)});
    videoButton->Clicked.Add(this, [this] { WatchVideo(); });
}

// --- status ---

void LuckyWheelWindow::Render() {
    // The action button is empty until AddButtons() has run, but a service may report a change
    // before that.
    if (!action || Closing()) return;
    const auto& service = The<LuckyWheelService>();
    if (!service.HasPending()) claimFailed = false;  // the claim did succeed, or another phone claimed it
    const int segment = service.Current().segment;
    // While busy, the wheel belongs to the running animation, and PointAt() would end it at once.
    // A segment outside the range leaves the wheel where it is.
    if (!busy && segment >= 0 && segment < LuckyWheelService::Sectors) {
        // Don't reveal a pending prize before the wheel has landed on it.
        if (!service.HasPending() || shownPrize == service.Current().pending->id) wheel->PointAt(segment);
    }
    ShowPrizes();
    ShowVideoOffer();
    const bool possible = !service.Loaded() || service.HasPending() || service.NextPay();
    action->SetInteractable(!busy && !loading && possible);
    // Dark but still active when tickets are missing, so that a tap can explain what is lacking.
    action->Get<Plate>()->SetLook(GameUi::Look(MissingBillets() > 0 ? Tone::Dark : Tone::Gold));
    GameUi::Caption(*action).SetText(Caption());
    // Removes only the message about missing tickets, once there are enough; another message is
    // left alone here.
    if (explainsMissing && MissingBillets() == 0) message.clear();
}

void LuckyWheelWindow::ShowPrizes() {
    wheel->ShowPrizes();
    for (int i = 0; i < LuckyWheelService::Sectors; ++i) {
        const SectorPrize prize = SectorPrize::Of(i);
        prize.ShowPicture(*tiles[size_t(i)].picture);
        tiles[size_t(i)].name->SetText(prize.name);
    }
}

void LuckyWheelWindow::MarkAsWon(int segment) {
    for (int i = 0; i < LuckyWheelService::Sectors; ++i)
        tiles[size_t(i)].ground->SetColor(i == segment ? WonColor : TileColorOf(i));
}

/// Tickets that the player lacks for the next spin.
int LuckyWheelWindow::MissingBillets() {
    const auto& service = The<LuckyWheelService>();
    const bool pays = !service.HasPending() && service.NextPay() == SpinPay::Billets;
    return pays ? service.MissingBillets() : 0;
}

std::string LuckyWheelWindow::ExplainMissing() {
    return Texts::Get("Shop_Missing", "Il t'en manque {0}", {CurrencyText::Write(Currency::Billets, MissingBillets())});
}

/// Hides everything about videos if none are offered.
void LuckyWheelWindow::ShowVideoOffer() {
    const auto offer = The<WheelVideos>().Offered();
    // Kept so that OnFrame() notices when the service's answer differs from the one last drawn.
    creditAwaited = The<LuckyWheelService>().AwaitsCredit();
    const auto place = [](float from, float to, float less) {
        // Takes 2 * less / 2 off the side that faces the other button. In a column of 1115, the
        // action button ends at 624.4 - 14 = 610.4 and the video button starts at 638.4, a gap of
        // 28.
        return Place{{from, 0}, {to, 0}, {0.5f, 0}, {less / 2 * (from > 0 ? 1 : -1), 38}, {-less, 150}};
    };
    action->Get<Rect>()->Set(offer ? place(0, 0.56f, 14) : place(0, 1, 0));
    videoButton->Get<Rect>()->Set(place(0.56f, 1, 14));
    videoButton->Object().SetActive(offer.has_value());
    if (!offer) return;
    const bool pending = The<LuckyWheelService>().HasPending();
    videoButton->SetInteractable(offer->CanWatch() && !pending && !busy && !loading && !creditAwaited);
    const AdStatus& status = offer->status;
    // The first condition that holds decides, so the count appears only if the offer is known,
    // nothing is loading and a video is ready.
    videoHint->SetText(
        !offer->Known()  ? Texts::Get("Wheel_ServerUpdate", "MISE À JOUR SERVEUR")
        : offer->loading ? Texts::Get("Ads_Loading", "CHARGEMENT…")
        : offer->ready ? Texts::Get("Draw_AdDaily", "{0}/{1} aujourd’hui", {status.verified_today, status.daily_limit})
                       : Texts::Get("Ads_Unavailable", "INDISPONIBLE"));
}

std::string LuckyWheelWindow::Caption() const {
    const auto& service = The<LuckyWheelService>();
    if (busy) return Texts::Get("Daily_Busy", "EN COURS…");
    if (loading) return Texts::Get("Wheel_Loading", "CHARGEMENT…");
    if (!service.Loaded()) return Texts::Get("UI_Retry", "RÉESSAYER");
    // The offer to view the draw stays as long as the wheel has not landed on the waiting prize.
    // After that, a tap merely repeats the claim.
    if (service.HasPending())
        return claimFailed || shownPrize == service.Current().pending->id ? Texts::Get("UI_Retry", "RÉESSAYER")
                                                                          : Texts::Get("Wheel_View", "VOIR LE TIRAGE");
    const auto pay = service.NextPay();
    if (!pay) return Texts::Get("Daily_Tomorrow", "À DEMAIN");
    switch (*pay) {
        case SpinPay::Free: return Texts::Get("Wheel_Free", "TOUR GRATUIT");
        case SpinPay::Ads: return Texts::Get("Ads_BonusSpin", "TOUR BONUS");
        case SpinPay::Billets: break;
    }
    return Texts::Get("Wheel_Paid", "TOURNER · {0} BILLETS", {service.Current().paid_price});
}

std::string LuckyWheelWindow::StatusLine() const {
    const auto& service = The<LuckyWheelService>();
    if (!service.Loaded())
        return loading ? Texts::Get("Wheel_Connecting", "Connexion…")
                       : Texts::Get("Wheel_Offline", "Connexion indisponible. Réessaie pour charger la roue.");
    const WheelStatus& status = service.Current();
    if (claimFailed) return Texts::Get("Wheel_ClaimFailed", "Récupération indisponible. Réessaie.");
    if (service.HasPending())
        return shownPrize == status.pending->id
                   ? Texts::Get("Wheel_Won", "LOT GAGNÉ : {0}", {SectorPrize::Of(WonSegment()).name})
                   : Texts::Get("Wheel_Waiting", "TON LOT T’ATTEND !");
    if (service.CanSpin()) return Texts::Get("Wheel_FreeAvailable", "1 TOUR GRATUIT DISPONIBLE");
    // The placeholders are not in the order of the values: with 3 of 5 spins left at 50 tickets
    // each, the line starts with 3 / 5, and 50 comes last.
    if (service.CanPaySpin())
        return Texts::Get("Wheel_PaidRemaining", "{0} / {2} TOURS PAYANTS · {1} BILLETS / TOUR",
                          {status.paid_remaining, status.paid_price, status.paid_a_day}) +
               (MissingBillets() > 0 ? " · " + ExplainMissing() : "");
    return Texts::Get("Wheel_Timer", "Prochain tour dans {0}", {Countdown::Clock(service.SecondsToNextSpin())});
}

/// Shows a message instead of the status for some seconds.
void LuckyWheelWindow::ShowMessage(const std::string& text) {
    constexpr double reading = 6;  // seconds
    message = text;
    messageUntil = Time::RealNow() + reading;
    explainsMissing = false;
}

void LuckyWheelWindow::OnFrame() {
    RebuildOnResize(!busy);
    const double now = Time::RealNow();
    // While busy, a message outlives its time, so that the one about the running draw stays until
    // an answer arrives.
    const bool showsMessage = !message.empty() && (busy || now < messageUntil);
    statusLabel->SetText(showsMessage ? message : StatusLine());
    statusLabel->SetColor(showsMessage ? GameUi::Gold : Color::White);
    const auto& service = The<LuckyWheelService>();
    if (creditAwaited != service.AwaitsCredit()) Render();
    // Nothing repeats by itself before the first load: that takes a tap or a return of focus.
    // Refresh() returns early while busy and does not move nextRefresh, so a refresh that is due
    // is tried again on the next frame.
    if (now < nextRefresh || !service.Loaded()) return;
    if (creditAwaited || service.SecondsToNextSpin() <= 0) Refresh();
}

void LuckyWheelWindow::OnFocus(bool focused) {
    if (focused) Refresh();
}

// --- actions ---

Task<> LuckyWheelWindow::Refresh() {
    if (loading || busy) co_return;
    auto& service = The<LuckyWheelService>();
    // Only a first load locks the buttons; later refreshes run in the background. A spin may
    // therefore start during the wait, which is why SpinForVideo() checks busy again. nextRefresh
    // moves before the wait, or OnFrame() would start another request on each frame.
    loading = !service.Loaded();
    nextRefresh = Time::RealNow() + (service.AwaitsCredit() ? RetrySoon : RetryLater);
    Render();
    co_await service.EnsureFresh();
    loading = false;
    Render();
    SpinForVideo();
}

// Does one thing per call, in this order: load, claim, explain missing tickets, spin. A waiting
// prize thus comes before a new spin. With videoOnly the spin is paid by Ads, and the tickets play
// no part. If NextPay() is empty, nothing happens.
Task<> LuckyWheelWindow::Act(bool videoOnly) {
    if (busy || loading || Closing()) co_return;
    message.clear();
    auto& service = The<LuckyWheelService>();
    if (!service.Loaded()) {
        co_await Refresh();
        if (!service.Loaded()) Toast::ShowFailure({Outcome::Offline, {}});
    } else if (service.HasPending()) {
        // A prize that this window has not shown yet is first presented on the wheel. If it has
        // been, as after a failed claim, the tap goes straight to Claim().
        if (shownPrize != service.Current().pending->id) co_await Present(WonSegment());
        co_await Claim();
    } else if (!videoOnly && MissingBillets() > 0) {
        ShowMessage(ExplainMissing());
        // Has to follow ShowMessage(), which resets it.
        explainsMissing = true;
        PlaySound("ui_error");
    } else if (const auto pay = videoOnly ? SpinPay::Ads : service.NextPay()) {
        co_await Spin(*pay);
    }
}

Task<> LuckyWheelWindow::Spin(SpinPay pay) {
    // Set before the first wait, so that a second tap has no effect.
    busy = true;
    PlaySound("ui_confirm");
    ShowMessage(Texts::Get("Wheel_Spinning", "Ton tirage est en cours…"));
    Render();
    MarkAsWon(-1);
    // The wheel turns while the service is being asked, and LandOn() later takes it over at its
    // current speed.
    wheel->StartSpinning();
    const auto spin = co_await The<LuckyWheelService>().Spin(pay);
    if (spin) {
        co_await Present(spin->segment);
        co_await Claim();
        co_return;
    }
    ShowMessage(ExplainSpin(spin.outcome));
    PlaySound("ui_error");
    // busy stays set until the wheel has come to rest, since Render() could otherwise move it
    // abruptly to the service's current segment.
    co_await wheel->StopSpinning();
    busy = false;
    Render();
}

// Returns with busy still set, so Claim() has to follow, which clears it.
Task<> LuckyWheelWindow::Present(int segment) {
    busy = true;
    Render();
    co_await wheel->LandOn(segment);
    PlaySound("wheel_win");
    wheel->PointAt(segment);  // the wheel is a new one if the language changed meanwhile
    // Not awaited: it lasts 4 * 0.16 + 0.2 = 0.84 seconds in full, and so runs on past the pause
    // of 0.7 seconds below.
    wheel->Celebrate(segment);
    MarkAsWon(segment);
    // Noted only after the landing, because the caption, the status line and Render() give the
    // prize away once this id matches.
    if (const auto& prize = The<LuckyWheelService>().Current().pending) shownPrize = prize->id;
    co_await RealSeconds(0.7f);
}

Task<> LuckyWheelWindow::Claim() {
    auto& service = The<LuckyWheelService>();
    claimFailed = false;
    busy = true;
    Render();
    const std::string prize = service.HasPending() ? service.Current().pending->id : "";
    const auto claimed = co_await The<RewardService>().ClaimOne(prize);
    // There are three cases: a reward to show, an empty result for a prize that was already
    // claimed, and a failure. The last two read the status again, so that the window learns
    // whether the prize is still waiting.
    if (claimed && !claimed->empty())
        RewardWindow::ShowReceived(claimed->front());
    else
        co_await service.ReadAgain();
    busy = false;
    // Relies on the status just read: if the request failed but the prize is no longer pending, it
    // counts as claimed already. After a real failure the message is cleared, so that StatusLine()
    // can tell of it.
    claimFailed = !claimed && service.HasPending();
    if (claimFailed)
        message.clear();
    else
        ShowMessage(claimed && !claimed->empty() ? Texts::Get("Wheel_Claimed", "Récompense récupérée !")
                                                 : Texts::Get("Wheel_AlreadyClaimed", "Ce lot a déjà été récupéré."));
    Render();
}

std::string LuckyWheelWindow::ExplainSpin(const Outcome& outcome) {
    if (outcome.code == "no_spins") return Texts::Get("Wheel_Used", "Le tour du jour a déjà été utilisé.");
    if (outcome.code == "free_available") return Texts::Get("Wheel_FreeAvailable", "1 TOUR GRATUIT DISPONIBLE");
    if (outcome.code == "claim_pending")
        return Texts::Get("Wheel_Pending", "Récupère les récompenses qui attendent dans tes notifications.");
    if (outcome.code == "insufficient_billets")
        return Texts::Get("Wheel_NoBills", "Billets insuffisants. Aucun tour consommé.");
    if (outcome.code == "paid_limit")
        return Texts::Get("Wheel_PaidLimit", "Les {0} tours payants du jour ont déjà été utilisés.",
                          {The<LuckyWheelService>().Current().paid_a_day});
    if (outcome.code == "price_changed" || outcome.IsFullDisk()) return Wallet::Explain(outcome);
    return Texts::Get("Wheel_Interrupted", "Connexion interrompue. Réessaie : ton tirage est conservé.");
}

// --- videos ---

Task<> LuckyWheelWindow::WatchVideo() {
    const auto offer = The<WheelVideos>().Offered();
    if (busy || loading || !offer || !offer->CanWatch()) co_return;
    message.clear();
    busy = watching = true;
    Render();
    const auto end = co_await The<LuckyWheelService>().WatchVideo(video.Token());
    watching = false;
    // If the credit is still awaited, OnFrame() asks again after 5 seconds rather than at the time
    // set by an earlier refresh.
    nextRefresh = Time::RealNow() + RetrySoon;
    // Has to come before SpinForVideo(), which does nothing while busy.
    busy = false;
    ShowMessage(Explain(end));
    Render();
    SpinForVideo();
}

void LuckyWheelWindow::SpinForVideo() {
    // TakeCredit() is asked last, so that no credit is taken while the window is busy or loading.
    // One that stays behind gets its next chance at the end of a Refresh().
    if (!busy && !loading && The<LuckyWheelService>().TakeCredit()) Act(true);
}

}  // namespace Vorlane
