#include "guide/HomeGuide.h"

#include "engine/World.h"
#include "ui/Window.h"

namespace Vorlane {

TutorialChapter HomeGuide::Context() const {
    static constexpr std::pair<const char*, TutorialChapter> screens[] = {{"collection", TutorialChapter::Collection},
                                                                          {"card", TutorialChapter::Card},
                                                                          {"formation", TutorialChapter::Formation},
                                                                          {"draw", TutorialChapter::Draw},
                                                                          {"shop", TutorialChapter::Shop},
                                                                          {"friends", TutorialChapter::Friends},
                                                                          {"local", TutorialChapter::Local},
                                                                          {"ranking", TutorialChapter::Ranking}};
    const Window* top = Windows::Top();
    if (!top) return TutorialChapter::Navigation;
    for (const auto& [window, chapter] : screens)
        if (top->Name() == window) return chapter;
    return TutorialChapter::None;
}

std::vector<Rect*> HomeGuide::Focus(TutorialLesson lesson) const {
    const auto frame = [](const SceneObject* object) {
        Rect* rect = object ? object->Get<Rect>() : nullptr;
        return rect ? std::vector{rect} : std::vector<Rect*>();
    };
    const auto within = [&](const std::string& name) {
        const Window* top = Windows::Top();
        return frame(top ? top->Object().FindDeep(name) : nullptr);
    };
    switch (lesson) {
        case TutorialLesson::Welcome: return frame(Scenes::Find("Bouton Profil"));
        case TutorialLesson::Home: {
            const SceneObject* bar = Scenes::Find("Barre des onglets/Zone sure/Contenu/Barre");
            auto all = frame(bar);
            const SceneObject* raised = bar ? bar->Find("Onglet JOUER/Plaque") : nullptr;  // it stands out
            for (Rect* tab : frame(raised)) all.push_back(tab);
            return all;
        }
        case TutorialLesson::Rewards: return frame(Scenes::Find("Notifications"));
        case TutorialLesson::Modes: return frame(Scenes::Find("Carte Local"));
        case TutorialLesson::Practice: return within("Action Jouer");
        case TutorialLesson::Draw: return within("Informations du tirage");
        case TutorialLesson::Formation: return within("Bois");
        case TutorialLesson::Shop: return within("Vitrine");
        case TutorialLesson::Ranking: return frame(Scenes::Find("Onglet CLASSEMENT"));
        default: return {};
    }
}

}  // namespace Vorlane
