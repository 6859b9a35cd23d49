#pragma once
#include <vector>

#include "engine/ui/Ui.h"

namespace Vorlane {

/// Covers the screen with its colour, but for something that it frames in gold. It follows what it frames; without
/// anything to frame, all is covered.
class Spotlight : public Graphic {
public:
    bool touchable = false;  // touches go through to what is framed
    bool glows = true;

    void Frame(const std::vector<Rect*>& things);
    /// Something that it frames is gone: it has been built anew, perhaps.
    bool Lost() const;
    /// Around all of them, in this graphic's own units; none while one of them isn't shown.
    std::optional<Area> Framed() const;

private:
    void OnLateFrame() override;
    bool Hit(Vec2 local) const override { return !touchable || !hole || !hole->Contains(local); }
    void Fill(UiMesh& mesh) override;

    std::vector<Ref<Rect>> framed;
    std::optional<Area> hole;
};

}  // namespace Vorlane
