// Builds the curtain's interface. Its behaviour is in LoadingCurtain.cpp.

#include <algorithm>

#include "base/Files.h"
#include "base/Texts.h"
#include "engine/Input.h"
#include "engine/Resources.h"
#include "match_scene/LoadingCurtain.h"
#include "match_scene/Matches.h"
#include "match_scene/VersusStage.h"
#include "ui/BallRail.h"
#include "ui/GameUi.h"
#include "ui/MatchUi.h"
#include "ui/SafeAreaFitter.h"
#include "ui/Window.h"

namespace Vorlane::Match::Runtime {

// Lays out the curtain once, then translates the loading state into what the player sees.
// OnCreated builds everything under one canvas group, whose opacity also decides whether the
// group's object is active and the background picture is in memory. The loading coroutines push
// status, progress and questions in through RefreshContent, SetProgress and Ask. Player input goes
// the other way through the single field `answer`: the buttons and the back key only set it, and
// LoadMedia polls it. The question and the progress bar share the same place, so ShowQuestion
// swaps them.
constexpr Color Background{0.059f, 0.227f, 0.141f}, Gold = Color::Hex(0xFFD15C);
constexpr Color32 TextOutline{5, 12, 23, 255};  // for text that lies on a picture

void LoadingCurtain::OnCreated() {
    group = Ui::Group(*this, "Contenu").AddSibling<CanvasGroup>();
    Ui::Box(*group, "Fond", {.color = Background, .catchesTouches = true});
    arena = Ui::Box(*group, "Stade");
    arena->AddSibling<AspectFitter>(16.0f / 9, AspectFitter::EnvelopParent);
    Ui::Box(*group, "Contraste", {.color = {0.015f, 0.025f, 0.055f, 0.42f}});
    mark = Ui::Box(
        *group, "Marque du jeu",
        {.place = At(Anchor::Centre, {460, 460}, {0, 90}), .sprite = MatchUi::Art("game_mark"), .keepAspect = true});
    Rect& safe = Ui::Group(*group, "Zone sûre");
    safe.AddSibling<SafeAreaFitter>();
    poster = VersusStage::Build(safe);
    BuildVersion(safe);
    BuildBar(safe);
    BuildQuestion(safe);
    // Only the child group is switched off here, so this component stays active and can still be
    // found and shown later.
    SetOpacity(0);
    Input::ListenToBack(this, Layers::Curtain, [this] { return HandleBackKey(); });
}

/// Keeps the back key from everything behind the curtain. While pictures load, it opens the question, in which it means
/// "back to the menu".
bool LoadingCurtain::HandleBackKey() {
    // Harmless outside LoadMedia, which resets `answer` when it starts. During the wait, a first
    // press ends the loop and opens the question; Ask clears it, so a second press counts as the
    // reply and leads home. Online the press is swallowed without effect.
    if (!Online()) answer = Answer::Back;
    // FadeOut stops blocking touches before it starts, so from then on this returns false although
    // the curtain is still partly visible.
    return group->ActiveAndEnabled() && group->BlocksTouches();
}

void LoadingCurtain::BuildVersion(Rect& safe) {
    Ui::Label(safe, "Version du jeu",
              {.text = Texts::Get("Game_Version", "Version {0}", {Device::Version()}),
               .size = 32,
               .place = At(Anchor::BottomLeft, {300, 46}, {24, 16}),  // the percentage is on the right
               .color = {0.71f, 0.83f, 0.79f},
               .align = Align::Left,
               .font = Resources::Load<Font>("Fonts/Inter Bold Dynamique SDF"),
               .outline = 0.12f,
               .outlineColor = TextOutline});
}

/// The status text, or the coming match's rules, above the progress bar.
void LoadingCurtain::BuildBar(Rect& safe) {
    // The width of 1200 is provisional: SetStatus fits the strip to each text.
    Plate& strip = GameUi::Hollow(safe, "Bandeau", At(Anchor::Bottom, {1200, 62}, {0, 97}));
    status = GameUi::Text(strip, "Texte", {.size = 40, .smallest = 30, .place = Fill(30, 2, 30, 4), .color = Gold});
    bar = Ui::BallRail(safe, At(Anchor::Bottom, {1200, 44}, {0, 38}));
    // A child of the bar, so it is hidden along with it. The pivot on its left edge makes it begin
    // 40 units beyond the bar's right end.
    percentage = Ui::Label(*bar, "Pourcentage",
                           {.size = 42,
                            .place = At(Anchor::Right, {120, 46}, {40, 0}).WithPivot({0, 0.5f}),
                            .color = Gold,
                            .align = Align::Left,
                            .font = MatchUi::DisplayFont(),
                            .outline = 0.2f,
                            .outlineColor = TextOutline});
}

/// Takes the place of the progress bar: nothing loads while the player is asked.
void LoadingCurtain::BuildQuestion(Rect& safe) {
    Image& box =
        Ui::Box(safe, "Question",
                {.place = At(Anchor::Bottom, {1400, 250}, {0, 24}), .color = MatchUi::Background, .radius = 28});
    // Must exist before the answers are added: AddAnswer and ShowQuestion reach the box as this
    // label's parent.
    question =
        Ui::Label(box, "Texte", {.size = 34, .smallest = 22, .place = Share(0.04f, 0.5f, 0.96f, 0.94f), .wrap = true});
    AddAnswer("Retour", Answer::Back, 0.03f, 0.33f);
    AddAnswer("Réessayer le stade", Answer::Retry, 0.35f, 0.65f);
    AddAnswer("Jouer sans", Answer::Skip, 0.67f, 0.97f);
    box.Object().SetActive(false);
}

void LoadingCurtain::AddAnswer(const char* name, Answer meaning, float x0, float x1) {
    // Tied to the box height of 250 in BuildQuestion: 96 / 250 = 0.384, so the buttons reach from
    // 0.08 to 0.464 and end below the question, which starts at 0.5.
    constexpr float Height = 96;
    const bool primary = meaning == Answer::Retry;
    Button& button = Ui::Button(*question->GetRect().ParentRect(), name,
                                {.place = Share(x0, 0.08f, x1, 0.08f + Height / 250), .color = MatchUi::Primary});
    MatchUi::SkinButton(*button.Get<Image>(), primary, Height);
    const Color ink = primary ? Color{0.035f, 0.08f, 0.04f} : Color::White;
    Label& text = Ui::Label(button, "Texte",
                            {.size = 36,
                             .smallest = 20,
                             .place = Fill(24, 8, 24, 8),
                             .color = ink,
                             .font = MatchUi::DisplayFont(),
                             .outline = primary ? 0 : 0.2f,  // white letters on any picture
                             .outlineColor = Color32(MatchUi::DarkText)});
    button.Clicked.Add(this, [this, meaning] { answer = meaning; });
    // Indexed by the enum's value, so slot 0, for None, stays empty and AnswerText must not be
    // called with it.
    answers[size_t(meaning)] = text;
}

// ---- What it shows

void LoadingCurtain::SetOpacity(float alpha) {
    // Read before SetActive changes it. The picture is loaded or freed only when the opacity
    // crosses zero: a fade from 1 to 0.5 leaves it alone, and the step to 0 frees it.
    const bool covered = group->Object().ActiveSelf();
    group->SetAlpha(alpha);
    group->Object().SetActive(alpha > 0);
    if (covered != (alpha > 0)) ShowArena(alpha > 0);
}

/// Shows or frees the background picture, which a poster would cover. It is the game's largest, so it bypasses the
/// resource cache.
void LoadingCurtain::ShowArena(bool up) {
    up = up && !Matches::Plan().poster;
    // Nothing to do if the picture is already as wanted. After a failed load there is no sprite,
    // so the next call tries the file again.
    if (up == (arena->GetSprite() != nullptr)) return;
    auto file = up ? Files::ReadBytes(Resources::Folder() / "UI/match_loading_arena.png") : std::nullopt;
    const auto texture = file ? Texture::FromFile("match_loading_arena", std::move(*file), {}) : nullptr;
    arena->SetSprite(texture ? Sprite::Make(texture->Name(), texture) : nullptr);
    arena->Object().SetActive(texture != nullptr);
}

void LoadingCurtain::RefreshContent() {
    const auto& plan = Matches::Plan();
    const bool briefed = plan.poster.has_value();
    poster->Object().SetActive(briefed);
    mark->Object().SetActive(!briefed && mark->GetSprite());
    if (briefed) poster->Show(*plan.poster, plan.localSlot, VersusStage::Moment::Loading);
    // A curtain that is already up doesn't cross zero opacity, so SetOpacity wouldn't swap the
    // picture when a poster comes or goes. A hidden one gets it when it appears.
    if (group->Object().ActiveSelf()) ShowArena(true);
    SetStatus(!message.empty()                         ? message
              : briefed && !plan.poster->rules.empty() ? plan.poster->rules
              : toMatch                                ? Texts::Get("Loading_Match", "Chargement du match…")
                                                       : Texts::Get("Loading_Home", "Retour au menu…"));
}

void LoadingCurtain::SetStatus(const std::string& line) {
    status->SetText(line);
    // Room for the text's margins at both ends: a text 500 wide gets a strip of 610. From 1190 on,
    // the strip stays at 1300 and the text has to shrink.
    status->GetRect().ParentRect()->SetWidth(std::min(status->PreferredSize().x + 110, 1300.0f));
}

void LoadingCurtain::SetProgress(float value) {
    // Callers may pass less than before: EnterScene reaches 0.94, and Open may then pass 0.5,
    // which leaves the bar at 94 %. Only Begin sets it back to 0.
    shown = std::max(shown, Clamp01(value));
    bar->Fill(shown);
    percentage->SetText(std::to_string(int(std::nearbyint(shown * 100))) + " %");
}

void LoadingCurtain::Ask(const std::string& error, int triesLeft) {
    // Without this, the Back press that opened the question would at once count as the reply to
    // it.
    answer = Answer::None;
    const bool failed = !error.empty();  // otherwise, the player has pressed Back
    question->SetText(failed ? Texts::Get("Loading_Failed", "Chargement du stade impossible.") + "\n" + error
                             : Texts::Get("Loading_Stadium", "Chargement du stade…"));
    // LoadMedia passes -1 offline. Online, with three attempts, it passes 2 and then 1; after the
    // third it stops asking.
    const bool bounded = triesLeft >= 0;  // online, another player waits: only a retry is offered
    std::string retry =
        failed ? Texts::Get("Loading_Retry", "RÉESSAYER") : Texts::Get("Progress_Continue", "CONTINUER");
    if (bounded)
        retry = triesLeft == 1 ? Texts::Get("Loading_RetryLast", "RÉESSAYER · 1 RESTANT")
                               : Texts::Get("Loading_RetryLeft", "RÉESSAYER · {0} RESTANTS", {triesLeft});
    AnswerText(Answer::Retry).SetText(retry);
    AnswerText(Answer::Back).SetText(Texts::Get("Loading_Back", "RETOUR AU MENU"));
    AnswerText(Answer::Skip).SetText(Texts::Get("Loading_Skip", "JOUER SANS"));
    // The label's parent is the button, so the whole button disappears, not just its text.
    for (Answer choice : {Answer::Back, Answer::Skip}) AnswerText(choice).Object().Parent()->SetActive(!bounded);
    ShowQuestion(true);
}

void LoadingCurtain::ShowQuestion(bool on) {
    question->Object().Parent()->SetActive(on);
    for (SceneObject* hidden : {&bar->Object(), status->Object().Parent()}) hidden->SetActive(!on);
}

}  // namespace Vorlane::Match::Runtime
