#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

/// Fades out a list's lower edge while there is more below, to show that it scrolls.
class FadingListEdge : public Component {
public:
    static void Add(ScrollView& list);

private:
    void OnLateFrame() override;
    Ref<ScrollView> list;
    Ref<Image> shape;
};

}  // namespace Vorlane
