/*
 * Builds the header's widgets and refills them whenever their data changes. Build creates
 * everything from scratch and runs again after a language change; the Show methods only write into
 * the widgets that exist at that moment. Save, collection and avatar changes all lead to
 * ShowPlayer, wallet changes to ShowMoney, and badge changes to ShowBadge. Window changes alter
 * only whether the header blocks touches.
 */
#include "home/HomeHeader.h"

#include "base/Texts.h"
#include "home/DownloadButton.h"
#include "home/HomeScreen.h"
#include "home/LocalMatch.h"
#include "player/AvatarService.h"
#include "player/CollectionService.h"
#include "player/DataManager.h"
#include "player/Wallet.h"
#include "ui/Amount.h"
#include "ui/Badges.h"
#include "ui/ClubCrest.h"
#include "ui/GameUi.h"
#include "ui/Landmarks.h"
#include "ui/PlayerCardLook.h"
#include "ui/RemotePicture.h"
#include "ui/Window.h"

namespace Vorlane {

void HomeHeader::OnCreated() {
    // Made once, outside Build, so the group that UpdateTouches uses outlives a rebuild for
    // another language.
    touches = AddSibling<CanvasGroup>();
    // Must come before the subscriptions below: their handlers write to widgets that Build
    // creates.
    Build();
    Texts::LanguageChanged().Add(this, &HomeHeader::Build);
    Badges::Changed().Add(this, &HomeHeader::ShowBadge);
    Windows::Changed().Add(this, &HomeHeader::UpdateTouches);
    auto& data = The<DataManager>();
    data.OnSaveLoaded.Add(this, &HomeHeader::ShowPlayer);
    data.OnSaveChanged.Add(this, &HomeHeader::ShowPlayer);
    The<CollectionService>().Changed.Add(this, &HomeHeader::ShowPlayer);
    The<AvatarService>().Changed.Add(this, &HomeHeader::ShowPlayer);
    The<Wallet>().Changed.Add(this, &HomeHeader::ShowMoney);
}

void HomeHeader::Build() {
    GameUi::Clear(*this);
    BuildPlayer();
    BuildMoney();
    DownloadButton::Add(*this, At(Anchor::TopRight, {118, 118}, {-320, -14}));
    bell = AddIcon("Notifications", "Home/bell", 176);
    // A rebuild makes a new bell, so the landmark has to be set again each time.
    Landmarks::Set("notifications", {bell->Get<Rect>()});
    bell->Clicked.Add(this, [] { HomeScreen::Open("notifications"); });
    AddIcon("Parametres", "Home/gear", 32).Clicked.Add(this, [] { HomeScreen::Open("settings"); });
    // The new widgets are still blank, and the events report only later changes, so they are
    // filled here at once.
    ShowPlayer();
    ShowMoney();
    ShowBadge();
}

void HomeHeader::ShowBadge() {
    GameUi::Badge(*bell, Badges::Of("notifications"));
}

void HomeHeader::BuildPlayer() {
    Plate& plate =
        GameUi::Panel(*this, "Bouton Profil", At(Anchor::TopLeft, {604, 110}, {28, -16}), {.radius = 32, .depth = 8});
    GameUi::MakeButton(plate).Clicked.Add(this, [] { HomeScreen::Open("profile"); });
    Landmarks::Set("profile", {plate.GetRect()});

    Plate& frame = GameUi::Panel(plate, "Portrait", At(Anchor::Left, {122, 122}),
                                 {.radius = 30, .line = 5, .depth = 0, .gloss = 0, .shadow = 0, .golden = true});
    face = Ui::Box(frame, "Visage", {.place = Fill(19), .keepAspect = true});
    face->AddSibling<RemotePicture>();
    name =
        GameUi::Text(plate, "Nom",
                     {.size = 41, .place = Share(0.225f, 0.47f, 0.83f, 0.95f), .align = Align::Left, .ellipsis = true});
    points = GameUi::Text(
        plate, "Points",
        {.size = 36, .place = Share(0.225f, 0.1f, 0.83f, 0.52f), .color = GameUi::Gold, .align = Align::Left});
    crest = Ui::Box(plate, "Blason", {.place = At(Anchor::Right, {76, 76}, {-24, 3}), .keepAspect = true});
}

void HomeHeader::BuildMoney() {
    coins = Ui::Amount(*this, {.place = At(Anchor::TopRight, {352, 84}, {-746, -29}), .plus = true});
    coins->PlusClicked.Add(this, [] { HomeScreen::Open("wheel"); });
    tickets = Ui::Amount(*this, {.place = At(Anchor::TopRight, {238, 84}, {-450, -29}), .currency = Currency::Billets});
}

// `right` is a positive distance from the right edge, negated for the place. The offsets 32, 176
// and 320 (the last for the download button) set the buttons 144 apart; at a width of 118 that
// leaves gaps of 26.
Button& HomeHeader::AddIcon(const char* label, const char* picture, float right) {
    const Place place = At(Anchor::TopRight, {118, 118}, {-right, -14});
    return GameUi::Button(*this, label, {.tone = Tone::Teal, .place = place, .icon = MatchUi::Art(picture)});
}

// Works without a profile too: the name is then blank, the points are 0 and the crest is looked up
// for club 0.
void HomeHeader::ShowPlayer() {
    const ProfileData* profile = The<DataManager>().ProfilActu();
    name->SetText(profile ? profile->nickname : "");
    // The number is grouped and inserted first; the plural form is chosen from the finished text.
    points->SetText(Texts::ChoosePlural(
        Texts::Get("Home_Points", "{0} pt(s)", {GameUi::GroupDigits(profile ? profile->stats.NbrPoint : 0)})));
    crest->SetSprite(ClubCrest(profile ? profile->idEquipe : 0));
    crest->SetEnabled(crest->GetSprite() != nullptr);

    // The crest is the first choice of portrait, replaced by the captain's icon or the player's
    // own photo when there is one. It also serves as a marker: the callback below takes a face
    // that still equals the crest as not yet replaced, so this line has to precede WithIcon.
    face->SetSprite(crest->GetSprite());
    if (const PlayerCard* captain = LocalMatch::Captain())
        PlayerCardLook::WithIcon(*face, *captain, [this, captain](std::shared_ptr<Sprite> icon) {
            // A downloaded icon may come after the player's own photo, or after another captain was chosen.
            if (face->GetSprite() != crest->GetSprite() || captain != LocalMatch::Captain()) return;
            // Reached also when both sprites are null, since they compare equal then.
            face->SetSprite(std::move(icon));
            // Without a crest, the end of ShowPlayer may have disabled the face before the icon
            // arrived.
            face->SetEnabled(true);
        });
    face->Get<RemotePicture>()->Show(AvatarService::PictureAddress(The<AvatarService>().CurrentUrl()));
    face->SetEnabled(face->GetSprite() != nullptr);
}

void HomeHeader::ShowMoney() {
    const auto& wallet = The<Wallet>();
    // Until the wallet has loaded, the amounts stay as they were built instead of showing balances
    // that aren't known yet.
    if (!wallet.Loaded()) return;
    coins->Set(wallet.BalanceOf(Pay::Pieces));
    tickets->Set(wallet.BalanceOf(Pay::Billets));
}

/// While a panel is open, touches pass through to its veil, which may close it.
void HomeHeader::UpdateTouches() {
    const Window* top = Windows::Top();
    // A page leaves the header usable, as does having no window at all; every other form of window
    // turns its touches off.
    touches->SetBlocksTouches(!top || top->GetForm() == Window::Form::Page);
}

}  // namespace Vorlane
