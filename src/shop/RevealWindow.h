#pragma once
#include <optional>

#include "cards/Catalogue.h"
#include "player/Wallet.h"
#include "ui/Window.h"

namespace Vorlane {

class TreasureLight;

/// Draws one card and reveals it with an animation. Opened with the means of payment, such as "pieces".
/// The light behind the card shows its rarity just before it turns. A touch speeds it up.
class RevealWindow : public Window {
private:
    Frame GetFrame() const override { return {.form = Form::Screen}; }
    bool DelaysNotices() const override { return true; }
    void Build(Rect& page) override;
    bool Back() override;
    void OnFrame() override;
    Task<> RequestCard();

    // The steps of the animation, in order.
    Routine Play();
    Routine Rise();
    Routine Wait();
    Routine Fall();
    Routine Tease();
    Routine Climb(int rung);
    Routine HoldBreath();
    Routine Turn();
    Routine Stamp(Ref<SceneObject> name);
    Routine Settle();

    void Shine(Color tone, float glow, float rays);
    void Shake(float strength, float time);
    void Tick(float pitch) const;
    void ShowFace();
    void ShineWhite(float heat);
    Routine Flash();
    void AddOutcome();
    void DrawAgain();
    CollectionRarity Rarity() const;
    Color Ink() const;

    std::optional<DrawnCard> drawn;
    std::optional<Outcome> error;
    Task<> request;
    Routine playing;
    Ref<TreasureLight> light;
    Ref<Rect> stage, card, below;
    Ref<Image> aura;
    Ref<Label> waiting;
    float waited = 0;
    double shownAt = 0;
    bool hurried = false, revealed = false;
};

}  // namespace Vorlane
