#pragma once
#include <functional>
#include <string>

#include "engine/ui/Label.h"

namespace Vorlane {

/// Shows the remaining time in the label on the same object, second by second. Time that the phone slept counts.
///
///     label.AddSibling<Countdown>().Start(secondsLeft, [](std::string time) {
///         return Texts::Get("Shop_Renews", "Nouvelle sélection dans {0}", {time});
///     });
class Countdown : public Component {
public:
    using Words = std::function<std::string(std::string time)>;
    void Start(double seconds, Words words = {});
    Event<> Ended;

    /// "07:42:15"; above a day "2:07:42:15".
    static std::string Clock(double seconds);

private:
    void OnFrame() override;
    double end = 0;
    int shown = -1;
    bool running = false;
    Words words;
};

}  // namespace Vorlane
