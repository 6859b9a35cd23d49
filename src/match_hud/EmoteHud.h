#pragma once
// The emotes of a match: a round button with its cooldown, the list that it opens, and a speech bubble for each side.
// Emotes are sent through the runner; a bubble appears only when the match's channel delivers one.

#include <array>

#include "engine/Routine.h"
#include "engine/ui/Ui.h"
#include "match/EmoteCatalog.h"
#include "match/EmoteChannel.h"

namespace Vorlane::Match::Runtime {

class EmoteBubble;
class MatchRunner;
class PitchCover;

class EmoteHud : public Component {
public:
    // --- set before it starts ---
    Ref<MatchRunner> runner;
    std::shared_ptr<const Emotes::EmoteCatalog> catalog;
    bool showLockedEmotes = true;  // greyed out, at the end of the list
    Color lockedTint{1, 1, 1, 0.3f};

    static EmoteHud& Ensure(MatchRunner& runner);

    void ToggleList();
    void CloseList();
    Event<const Emotes::EmotePack&> LockedEmoteSelected;

private:
    void OnStarted() override;
    void OnFrame() override;

    void BuildButton(Rect& zone);
    void BuildPanel(Rect& zone);
    void BuildList();
    void AddCell(const Emotes::EmoteEntry& entry, bool available, int index);
    Routine Unfold();
    Routine Fold();

    void Send(const std::string& emoteId);
    void Deliver(const Emotes::EmoteMessage& message);
    void UpdateButton();

    Ref<Button> openButton;
    Ref<PitchCover> buttonCover;
    Ref<CanvasGroup> buttonGroup;
    Ref<Image> cooldown;
    Ref<SceneObject> panel;
    Ref<ScrollView> list;
    std::array<Ref<EmoteBubble>, 2> bubbles;
    bool open = false;
    Routine moving;
};

}  // namespace Vorlane::Match::Runtime
