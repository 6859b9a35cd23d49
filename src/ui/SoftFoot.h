#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

/// Lets a list fade at its lower edge as long as there is more below: it neither looks cut off nor finished.
class SoftFoot : public Component {
public:
    static void Add(ScrollView& list);

private:
    void OnLateFrame() override;
    Ref<ScrollView> list;
    Ref<Image> shape;
};

}  // namespace Vorlane
