#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

/// Opens the downloads window. Hidden if the server offers no packs; its badge counts the packs still to download.
class DownloadButton : public Component {
public:
    static void Add(Component& header, const Place& place);

private:
    void OnCreated() override;
    void Show();
};

}  // namespace Vorlane
