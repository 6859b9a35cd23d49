#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

/// The way to the pictures that can be fetched: there only while the server has some, with how many packs wait.
class DownloadButton : public Component {
public:
    static void Add(Component& header, const Place& place);

private:
    void OnCreated() override;
    void Show();
};

}  // namespace Vorlane
