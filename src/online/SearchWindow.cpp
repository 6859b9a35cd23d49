/*
 * Shows the search for an opponent as a full screen, from the wait to the introduction of both
 * sides. `Build` starts a search or joins one already running, then listens to `OnlinePlay`, whose
 * changes all lead to `UpdateState`. That method chooses between waiting on, introducing the
 * opponent, and leaving. `found` divides the two phases: before it the clock runs and the search
 * can be cancelled, afterwards only the loss of the match matters. `OnFrame` moves the clock and
 * the tips.
 */
#include "online/SearchWindow.h"

#include <array>

#include "base/Random.h"
#include "base/Texts.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "online/OnlinePlay.h"
#include "online/OnlinePoster.h"
#include "online/UpdateWindow.h"
#include "player/GameContentText.h"
#include "player/TournamentService.h"
#include "ui/CpuCrest.h"
#include "ui/GameUi.h"
#include "ui/SoundManager.h"
#include "ui/Toast.h"

namespace Vorlane {

using Match::Runtime::VersusStage;

namespace {

// `BuildFoot` and `BuildTip` both use these, so that the button and the tip strip line up.
constexpr float Bottom = 34, Edge = 60;  // margins of the bottom row
constexpr float TipSeconds = 5;

struct Tip {
    const char *key, *french;
};
// The size must equal the number of entries: a larger one would leave null texts at the end, which
// `ShowTip` could pick.
constexpr std::array<Tip, 9> Tips{{
    {"Tip_Cancel", "Ramène ton doigt dans le cercle du pion pour renoncer à ton geste : le coup n'est pas perdu."},
    {"Tip_TwoFingers", "Un pion collé à la bande ? Garde un doigt dessus et vise avec un second, posé où tu veux."},
    {"Tip_Scorer", "Le but revient au dernier pion qui a touché le ballon, même s'il l'a lancé de loin."},
    {"Tip_OwnGoal", "Un but contre son camp est inscrit à son auteur, mais ne lui rapporte aucune expérience."},
    {"Tip_Trapped", "Un ballon réellement enfermé et immobile pendant quatre coups chacun est remis au centre."},
    {"Tip_Ring", "Les pions qui brillent peuvent jouer. Une gemme au bord d'un pion : son pouvoir est prêt."},
    {"Tip_Xp", "Tes cartes progressent à chaque match classé, gagné ou perdu."},
    {"Tip_Turn",
     "Tu peux enchaîner les passes pendant ton tour. Une frappe sans passe ou la fin du temps donne la main à "
     "l’adversaire."},
    {"Tip_PassCharge",
     "Pour passer : charge à 50 % ou moins et vise le halo d’un coéquipier. Un pouvoir de tir reste une frappe."},
}};

// Cuts off fractions and never goes below zero: 65.9 gives "1:05", a negative time "0:00".
std::string Clock(double seconds) {
    const int whole = int(std::max(0.0, seconds));
    return std::to_string(whole / 60) + (whole % 60 < 10 ? ":0" : ":") + std::to_string(whole % 60);
}

std::string Connecting() {
    return Texts::Get("Ranked_Connecting", "Connexion au serveur…");
}

}  // namespace

Window::Frame SearchWindow::GetFrame() const {
    return {.form = Form::Screen, .veil = 1, .cross = false};
}

void SearchWindow::Build(Rect& page) {
    auto& play = The<OnlinePlay>();
    // A challenge, a resumed match or a search begun elsewhere is only followed. `startedSearch`
    // remembers the difference for `GoBack`.
    if (!play.Waiting() && !play.InMatch()) {
        play.Search(Subject());
        startedSearch = true;
    }
    // Set once, so building the page again doesn't restart the clock.
    if (openedAt == 0) openedAt = Time::RealNow();
    stage = VersusStage::Build(page);
    foot = Ui::Group(page, "Pied de page");
    found = false;
    ShowWaiting();
    // `UpdateState` uses the stage and the foot, so it is connected only after both exist. The
    // direct call after it catches up on whatever changed before, such as a search that has
    // already failed.
    play.Changed.Add(this, &SearchWindow::UpdateState);
    UpdateState();
}

// The opponent's half has a friend's name, or the cup opponent's name and crest. In an ordinary
// search it stays blank.
void SearchWindow::ShowWaiting() {
    const Tournament* cup = Cup();
    Match::Runtime::Poster::Half other{.name = The<OnlinePlay>().Friend()};
    if (cup) {
        const int opponent = TournamentService::OpponentOf(*cup);
        other = {.name = GameContentText::Team(opponent, cup->opponent_name), .crest = CpuCrest::Get(opponent)};
    }
    // The player's half comes first here, hence slot 0. `ShowOpponent` uses the slot from the
    // server instead.
    stage->Show({.title = Title(),
                 .cup = cup ? TournamentService::StageName(cup->stage) : "",
                 .sides = {OnlinePoster::Self(cup), std::move(other)}},
                0, VersusStage::Moment::Waiting);
    BuildFoot(true);
}

// The first case that fits wins. A challenge keeps its title even while the match is being joined,
// and a cup never shows that it is connecting.
std::string SearchWindow::Title() const {
    const auto& play = The<OnlinePlay>();
    if (play.Resumed()) return Texts::Get("Ranked_Resuming", "Retour dans ton match en cours…");
    if (!play.Friend().empty()) return Texts::Get("Friends_ChallengeTitle", "DÉFI");
    if (play.Now() == OnlinePlay::State::Joining)
        return Texts::Get("Ranked_Joining", "Adversaire trouvé ! Connexion au match…");
    if (Cup()) return Texts::Get("Cup_Preparing", "Préparation de ton adversaire CPU…");
    if (play.Now() == OnlinePlay::State::Connecting) return Connecting();
    if (!play.Tournament().empty()) return Texts::Get("Tournament_Searching", "Recherche d'un adversaire du tournoi…");
    return Texts::Get("Ranked_Searching", "Recherche d'un adversaire…");
}

/// The cup whose next match is being joined; null when searching for a human opponent.
const Tournament* SearchWindow::Cup() const {
    const Tournament* tournament = The<TournamentService>().Find(The<OnlinePlay>().Tournament());
    return tournament && tournament->cpu_only ? tournament : nullptr;
}

void SearchWindow::UpdateState() {
    const auto& play = The<OnlinePlay>();
    // Changes can still arrive while the window closes. Without this check, one of them could lead
    // to `GoBack` a second time.
    if (Closing()) return;
    if (found) {
        if (!play.InMatch()) GoBack();  // the match was cancelled
    } else if (play.InMatch() && play.Resumed()) {
        Close();  // a resumed match needs no introduction
    } else if (play.InMatch()) {
        // Must be set before `ShowOpponent`: the new foot asks `AwaitedFriend`, which would
        // otherwise still announce that the friend is awaited.
        found = true;
        ShowOpponent();
    } else if (play.WantsSearchWindow()) {
        stage->Retitle(Title());
        // Updates the line about the friend at once, for example when connecting is over. Ordinary
        // tips are left alone, or each change of state would replace the one being read.
        if (!AwaitedFriend().empty()) ShowTip();
        if (cancel) cancel->SetInteractable(play.Now() != OnlinePlay::State::Joining);
    } else {
        // An end without a reason closes the window silently.
        if (!play.Failure().empty())
            Toast::Show(play.Failure(), play.FailedByConnection() ? "Online/no_connection" : "");
        GoBack();
    }
}

// Opens the page the search belongs to, but only if this window began the search and nothing is
// running any more. A window that merely followed a search just closes.
void SearchWindow::GoBack() {
    Close();
    const auto& play = The<OnlinePlay>();
    if (Windows::Find(UpdateWindow::Name)) return;  // opening a page would close it
    if (startedSearch && !play.Waiting() && !play.InMatch())
        Windows::Open(Subject().empty() ? "ranked" : "tournaments");
}

// Only for a match that has started, since the start message is read without a check. It is
// copied, so a later change to the live match doesn't affect the poster.
void SearchWindow::ShowOpponent() {
    const OnlineStartMessage start = *The<LiveMatch>().Start();
    auto poster = OnlinePoster::Of(start);
    poster.title = Texts::Get("Ranked_Found", "ADVERSAIRE TROUVÉ !");
    stage->Show(std::move(poster), start.slot, VersusStage::Moment::Found);
    SoundManager::Here().PlaySFX("ClickButtonsExceptGame");
    BuildFoot(false);
}

/// Cancels the search. `Stop` does nothing once the opponent is found.
bool SearchWindow::Back() {
    The<OnlinePlay>().Stop();
    return true;
}

void SearchWindow::BuildFoot(bool cancels) {
    constexpr float ButtonWide = 470;
    GameUi::Clear(*foot);
    // Leaves room for the button: 60 margin, 470 button and 34 gap make 564 from the right edge.
    // Without a button only the margin of 60 stays free.
    if (!Cup()) BuildTip(cancels ? Edge + ButtonWide + 34 : Edge);
    if (!cancels) return;
    cancel = GameUi::Button(*foot, "Bouton Annuler",
                            {.text = Texts::Get("Ranked_CancelSearch", "ANNULER"),
                             .place = At(Anchor::BottomRight, {ButtonWide, 130}, {-Edge, Bottom - 4})});
    cancel->Clicked.Add(this, &SearchWindow::Back);
}

/// Not for a cup's match, which begins at once and whose cards need the space.
void SearchWindow::BuildTip(float right) {
    constexpr float High = 124;
    // The strip stretches with the row, so its width is given as what is missing from the full
    // width: 60 + 564 = 624 beside the button, 120 without it.
    Plate& strip =
        GameUi::Hollow(*foot, "Conseil", Place{{0, 0}, {1, 0}, {0, 0}, {Edge, Bottom}, {-Edge - right, High}});
    const bool asked = !AwaitedFriend().empty();
    Ui::Box(strip, "Image",
            {.place = At(Anchor::Left, {118, 118}, {34, 10}),
             .sprite = Resources::Load<Sprite>(asked ? "Emotes/impatience" : "Emotes/reflexion"),
             .keepAspect = true});
    tip = GameUi::Text(strip, "Texte",
                       {.size = 42, .smallest = 32, .place = Fill(180, 8, 40, 8), .align = Align::Left, .wrap = true});
    nextTip = 0;
    ShowTip();
}

// Before `Build` there is no stage, and a cup's match has no tip. Tips go on changing after the
// opponent is found, while the clock stands still.
void SearchWindow::OnFrame() {
    if (!stage || Closing()) return;
    if (!found) stage->SetClock(Clock(Time::RealNow() - openedAt));
    if (tip && Time::RealNow() >= nextTip) ShowTip();
}

std::string SearchWindow::AwaitedFriend() const {
    return found ? "" : The<OnlinePlay>().Friend();
}

/// Shows another tip than the last one, or what has become of the challenge to a friend.
void SearchWindow::ShowTip() {
    // Set before the branch, so the line about a friend also waits five seconds until its next
    // refresh.
    nextTip = Time::RealNow() + TipSeconds;
    const std::string name = AwaitedFriend();
    if (!name.empty())
        return tip->SetText(The<OnlinePlay>().Now() == OnlinePlay::State::Connecting
                                ? Connecting()
                                : Texts::Get("Friends_Waiting", "Défi envoyé à {0}. En attente...", {name}));
    const int count = int(Tips.size());
    const int next = Random::Shared().Range(0, count);
    // A repeated draw moves on to the following tip and wraps at the end: with nine tips, 4 after
    // 4 becomes 5, and 8 after 8 becomes 0.
    shownTip = next == shownTip ? (next + 1) % count : next;
    tip->SetText(Texts::Get(Tips[size_t(shownTip)].key, Tips[size_t(shownTip)].french));
}

}  // namespace Vorlane
