#pragma once
#include <vector>

#include "protocol/MatchEnd.h"
#include "ui/Window.h"

namespace Vorlane {

class Festivity;
class Rays;
class RingOfLight;
class Shade;

/// "promotion", opened with an OnlineRatingChange as JSON: celebrates a new division. The picture depends on the
/// elapsed time only, so the animation can be skipped at any moment.
class PromotionWindow : public Window {
public:
    static constexpr float Impact = 1.45f, Revealed = 3.05f;  // seconds

private:
    Frame Framed() const override { return {.form = Form::Screen, .layer = Layers::Full}; }
    bool IsShow() const override { return true; }
    void OnFrame() override;
    void Build(Rect& page) override;

    void AddStadium(Rect& page);
    void AddFloodlight(Rect& stadium, float side);
    void AddEmblems(Rect& page);
    void AddWords(Rect& page);
    void AddTeam(Rect& page);

    void Show(float time);
    void ShowEmblems(float time);
    void ShowWords(float time);
    void ShowTeam(float time);
    void Press();

    OnlineRatingChange rating;
    std::string from, to;  // divisions
    bool tall = false;
    float half = 960;  // half of the screen's width

    Ref<Shade> night;
    Ref<Rays> rays;
    Ref<Image> glow, oldEmblem, newEmblem, palms, ribbon;
    std::vector<Ref<Image>> lamps;
    Ref<RingOfLight> ring;
    Ref<Festivity> festivity;
    Ref<CanvasGroup> previous, words, team;
    Ref<Label> name, elo, gain;
    Ref<Button> button;
    struct Player {
        Ref<Rect> disc;
        Vec2 home;
    };
    std::vector<Player> players;

    float elapsed = 0;
    bool struck = false, revealed = false;
};

}  // namespace Vorlane
