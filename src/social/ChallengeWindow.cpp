/*
 * Shows a friend's challenge and carries out the player's answer. The subject is the invitation as
 * JSON; the same string finds its notice, and OnFrame closes the window once that notice is no
 * longer open. Accept and Decline both depend on the joining flag, which SetJoining keeps in step
 * with the buttons and the circling ball. While joining, OnFrame only moves the ball, and Accept
 * alone decides when to close.
 */
#include "social/ChallengeWindow.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"
#include "base/Texts.h"
#include "engine/Resources.h"
#include "engine/TaskTools.h"
#include "engine/Time.h"
#include "engine/ui/QuickTaps.h"
#include "match_scene/LoadingCurtain.h"
#include "online/OnlinePlay.h"
#include "online/VersionCheck.h"
#include "player/DataManager.h"
#include "player/NoticeService.h"
#include "ui/ClubDisc.h"
#include "ui/GameUi.h"
#include "ui/SoundManager.h"
#include "ui/Toast.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane {
namespace {

// DiscDistance is measured from the centre of the arena to the middle of each disc.
constexpr float DiscDistance = 420, DiscSize = 246;

std::string NoLongerValid() {
    return Texts::Get("Friends_JoinFailed", "Ce défi n'est plus valable.");
}

}  // namespace

// The frame's own cross is turned off because Build adds one, which it needs to lock along with
// the other buttons.
Window::Frame ChallengeWindow::GetFrame() const {
    return {.title = Texts::Get("Friends_ChallengeTitle", "DÉFI"),
            .size = {1560, 780},
            .middle = {0, -20},
            .layer = Layers::Dialog,
            .cross = false};
}

void ChallengeWindow::Build(Rect& page) {
    // A subject that can't be read gives an empty invitation, and an empty sender is then shown as
    // "Un ami".
    challenge = FromJson<FriendInviteMessage>(Subject()).value_or(FriendInviteMessage());
    AddArena(page);
    const std::string who = challenge.from.empty() ? Texts::Get("Friends_SomeFriend", "Un ami") : challenge.from;
    GameUi::Text(page, "Message",
                 {.text = Texts::Get("Friends_Invited", "{0} te défie !", {who}),
                  .size = 76,
                  .smallest = 44,
                  .place = FromTop(392, 100)});
    decline = GameUi::Button(page, "Refuser",
                             {.text = ToUpper(Texts::Get("Friends_Refuse", "Refuser")),
                              .size = 54,
                              .tone = Tone::Dark,
                              .place = At(Anchor::BottomLeft, {418, 142}, {10, -6})});
    accept = GameUi::Button(page, "Accepter",
                            {.text = Texts::Get("Friends_Accept", "ACCEPTER"),
                             .size = 80,
                             .tone = Tone::Gold,
                             .place = At(Anchor::BottomRight, {990, 142}, {-10, -6})});
    cross = GameUi::CloseButton(page, Around({1, 1}, {116, 116}, {40, 80}));
    for (Button* button : {accept.Get(), decline.Get(), cross.Get()}) button->AddSibling<DeliberateTaps>();
    accept->Clicked.Add(this, &ChallengeWindow::Accept);
    decline->Clicked.Add(this, &ChallengeWindow::Decline);
    cross->Clicked.Add(this, &ChallengeWindow::Decline);
    // Applies the current state to the newly made buttons and ball, so a rebuild in the middle of
    // joining doesn't unlock them.
    SetJoining(joining);
    // False only on the first build: a rebuild neither repeats the sound nor the collision of the
    // discs.
    if (std::exchange(animated, true)) return;
    SoundManager::Here().PlaySFX("ClickButtonsExceptGame");
    BumpDiscs();
}

// --- the two players ---

void ChallengeWindow::AddArena(Rect& page) {
    // The two halves go inside the masked shape, whereas the discs, the picture and the ball go in
    // a separate group on the frame and aren't cut by that mask.
    Plate& frame = GameUi::Hollow(page, "Arene", FromTop(-18, 394, -10), 36);
    Image& shape = Ui::Box(frame, "Moities", {.place = Fill(6), .radius = 30});
    shape.AddSibling<ShapeMask>().showsShape = false;
    for (const bool own : {true, false}) AddHalf(shape.GetRect(), own);
    Ui::Box(shape, "Couture",
            {.place = Place{{0.5f, 0}, {0.5f, 1}, {0.5f, 0.5f}, {0, 0}, {12, 0}}, .color = GameUi::Gold});
    Rect& arena = Ui::Group(frame, "Joueurs");
    // Without a profile, the player's disc gets club 0 and an empty name.
    const ProfileData* profile = The<DataManager>().ProfilActu();
    const int club = profile ? profile->idEquipe : 0;
    const std::string own = profile ? profile->nickname : "";
    const Place middle = At(Anchor::Centre, Vec2(DiscSize));
    discs[0] = AddClubDisc(arena, club, own, ClubSide::Player, middle).GetRect();
    discs[1] = AddClubDisc(arena, challenge.team_id, challenge.from, ClubSide::Opponent, middle).GetRect();
    for (int side : {0, 1}) discs[side]->SetPosition({side == 0 ? -DiscDistance : DiscDistance, 4});
    Ui::Box(arena, "Choc",
            {.place = At(Anchor::Centre, Vec2(360)), .sprite = MatchUi::Art("Online/challenge"), .keepAspect = true});
    ball = Ui::Box(arena, "Ballon",
                   {.place = At(Anchor::Centre, Vec2(76)),
                    .sprite = Resources::Load<Sprite>("Collection/ball_cuir"),
                    .keepAspect = true})
               .GetRect();
}

// The mask is needed because the rays, 1300 on each side, are larger than the half they belong to.
// Their centre lies a little towards the outer edge, at 0.43 on the left and 0.57 on the right, so
// that the halves mirror each other.
void ChallengeWindow::AddHalf(Rect& arena, bool own) {
    Rect& half = Ui::Group(arena, own ? "Joueur" : "Adversaire", own ? Share(0, 0, 0.5f, 1) : Share(0.5f, 0, 1, 1));
    half.AddSibling<RectMask>();
    auto& ground = Ui::Group(half, "Fond").AddSibling<Shade>();
    ground.top = Color::Hex(own ? 0x3F93EA : 0xE85B4A);
    ground.bottom = Color::Hex(own ? 0x1F55A8 : 0x9E2A30);
    ground.SetCatchesTouches(false);
    auto& rays = Ui::Group(half, "Rayons", Around({own ? 0.43f : 0.57f, 0.5f}, Vec2(1300))).AddSibling<Rays>();
    rays.SetColor(Color(1, 1, 1, 0.28f));
}

// Moves the discs towards each other and back to where AddArena put them. At k = 0.5 the sine is
// 1, so they stand at 420 - 150 = 270 from the centre; at k = 1 it is 0 again. Each disc is
// checked on every step, as it may be gone before the animation ends.
Routine ChallengeWindow::BumpDiscs() {
    if (UiExperiencePreferences::ReducedMotion()) co_return;
    co_await RealSeconds(0.25f);
    co_await Animate(0.45f, [this](float k) {
        const float nearer = 150 * std::sin(Pi * k);
        for (int side : {0, 1})
            if (discs[side]) discs[side]->SetPosition({(side == 0 ? -1 : 1) * (DiscDistance - nearer), 4});
    });
}

// --- the answer ---

bool ChallengeWindow::IsOpen() const {
    // Compares the whole subject with the notice's content, so another challenge from the same
    // friend doesn't count unless its text is identical.
    const auto& service = The<NoticeService>();
    return std::ranges::any_of(service.Current().notices, [&](const Notice& notice) {
        return notice.content == Subject() && service.IsOpen(notice);
    });
}

void ChallengeWindow::OnFrame() {
    if (Closing()) return;
    // Must come before the other two cases: once the player has accepted, entering a match is
    // expected, and the notice may disappear without the challenge having failed.
    if (joining) {
        ballAngle += 3.9f * Time::RealDelta();
        // Circles the friend's disc clockwise from the top, at 0.6 * 246 = 147.6 from its middle.
        // At 3.9 radians per second, a round takes about 1.6 seconds, during which the ball spins
        // a little over twice.
        ball->SetPosition(Vec2(DiscDistance, 4) + 0.6f * DiscSize * Vec2(std::sin(ballAngle), std::cos(ballAngle)));
        ball->Object().SetLocalRotation(Euler(0, 0, -120 * ballAngle));
    } else if (The<OnlinePlay>().EntersMatch()) {
        Close();  // the player's own search has found an opponent
    } else if (!IsOpen()) {
        Toast::Show(NoLongerValid());
        Close();
    }
}

// The one place that changes joining, so that the flag, the buttons and the ball can't disagree.
void ChallengeWindow::SetJoining(bool on) {
    joining = on;
    for (Button* button : {accept.Get(), decline.Get(), cross.Get()}) button->SetInteractable(!on);
    ball->Object().SetActive(on);
}

// The flag is set before the first wait, so a second press finds it and returns. Each way out
// either unlocks the window for another try or goes on to close it.
Task<> ChallengeWindow::Accept() {
    if (joining) co_return;
    SetJoining(true);
    auto& online = The<OnlinePlay>();
    const Outcome outcome = co_await online.Accept(challenge);
    if (outcome.end == Outcome::Offline) {  // no answer from the server: the player may try again
        Toast::ShowFailure(outcome);
        co_return SetJoining(false);
    }
    while (outcome && online.Waiting()) co_await Delay(0.1f);  // until the match starts or fails
    const std::string why = OnlinePlay::Explain(outcome);
    if (!why.empty()) Toast::Show(why);
    // Comes after the toast, so the player learns the reason before the buttons work again.
    if (outcome.code == PlaysElsewhere) co_return SetJoining(false);  // the player may try again
    // Fills in a reason only when there is no match, Explain gave none and the outcome isn't
    // stale. A lost connection is told apart from a challenge that has lapsed.
    if (!online.InMatch() && why.empty() && outcome.end != Outcome::Stale)
        Toast::Show(online.FailedByConnection() ? VersionCheck::Unreachable() : NoLongerValid());
    The<NoticeService>().ReadAgain();
    // Closing earlier would show the home screen for a moment.
    while (online.InMatch() && !Match::Runtime::LoadingCurtain::Covers()) co_await Delay(0);
    Close();
}

// The server is told by the sender's id, while the notice is dropped by the subject. OnFrame does
// nothing once the window is closing, so the vanished notice doesn't bring up the "no longer
// valid" toast.
void ChallengeWindow::Decline() {
    if (joining) return;
    The<OnlinePlay>().Decline(challenge.from_id);
    Close();
    The<NoticeService>().Drop(Subject());
}

/// Back declines like the cross: not before the player has seen the challenge, nor while joining, when the friend
/// already knows that it is accepted.
bool ChallengeWindow::Back() {
    // The press counts as handled even when it is ignored, so Back can't close the window without
    // declining. Decline itself refuses while joining.
    if (QuickTaps::Ready(*cross)) Decline();
    return true;
}

}  // namespace Vorlane
