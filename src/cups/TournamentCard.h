#pragma once
#include "protocol/Tournaments.h"

namespace Vorlane {

class Rect;

/// A tournament's card as everybody sees it: what it is, its rules, its prizes and how the player stands in it.
struct TournamentCard {
    static constexpr float Width = 640;

    /// `index` gives it a colour of its own.
    static void Describe(const Tournament& tournament, int index, Rect& card);
};

}  // namespace Vorlane
