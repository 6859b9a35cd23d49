#include "ui/Busy.h"

#include <algorithm>

#include "engine/Time.h"
#include "engine/World.h"
#include "engine/ui/Ui.h"
#include "ui/MatchUi.h"

namespace Vorlane {

/// Added to the busy object while it is locked.
class Busy::Lock : public Component {
public:
    void Begin() {
        group = Get<CanvasGroup>();
        if (!group) group = AddSibling<CanvasGroup>();
        wasInteractable = group->Interactable();
        group->SetInteractable(false);
        const Vec2 size = Get<Rect>()->Size();
        spinner = Spinner::Add(*this, std::clamp(std::min(size.x, size.y) * 0.6f, 48.0f, 140.0f));
        spinner->inPlaceOf = Object().Find("Contenu");
    }
    void End() {
        if (group) group->SetInteractable(wasInteractable);
        if (spinner) spinner->Object().Destroy();
        Destroy();
    }

private:
    Ref<CanvasGroup> group;
    Ref<Spinner> spinner;
    bool wasInteractable = true;
};

Busy::Busy(Component& what) {
    if (what.Get<Lock>()) return;
    acquired = true;
    lock = what.AddSibling<Lock>();
    lock->Begin();
}

Busy::~Busy() {
    if (lock) lock->End();
}

bool Busy::IsBusy(const Component& what) {
    return what.Get<Lock>() != nullptr;
}

bool Busy::Anywhere() {
    return Scenes::FindFirst<Lock>() != nullptr;
}

Spinner& Spinner::Add(Component& parent, float size) {
    Image& arc = Ui::Box(parent, "Attente",
                         {.place = At(Anchor::Centre, Vec2(size)),
                          .color = MatchUi::Selection,
                          .sprite = Ui::Ring(),
                          .mode = ImageMode::FillRadial});
    arc.SetFillAmount(0.7f);
    arc.SetAlpha(0);
    return arc.AddSibling<Spinner>();
}

void Spinner::OnDisabled() {
    if (inPlaceOf) inPlaceOf->SetActive(true);
}

void Spinner::OnFrame() {
    shownFor += Time::RealDelta();
    Get<Image>()->SetAlpha(Clamp01((shownFor - 0.2f) * 6));
    if (inPlaceOf && shownFor > 0.2f) inPlaceOf->SetActive(false);
    Object().SetLocalRotation(Euler(0, 0, -300 * shownFor));
}

}  // namespace Vorlane
