#pragma once
#include <functional>
#include <string>

#include "cards/Catalogue.h"
#include "engine/Task.h"
#include "engine/ui/Label.h"

namespace Vorlane {

/// "TÉLÉCHARGER", on an item whose pictures aren't on the phone yet. It goes when they are, and `ready` shows them.
class DownloadPrompt : public Component {
public:
    /// Null when the item is ready.
    static DownloadPrompt* Attach(Component& view, const CollectionItem& item, std::function<void()> ready);
    /// As if it had been pressed.
    Task<> Download();

private:
    void Show();
    void FitCaption();

    std::string itemId, trouble;
    std::function<void()> ready;
    Ref<Label> caption;
};

}  // namespace Vorlane
