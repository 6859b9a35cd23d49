#pragma once
#include "player/CardVideos.h"
#include "player/Wallet.h"

namespace Vorlane {

/// What a player can do with one means of payment, right now.
struct DrawSlot {
    Pay pay = Pay::Pieces;
    int count = 1;
    bool known = false;    // the server has told prices and balances
    bool resumes = false;  // a draw that was paid with it has no answer yet
    bool locked = false;   // another one has none: it goes first
    bool payable = false;  // there is enough of it
    bool golden = false;   // the first that can be used: there is one golden button a screen
    int price = 0, balance = 0;
    int piecesToday = 0, piecesPerDay = 0;
    std::optional<CardVideos::Offer> video;  // in place of tokens that are missing

    int Missing() const { return known && price > balance ? price - balance : 0; }
    bool CanWatch() const { return video && count == 1 && !locked && video->CanWatch(); }
    bool operator==(const DrawSlot&) const = default;

    /// Coins, tickets, and tokens or a video.
    static std::vector<DrawSlot> All(const Wallet& wallet, int count);

private:
    static std::optional<CardVideos::Offer> VideoFor(const Wallet& wallet, int count);
};

}  // namespace Vorlane
