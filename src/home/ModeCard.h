#pragma once
#include <string>

#include "engine/ui/Ui.h"
#include "ui/Plate.h"

namespace Vorlane {

/// A card for a game mode. Wide cards have their picture beside the text, others above it.
class ModeCard : public Component {
public:
    struct Look {
        std::string name, picture, title, hint;
        Color top, bottom, edge;
        bool main = false;  // the large golden card, with its own button
    };
    /// It appears `delay` seconds after the page.
    static ModeCard& Add(Component& parent, const Look& look, Place place, float delay);

    Event<> Chosen;
    void ShowSoon();  // adds a "coming soon" badge

private:
    void Build(const Look& look);
    void BuildMain();
    void ShowOwnPiece();
    void OnRectChanged() override { Arrange(); }
    void Arrange();

    Ref<Image> picture, glow;
    Ref<Label> title, hint;
    Ref<Rect> own, unknown;  // the two pieces on the main card
    std::shared_ptr<Sprite> ownFace;
    Ref<Rays> rays;
    bool main = false;
};

}  // namespace Vorlane
