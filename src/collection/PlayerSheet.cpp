/*
 * Shows a player card with its values or description, a squad button and a panel for spending
 * experience cards. Draw clears the sheet and rebuilds it from the collection, the squad draft and
 * the downloads, while the chosen view and experience card are kept in choice. ChooseExperience
 * has to run before the panels are added, because Gain depends on its selection and feeds the
 * previewed values, level and upgrade button. Taps on the squad and upgrade buttons only send
 * their request; the services' Changed events then bring the redraw. Show must come first, as it
 * sets the card.
 */
#include "collection/PlayerSheet.h"

#include <algorithm>

#include "base/Text.h"
#include "base/Texts.h"
#include "cards/CardProgression.h"
#include "cards/Kingdoms.h"
#include "cards/PowerText.h"
#include "collection/ItemTile.h"
#include "engine/ui/QuickTaps.h"
#include "match/SquadProgression.h"
#include "match_setup/DownloadPrompt.h"
#include "player/ResourceDownloads.h"
#include "player/SquadDraft.h"
#include "ui/FadingListEdge.h"
#include "ui/GameUi.h"
#include "ui/Landmarks.h"
#include "ui/PlayerCardLook.h"
#include "ui/RarityLook.h"
#include "ui/SoundManager.h"
#include "ui/Toast.h"

namespace Vorlane {

using Match::PionStat;
using Match::PlayerRole;
using Match::SquadProgression;

namespace {

// The order matters: ChooseExperience takes the first kind that the player has, and AddUpgrade
// places the cards from left to right in this order.
constexpr const char* ExperienceCards[] = {"xp_fragment", "xp_small", "xp_large"};
constexpr Color GroundColor = Color::Hex(0x071F29);
constexpr Color GainColor = Color::Hex(0x8EE9D4);  // the gain that an upgrade would bring

// The stat whose bar is drawn in gold. Any role other than keeper and defender falls to Power.
PionStat MainStat(PlayerRole role) {
    switch (role) {
        case PlayerRole::Gardien: return PionStat::Stability;
        case PlayerRole::Defenseur: return PionStat::Glide;
        default: return PionStat::Power;
    }
}

// Both values are shares of the full width and are cut off at 1. The gain is drawn from the left
// edge and the current value on top of it, so only the difference stays visible: with 0.4 now and
// 0.6 after, the gain colour shows from 0.4 to 0.6. A value of 0 draws nothing.
void AddBar(Component& parent, const Place& place, float now, float after, Color color) {
    constexpr float Radius = 12;
    Image& bar = Ui::Box(parent, "Barre", {.place = place, .color = GroundColor, .radius = Radius});
    if (after > now)
        Ui::Box(bar, "Gain prévu",
                {.place = Share(0, 0, std::min(after, 1.0f), 1), .color = GainColor, .radius = Radius});
    if (now > 0)
        Ui::Box(bar, "Actuel", {.place = Share(0, 0, std::min(now, 1.0f), 1), .color = color, .radius = Radius});
}

PlateLook Inset() {
    return {
        .top = Color::Hex(0x0F3540), .bottom = Color::Hex(0x0C2B35), .radius = 30, .depth = 0, .gloss = 0, .shadow = 0};
}

}  // namespace

void PlayerSheet::Show(const PlayerCard& shown) {
    card = &shown;
    // Showing the same card again keeps the view and the selected experience card; another card
    // starts afresh.
    if (choice.card != card->id) choice = {card->id};
    The<CollectionService>().Changed.Add(this, &PlayerSheet::Draw);
    The<SquadDraft>().Changed.Add(this, &PlayerSheet::Draw);
    Draw();
}

void PlayerSheet::Draw() {
    GameUi::Clear(*this);
    ChooseExperience();
    AddHeader();
    AddCard();
    Plate& panel = GameUi::Panel(*this, "Statistiques", Share(0.31f, 0.27f, 0.65f, 0.84f), Inset());
    choice.details ? AddDetails(panel) : AddStats(panel);
    AddSquadAction();
    AddUpgrade();
}

bool PlayerSheet::Owned() const {
    return The<CollectionService>().Current().Has(card->id);
}
int PlayerSheet::Xp() const {
    return The<CollectionService>().Current().XpOf(card->id);
}
bool PlayerSheet::Maxed() const {
    return CardProgression::IsMaxed(The<CollectionService>().Current(), *card);
}

/// The request may have started before this sheet was opened, so ask the service.
bool PlayerSheet::Improving() const {
    return The<CollectionService>().Using();
}

// The experience that one selected card would give. It is 0 if nothing is selected, or if the
// player card isn't owned or is at its maximum, and the callers take 0 as "no preview". The result
// isn't limited to what is left up to MaxXp, so callers cap the sum themselves.
int PlayerSheet::Gain() const {
    const CollectionItem* item = CollectionCatalog::Find(choice.experience);
    return item && Owned() && !Maxed() ? item->GivenXp() : 0;
}

/// At first, selects the smallest experience card that the player has. It never moves on to another kind by itself: the
/// player may still be tapping "upgrade".
void PlayerSheet::ChooseExperience() {
    const PlayerCollection& collection = The<CollectionService>().Current();
    if (collection.Has(choice.experience)) return;
    // Reached when the selected kind isn't in the collection. If one was selected, it has run out:
    // usedUp then blocks an automatic choice until the player taps a card. After the last
    // "xp_small", for example, the selection is empty and Gain is 0, even if there are "xp_large"
    // cards left.
    choice.usedUp |= !choice.experience.empty();
    choice.experience.clear();
    if (choice.usedUp) return;
    const auto first = std::ranges::find_if(ExperienceCards, [&](const char* id) { return collection.Has(id); });
    // With no experience cards at all, the selection stays empty and usedUp stays false, so the
    // next Draw looks again.
    choice.experience = first == std::end(ExperienceCards) ? "" : *first;
}

// --- header, card and values ---

void PlayerSheet::AddHeader() {
    GameUi::Title(
        *this, "Nom",
        {.text = ToUpper(card->Name()), .size = 72, .place = Share(0.31f, 0.925f, 0.94f, 1), .align = Align::Left});
    const std::string identity = CollectionCatalog::RoleName(card->role) + "  ·  " + Kingdoms::Name(card->origin) +
                                 "  ·  " + CollectionCatalog::RarityName(card->rarity);
    GameUi::Text(*this, "Identité",
                 {.text = identity,
                  .size = 38,
                  .place = Share(0.31f, 0.865f, 0.94f, 0.925f),
                  .color = RarityLook::Ink(card->rarity),
                  .align = Align::Left});
}

void PlayerSheet::AddCard() {
    Rect& place = Ui::Group(*this, "Carte du joueur", Share(0, 0.17f, 0.285f, 1));
    const PlayerCollection& collection = The<CollectionService>().Current();
    place.AddSibling<CardHoloTilt>();
    CollectibleCardView::Create(place,
                                PlayerCardLook::Data(*card, CardProgression::LevelOf(collection, *card), Owned()));
    // A redraw is needed after a download because the squad button's caption and action depend on
    // it.
    download = DownloadPrompt::Attach(place, *card, [this] { Draw(); });
    auto& details = GameUi::Button(*this, "Détails",
                                   {.text = choice.details ? Texts::Get("Viewer_Stats", "STATISTIQUES")
                                                           : Texts::Get("Viewer_PowerDetails", "POUVOIR & DÉTAILS"),
                                    .size = 38,
                                    .tone = Tone::Dark,
                                    .place = Share(0, 0, 0.285f, 0.145f)});
    details.Clicked.Add(this, [this] {
        choice.details = !choice.details;
        Draw();
    });
}

void PlayerSheet::AddStats(Component& panel) {
    const PlayerCollection& collection = The<CollectionService>().Current();
    const auto now = CardProgression::RatingsOf(collection, *card);
    // Capped, so that the preview never goes past the level of MaxXp. With a Gain of 0 this is the
    // current level, and no increase is previewed.
    const int level = CardProgression::LevelFor(std::min(Xp() + Gain(), CardProgression::MaxXp));
    const auto after = CardProgression::RatingsAtLevel(collection, *card, level);
    constexpr float Rows = float(std::size(Match::AllPionStats));
    for (PionStat stat : Match::AllPionStats) {
        // The stat's numeric value is its row, so the values must run from 0 without gaps. The
        // rows share 0.94 of the panel's height from 0.97 downwards: with five stats, the one
        // numbered 1 would begin at 0.97 − 0.188 = 0.782.
        const float top = 0.97f - float(int(stat)) * 0.94f / Rows;
        Rect& row = Ui::Group(panel, "Stat", Share(0.06f, top - 0.94f / Rows, 0.94f, top));
        AddStat(row, stat, now.Of(stat), after.Of(stat));
    }
}

void PlayerSheet::AddStat(Component& row, PionStat stat, int now, int after) {
    GameUi::Text(
        row, "Nom",
        {.text = CardProgression::StatName(stat), .size = 36, .place = Share(0, 0.38f, 0.6f, 1), .align = Align::Left});
    // Gives "62 → 65" if the selected card would raise the stat, otherwise just "62".
    const std::string value = std::to_string(now) + (after > now ? " → " + std::to_string(after) : "");
    GameUi::Text(row, "Valeur",
                 {.text = value,
                  .size = 38,
                  .place = Share(0.5f, 0.38f, 1, 1),
                  .color = after > now ? GainColor : Color::White,
                  .align = Align::Right});
    // Bars are measured against the ceiling of the card's rarity: 60 with a ceiling of 80 fills
    // three quarters. Bars of equal length on cards of different rarities can thus stand for
    // different values.
    const float most = float(CardProgression::CeilingOf(card->rarity));
    AddBar(row, Share(0, 0.1f, 1, 0.34f), float(now) / most, float(after) / most,
           stat == MainStat(card->role) ? GameUi::Gold : GameUi::Primary);
}

void PlayerSheet::AddDetails(Component& panel) {
    std::string text = card->Description();
    if (const std::string power = PowerText::Of(card->power); !power.empty()) text += "\n\n" + power;
    // Temperament and potential are shown only for a card that the player owns.
    if (const auto talent = The<CollectionService>().Current().TalentOf(card->id); talent && Owned())
        text += "\n\n" + CardProgression::TemperamentName(talent->temperament) + " (" +
                CardProgression::TemperamentEffect(talent->temperament) + ") · " +
                CardProgression::PotentialWord(*talent);
    ScrollView& scroll = Ui::Scroll(panel, "Détails défilants", Fill(30, 18, 30, 18));
    FadingListEdge::Add(scroll);
    Label& label =
        GameUi::Text(*scroll.content, "Détails",
                     {.text = text, .size = 32, .align = Align::Left, .vertical = VerticalAlign::Top, .wrap = true});
    // The height is measured with the text wrapped at the scroll view's width, so that the content
    // is as high as the whole text, plus a margin of 12.
    scroll.content->SetHeight(label.PreferredSize(scroll.Get<Rect>()->Size().x).y + 12);
}

// --- the squad ---

void PlayerSheet::AddSquadAction() {
    const auto& draft = The<SquadDraft>();
    const int count = int(draft.Cards().size());
    const bool ready = The<ResourceDownloads>().IsReady(*card), inSquad = draft.Contains(card->id);
    const auto verdict = SquadRules::CanAdd(The<CollectionService>().Current(), draft.Cards(), card);
    const bool fits = verdict == SquadRules::Verdict::Ok, full = count >= SquadRules::Size;

    std::string status = Texts::Get("Viewer_SquadCount", "ÉQUIPE {0} / {1}", {count, SquadRules::Size});
    // The reason replaces the squad count only if the squad rules are the real obstacle, not if
    // the card is missing, not downloaded or already in the squad.
    if (Owned() && ready && !inSquad && !fits) status = SquadRules::Explain(verdict);
    GameUi::Text(*this, "État",
                 {.text = status,
                  .size = 32,
                  .smallest = 26,
                  .place = Share(0.31f, 0.165f, 0.65f, 0.255f),
                  .color = GameUi::Muted,
                  .wrap = true});

    // The first case that fits wins, in the order in which the obstacles must be cleared: own the
    // card, download it, then find a place. A card that doesn't fit reads "ÉQUIPE COMPLÈTE" if all
    // places are taken, and otherwise "POSTE INDISPONIBLE".
    const std::string caption = !Owned()  ? Texts::Get("Viewer_NotObtained", "NON OBTENUE")
                                : !ready  ? Texts::Get("Viewer_Download", "TÉLÉCHARGER")
                                : inSquad ? Texts::Get("Viewer_Remove", "RETIRER")
                                : fits    ? Texts::Get("Viewer_Add", "AJOUTER À L'ÉQUIPE")
                                : full    ? Texts::Get("Viewer_Full", "ÉQUIPE COMPLÈTE")
                                          : Texts::Get("Viewer_PositionUnavailable", "POSTE INDISPONIBLE");
    // An owned card that isn't downloaded can be tapped even if it doesn't fit, since the tap then
    // only downloads it. The button is locked while an upgrade or a save of the draft is running.
    const bool can = Owned() && (fits || inSquad || !ready) && !Improving() && !draft.Saving();
    auto& button = GameUi::Button(
        *this, "Action équipe",
        {.text = caption, .size = 44, .tone = can ? Tone::Teal : Tone::Dark, .place = Share(0.31f, 0, 0.65f, 0.155f)});
    button.AddSibling<DeliberateTaps>();
    button.SetInteractable(can);
    button.Clicked.Add(this, &PlayerSheet::ActOnSquad);
}

void PlayerSheet::ActOnSquad() {
    // The download comes first, and the player has to tap again to add the card to the squad.
    if (download) {
        download->Download();
        return;
    }
    auto& draft = The<SquadDraft>();
    draft.Contains(card->id) ? draft.Remove(*card) : draft.Add(*card);
}

// --- experience ---

void PlayerSheet::AddUpgrade() {
    Plate& panel = GameUi::Panel(*this, "Amélioration", Share(0.675f, 0, 1, 0.84f), {.radius = 36, .depth = 8});
    // This group stays empty and only marks an area: the experience cards and the button are added
    // to the panel itself, within the same bounds.
    Landmarks::Set("upgrade", {Ui::Group(panel, "Cartes et bouton", Share(0.03f, 0.015f, 0.97f, 0.68f))});
    AddLevel(panel, Gain());
    GameUi::Title(
        panel, "Choix XP",
        {.text = Texts::Get("Viewer_XpCards", "CARTES XP"), .size = 42, .place = Share(0.07f, 0.58f, 0.93f, 0.66f)});
    // Counts only the cards found in the catalogue, so an unknown id leaves no hole in the row.
    int place = 0;
    for (const char* id : ExperienceCards)
        if (const CollectionItem* item = CollectionCatalog::Find(id)) AddExperienceCard(panel, place++, *item);
    AddUpgradeButton(panel, Gain());
}

void PlayerSheet::AddLevel(Component& panel, int gain) {
    const int xp = Xp(), level = CardProgression::LevelFor(xp);
    // Capped like the level in AddStats, so that both previews agree.
    const int reached = CardProgression::LevelFor(std::min(xp + gain, CardProgression::MaxXp));
    std::string text = Texts::Get("Viewer_LevelShort", "NIV. {0}", {level});
    if (reached > level) text += " → " + std::to_string(reached);
    GameUi::Title(panel, "Niveau",
                  {.text = text, .size = 58, .place = Share(0.07f, 0.85f, 0.93f, 0.97f), .color = GameUi::Gold});

    // Progress is counted from the start of the current level. If that were at 100 XP and the next
    // at 250, 160 XP would read "60 / 150" and fill 0.4 of the bar. A gain of 120 would give a
    // share of 1.2, which AddBar cuts off at 1.
    const int start = SquadProgression::XpForLevel(level), span = SquadProgression::XpForLevel(level + 1) - start;
    const std::string progress = Maxed() ? Texts::Get("Viewer_MaxLevel", "NIVEAU MAXIMUM")
                                         : Texts::Get("Progress_Xp", "{0} / {1} XP", {xp - start, span});
    GameUi::Text(panel, "Expérience", {.text = progress, .size = 34, .place = Share(0.07f, 0.775f, 0.93f, 0.845f)});
    // At the maximum the bar is simply full, without dividing by the span to a next level.
    const auto share = [&](int value) { return Maxed() ? 1 : float(value - start) / float(span); };
    AddBar(panel, Share(0.07f, 0.715f, 0.93f, 0.755f), share(xp), share(xp + gain), GameUi::Gold);
}

void PlayerSheet::AddExperienceCard(Component& panel, int place, const CollectionItem& item) {
    const int count = The<CollectionService>().Current().QuantityOf(item.id);
    const bool chosen = item.id == choice.experience, usable = count > 0 && Owned() && !Maxed() && !Improving();
    // Three cards fit: they begin at 0.055, 0.36 and 0.665, and the last ends at 0.945, in line
    // with the upgrade button's right edge.
    const float left = 0.055f + 0.305f * float(place);
    auto& tile = GameUi::Button(panel, "Carte XP " + item.id,
                                {.tone = Tone::Dark, .place = Share(left, 0.285f, left + 0.28f, 0.57f)});
    PlateLook look = tile.Get<Plate>()->Look();
    look.golden = chosen;
    look.radius = 24;
    tile.Get<Plate>()->SetLook(look);
    Ui::Box(tile, "Illustration XP",
            {.place = Share(0.14f, 0.3f, 0.86f, 0.92f),
             .color = count > 0 ? Color::White : Color(0.5f, 0.55f, 0.6f),
             .sprite = PlayerCardLook::IconOf(item),
             .keepAspect = true});
    GameUi::Text(tile, "XP",
                 {.text = "+" + std::to_string(item.GivenXp()),
                  .size = 34,
                  .smallest = 31,
                  .place = Share(0.17f, 0.08f, 0.83f, 0.3f)});
    // Shown for zero as well, so the player sees which kinds are lacking.
    ItemTile::AddCount(tile, count, {10, -6});
    tile.SetInteractable(usable);
    tile.Clicked.Add(this, [this, id = item.id] {
        choice.experience = id;
        // A tap lifts the block that ChooseExperience sets when a kind runs out; it is set again
        // if this kind runs out too.
        choice.usedUp = false;
        Draw();
    });
}

void PlayerSheet::AddUpgradeButton(Component& panel, int gain) {
    const PlayerCollection& collection = The<CollectionService>().Current();
    // Tells an empty selection from an empty stock: the caption asks the player to choose a card
    // if there are any left, and otherwise says that there are none.
    const bool more = std::ranges::any_of(ExperienceCards, [&](const char* id) { return collection.Has(id); });
    const std::string caption = Improving() ? Texts::Get("Daily_Busy", "EN COURS…")
                                : Maxed()   ? Texts::Get("Viewer_Maxed", "AU MAXIMUM")
                                : !Owned()  ? Texts::Get("Viewer_NotObtained", "NON OBTENUE")
                                : gain > 0  ? Texts::Get("Viewer_Upgrade", "AMÉLIORER\n+{0} XP", {gain})
                                : more      ? Texts::Get("Viewer_ChooseXp", "CHOISIS UNE\nCARTE XP")
                                            : Texts::Get("Viewer_NoXp", "AUCUNE CARTE XP");
    // A gain above 0 already implies that the card is owned and below its maximum and that an
    // experience card is selected.
    const bool can = gain > 0 && !Improving();
    auto& button = GameUi::Button(panel, "Améliorer",
                                  {.text = caption,
                                   .size = 46,
                                   .tone = can ? Tone::Gold : Tone::Dark,
                                   .place = Share(0.055f, 0.035f, 0.945f, 0.255f)});
    button.AddSibling<DeliberateTaps>();
    button.SetInteractable(can);
    button.Clicked.Add(this, &PlayerSheet::Improve);
}

Task<> PlayerSheet::Improve() {
    // The service may still be busy with a request from an earlier tap or an earlier sheet.
    if (Improving()) co_return;
    // Spends one experience card per tap. The selection stays, so the player can tap again for as
    // long as there are cards of that kind.
    const auto use = The<CollectionService>().Use(choice.experience, 1, card->id);
    Toast::ShowIfFailed(use,
                        Texts::Get("Viewer_XpFailed", "XP non appliquée. Vérifie ta connexion et ton inventaire."));
    co_await use.Ended();
    // The sound needs both a successful request and a result that counts as true. The result is
    // read only after success has been checked.
    if (use.Succeeded() && use.Result()) SoundManager::Here().PlaySFX("coin");
}

}  // namespace Vorlane
