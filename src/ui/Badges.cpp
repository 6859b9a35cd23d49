#include "ui/Badges.h"

#include <map>

#include "engine/World.h"

namespace Vorlane {
namespace {

struct Board {
    std::map<std::string, std::string> texts;
    Event<> changed;
};

}  // namespace

void Badges::Set(const std::string& window, const std::string& text) {
    Board& board = The<Board>();
    if (board.texts[window] == text) return;
    board.texts[window] = text;
    board.changed();
}

std::string Badges::Of(const std::string& window) {
    return The<Board>().texts[window];
}

Event<>& Badges::Changed() {
    return The<Board>().changed;
}

}  // namespace Vorlane
