#pragma once
#include <functional>
#include <string>

#include "cards/Catalogue.h"
#include "engine/Task.h"
#include "engine/ui/Label.h"

namespace Vorlane {

/// Download button on an item whose pictures aren't on the phone yet. After the download it hides and calls `ready`.
class DownloadPrompt : public Component {
public:
    /// Returns null when nothing has to be downloaded.
    static DownloadPrompt* Attach(Component& view, const CollectionItem& item, std::function<void()> ready);
    /// Called by a tap on the button.
    Task<> Download();

private:
    void Show();
    void FitCaption();

    std::string itemId, error;
    std::function<void()> ready;
    Ref<Label> caption;
};

}  // namespace Vorlane
