#pragma once
#include <string>

#include "cards/Catalogue.h"
#include "engine/Task.h"
#include "engine/ui/Label.h"

namespace Vorlane {

/// "TÉLÉCHARGER", on an item whose pictures aren't on the phone yet. It goes when they are.
class DownloadPrompt : public Component {
public:
    /// Nothing when the item is ready.
    static void Attach(Component& view, const CollectionItem& item);

private:
    void Show();
    Task<> Download();

    std::string itemId, trouble;
    Ref<Label> caption;
};

}  // namespace Vorlane
