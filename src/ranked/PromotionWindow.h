#pragma once
#include <vector>

#include "protocol/MatchEnd.h"
#include "ui/Window.h"

namespace Vorlane {

class Celebration;
class Rays;
class LightRing;
class Shade;

/// "promotion", opened with an OnlineRatingChange as JSON: celebrates a new division. The picture depends on the
/// elapsed time only, so the animation can be skipped at any moment.
class PromotionWindow : public Window {
private:
    Frame GetFrame() const override { return {.form = Form::Screen, .layer = Layers::Full, .grows = false}; }
    bool DelaysNotices() const override { return true; }
    void OnFrame() override;
    void Build(Rect& page) override;

    void AddStadium(Rect& page);
    void AddFloodlight(Rect& stadium, float side);
    void AddEmblems(Rect& page);
    void AddWords(Rect& page);
    void AddTeam(Rect& page);

    void ShowElapsed();
    void ShowEmblems(float time);
    void ShowWords(float time);
    void ShowTeam(float time);
    void Press();

    OnlineRatingChange rating;
    std::string from, to;  // divisions
    bool tall = false;
    float halfWidth = 960;  // of the screen

    Ref<Shade> night;
    Ref<Rays> rays;
    Ref<Image> glow, oldEmblem, newEmblem, palms, ribbon;
    std::vector<Ref<Image>> lamps;
    Ref<LightRing> ring;
    Ref<Celebration> celebration;
    Ref<CanvasGroup> previous, words, team;
    Ref<Label> name, elo, gain;
    Ref<Button> button;
    struct Player {
        Ref<Rect> disc;
        Vec2 home;
    };
    std::vector<Player> players;

    float elapsed = 0;
    bool impactPlayed = false, revealed = false;
};

}  // namespace Vorlane
