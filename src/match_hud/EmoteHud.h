#pragma once
// The player's emotes during a match: a round button with the cooldown around it, the list it opens, and one speech
// bubble a side. It only asks the runner to send; what the match's channel delivers is shown, whoever it comes from.

#include <array>

#include "engine/Routine.h"
#include "engine/ui/Ui.h"
#include "match/EmoteCatalog.h"
#include "match/EmoteChannel.h"

namespace Vorlane::Match::Runtime {

class EmoteBubble;
class MatchRunner;

class EmoteHud : public Component {
public:
    // --- set before it starts ---
    Ref<MatchRunner> runner;  // looked up when missing
    std::shared_ptr<const Emotes::EmoteCatalog> catalog;
    bool showLockedEmotes = true;  // greyed, after those that can be sent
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
    void PlaceList();
    Routine Unfold();
    Routine Fold();

    void Send(const std::string& emoteId);
    void Deliver(const Emotes::EmoteMessage& message);
    void UpdateButton();

    Ref<Button> openButton;
    Ref<Image> cooldown;
    Ref<SceneObject> panel;
    Ref<ScrollView> list;
    std::array<Ref<EmoteBubble>, 2> bubbles;
    bool open = false;
    Routine moving;
};

}  // namespace Vorlane::Match::Runtime
