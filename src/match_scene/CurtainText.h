#pragma once
#include <string>

#include "engine/ui/Ui.h"

namespace Vorlane::Match::Runtime {

/// Text on the curtain, outlined because it lies on a picture. Headings use the display typeface, the rest the reading
/// one.
struct CurtainText {
    enum Kind { Heading, Reading };
    static Label& Add(Component& parent, std::string name, Kind kind, Ui::LabelOptions options);
};

}  // namespace Vorlane::Match::Runtime
