#pragma once
#include <string>

#include "engine/ui/Ui.h"
#include "ui/Plate.h"

namespace Vorlane {

/// A way to play. Wide ones have their picture beside the words, others above them.
class ModeCard : public Component {
public:
    struct Look {
        std::string name, picture, title, hint;
        Color top, bottom, edge;
        bool main = false;  // the golden one, with a button of its own
    };
    /// It comes `delay` seconds after the page.
    static ModeCard& Add(Component& parent, const Look& look, Place place, float delay);

    Event<> Chosen;
    void ShowSoon();  // a badge: not there yet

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
