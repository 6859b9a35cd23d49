#pragma once
#include <string>

#include "engine/ui/Ui.h"

namespace Vorlane::Match::Runtime {

/// The curtain's letters: outlined, since they lie on a picture. Headings in the display typeface, the rest in the
/// reading one.
struct CurtainText {
    enum Kind { Heading, Reading };
    static Label& Add(Component& parent, std::string name, Kind kind, Ui::LabelOptions options);
};

}  // namespace Vorlane::Match::Runtime
