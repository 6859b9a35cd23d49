/*
 * Creates a label after setting font and outline by its kind; whatever the caller's options said
 * about these is overwritten, the rest is kept.
 */
#include "match_scene/CurtainText.h"

#include <utility>

#include "engine/Resources.h"

namespace Vorlane::Match::Runtime {

Label& CurtainText::Add(Component& parent, std::string name, Kind kind, Ui::LabelOptions options) {
    options.font =
        Resources::Load<Font>(kind == Heading ? "Fonts/LuckiestGuy Dynamique SDF" : "Fonts/Inter Bold Dynamique SDF");
    options.outline = kind == Heading ? 0.2f : 0.12f;
    options.outlineColor = {5, 12, 23, 255};
    return Ui::Label(parent, std::move(name), options);
}

}  // namespace Vorlane::Match::Runtime
