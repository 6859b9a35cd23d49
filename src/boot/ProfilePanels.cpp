/*
 * Takes a new player through two pages, the name and then the club. What they accept is kept in
 * the StartScreenUI, so it outlasts moving back and forth between them. NicknamePanel stores a
 * name only after the checks and any needed reservation; TeamPanel creates the profile from both
 * values and plays the transition to the home screen. As the session can end during a wait, both
 * look at DataManager again afterwards and return to the first panel if the data is gone.
 */
#include "boot/ProfilePanels.h"

#include "backend/ServerLink.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "boot/AccountPanels.h"
#include "boot/LoadingManager.h"
#include "boot/ProfileCreator.h"
#include "player/DataManager.h"
#include "protocol/Credentials.h"
#include "ui/Busy.h"
#include "ui/MaxWidthFitter.h"
#include "ui/SoundManager.h"

namespace Vorlane {

// --- the name ---

void NicknamePanel::OnCreated() {
    Rect& card = AddCard(Texts::Get("Start_Nick_Title", "TON PSEUDO"), {1120, 700});
    // Sets the start of the stack, so it must precede the first part. The parts below appear in
    // the order of these calls.
    PlaceNextAt(14);
    AddText(card, "Consigne", Texts::Get("Start_Nick_Explain", "C'est le nom que verront tes adversaires."), 60);
    AddText(card, "Règle",
            Texts::Get("Start_Nick_Rule", "{0} à {1} caractères : lettres, chiffres, - _ et .",
                       {NameMinLength, NameMaxLength}),
            56)
        .SetColor(GameUi::Muted);
    nickname = AddField(card, "nicknameInput", Texts::Get("Start_Nick_Hint", "Pseudo"));
    nickname->limit = NameMaxLength;
    nickname->Submitted.Add(this, &NicknamePanel::Next);
    AddMessage(card);
    AddAction(card, "nicknameNextButton", Texts::Get("Start_Nick_Next", "CONTINUER"))
        .Clicked.Add(this, &NicknamePanel::Next);
}

void NicknamePanel::GoBack() {
    Screen().Show<ChoicePanel>(-1);
}

// Clearing the accepted name also makes Next reserve again, even if the player types the same
// name.
void NicknamePanel::StartOver() {
    nickname->SetText("");
    Screen().nickname.clear();
    Screen().club = 0;
}

void NicknamePanel::Propose(const std::string& name) {
    if (ProfileCreator::Validate(name).empty()) nickname->SetText(name);
}

Task<> NicknamePanel::Next() {
    // Next can be started from the keyboard and from the button. The guard lives until the
    // coroutine ends, so a second call during a server wait stops at the line below.
    const Busy busy(*this);
    if (!busy) co_return;
    const std::string wanted = Trim(nickname->Text());
    std::string error = ProfileCreator::Validate(wanted);
    const auto& data = The<DataManager>();  // not loaded: signed out, or signed in to a lost account that is back
    // A name that was already accepted isn't reserved again, for example when the player comes
    // back from the club page and continues unchanged.
    if (error.empty() && data.IsSaveLoaded() && wanted != Screen().nickname) {
        // This value stays if the server is unavailable, and MessageFor turns it into the
        // connection text.
        Outcome reserved{Outcome::Offline};
        co_await The<ServerLink>().CheckNow();
        if (The<ServerLink>().Available()) {
            reserved = co_await ProfileCreator::Reserve(wanted);
            // Without an answer, the account may have this name now instead of the accepted one.
            if (reserved == Outcome{Outcome::Offline}) Screen().nickname.clear();
        }
        error = ProfileCreator::MessageFor(reserved);
    }
    // Checked after the waits and before the error: once the save is gone, a message about the
    // name would no longer help.
    if (!data.IsSaveLoaded()) co_return ReturnToChoice();
    if (!error.empty()) co_return ShowMessage(error);
    Screen().nickname = wanted;
    Screen().Show<TeamPanel>(1);
}

// --- the club ---

void TeamPanel::OnCreated() {
    constexpr int Columns = 5;
    // The width is fixed at 1906 units, while the height stretches from 3.6 % to 90 % of the
    // parent.
    const Place middle{{0.5f, 0.036f}, {0.5f, 0.9f}, {0.5f, 0.5f}, {0, 0}, {1906, 0}};
    Plate& card = GameUi::Panel(*this, "Carte", middle, {.radius = 54});
    card.AddSibling<MaxWidthFitter>(1906.0f, 0.81f);
    GameUi::Fabric(card);
    GameUi::Ribbon(card, Texts::Get("Start_Team_Title", "CHOISIS TON CLUB"), 1060);
    AddBackButton();

    Rect& grid = Ui::Group(card, "teamGrid", Fill(36, 196, 36, 76));
    const auto& teams = Teams::All();
    // Rounds up, so a partly filled last row counts: 12 teams give (12 + 4) / 5 = 3 rows.
    const int rows = (int(teams.size()) + Columns - 1) / Columns;
    for (int i = 0; i < int(teams.size()); ++i) {
        // Shares count from the bottom, hence the `1 -` that puts the first row on top. With 3
        // rows, team 7 is in column 2 of row 1: x = 0.4, y = 1 - 2/3 = 0.33.
        const float x = float(i % Columns) / Columns, y = 1 - float(i / Columns + 1) / float(rows);
        Place cell = Share(x, y, x + 1.0f / Columns, y + 1.0f / float(rows));
        // Makes each card 22 units smaller than its cell, which leaves the gaps.
        cell.size = {-22, -22};
        auto& team = TeamCardUI::Add(grid, teams[size_t(i)], cell);
        team.Clicked.Add(this, [this, id = team.TeamId()] {
            Screen().club = id;
            ShowChoice();
        });
        cards.emplace_back(team);
    }
    start = GameUi::Button(card, "teamStartButton",
                           {.text = Texts::Get("Start_Team_Play", "ENTRER SUR LE TERRAIN"),
                            .size = 60,
                            .tone = Tone::Gold,
                            .place = At(Anchor::Bottom, {890, 136}, {0, 44})});
    start->Clicked.Add(this, &TeamPanel::StartPlaying);
}

void TeamPanel::Opened() {
    StartPanel::Opened();
    // The club may have been cleared by StartOver since the last visit, so the marks are set anew.
    ShowChoice();
}

void TeamPanel::GoBack() {
    if (entering) return;
    Screen().Show<NicknamePanel>(-1);
}

// Screen().club is the source and `selected` follows from it. If no card matches, `selected` stays
// empty and the start button is disabled.
void TeamPanel::ShowChoice() {
    selected = {};
    for (auto& card : cards) {
        const bool chosen = card->TeamId() == Screen().club;
        if (chosen) selected = card;
        card->SetSelected(chosen);
    }
    start->SetInteractable(bool(selected));
}

void TeamPanel::StartPlaying() {
    if (!selected || Screen().nickname.empty()) return;
    // The order matters: without a loaded save, Create isn't called at all.
    if (!The<DataManager>().IsSaveLoaded() || !ProfileCreator::Create(Screen().nickname, selected->TeamId()))
        return ReturnToChoice();
    // Must happen before EnterGame first waits, or a second tap could create the profile again.
    Get<CanvasGroup>()->SetInteractable(false);
    entering = true;
    EnterGame();
}

/// Moves the club's crest to the middle while the screen fades to black, then opens the home screen.
Routine TeamPanel::EnterGame() {
    SoundManager::Here().PlaySFX("ui_confirm");
    const Ref<Image> veil = Ui::Box(Screen(), "Rideau", {.color = Color(0, 0, 0, 0), .catchesTouches = true});
    Image& crest = selected->Crest();
    const Vec2 size = crest.GetRect().Size();
    const auto corners = crest.GetRect().Corners();
    // Opposite corners average to the crest's centre, converted to the veil's coordinates. If that
    // fails, the copy starts in the middle and only grows.
    const Vec2 from = veil->GetRect().ToLocal((corners[0] + corners[2]) * 0.5f).value_or(Vec2(0));
    const Ref<Image> flying = Ui::Box(
        *veil, "Ecusson", {.place = At(Anchor::Centre, size, from), .sprite = crest.GetSprite(), .keepAspect = true});
    crest.Object().SetActive(false);
    co_await Animate(0.45f, [veil, flying, from](float k) {
        // Fast at first, then slowing: at k = 0.5 the crest has done 0.875 of its way, while the
        // veil is at half its final alpha. The copy ends at twice its size.
        const float moved = 1 - (1 - k) * (1 - k) * (1 - k);
        veil->SetAlpha(0.92f * k);
        flying->GetRect().SetPosition(from * (1 - moved));
        flying->Object().SetLocalScale(1 + moved);
    });
    co_await RealSeconds(0.25f);
    // Asked only now, because the profile may have been lost during the 0.7 s of animation and
    // pause.
    if (The<DataManager>().ProfilActu()) co_return LoadingManager::OpenHome(true);
    // Another phone has ended this session meanwhile.
    veil->Object().Destroy();
    // From here on, undoes what StartPlaying and this coroutine changed. Otherwise the panel would
    // ignore touches and Back on the next visit.
    crest.Object().SetActive(true);
    Get<CanvasGroup>()->SetInteractable(true);
    entering = false;
    ReturnToChoice();
}

}  // namespace Vorlane
