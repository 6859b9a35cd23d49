#pragma once
#include <string>

#include "player/NoticeService.h"

namespace Vorlane {

/// A notice as it is displayed: its text, age, picture and button.
struct NoticeText {
    enum class Action { None, Accept, OpenFriends };

    std::string message, ago, picture, button;
    Action action = Action::None;
    bool isNew = false;

    static NoticeText Of(const Notice& notice, double age, bool isOpen);
    static std::string Ago(double seconds);
    bool operator==(const NoticeText&) const = default;
};

}  // namespace Vorlane
