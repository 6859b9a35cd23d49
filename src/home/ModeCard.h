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
    Place ArrangeMain(Vec2 size);
    Place ArrangeOther(bool wide);

    Ref<Image> picture, glow;
    Ref<Label> title, hint;
    Ref<Rect> ownPiece, unknownPiece;  // on the main card
    std::shared_ptr<Sprite> shownFace;
    Ref<Rays> rays;
    bool main = false;
};

}  // namespace Vorlane
