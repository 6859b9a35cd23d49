#pragma once
#include "player/CardVideos.h"
#include "player/Wallet.h"

namespace Vorlane {

/// What the player can do with one means of payment at this moment.
struct DrawSlot {
    Pay pay = Pay::Pieces;
    int count = 1;
    bool known = false;    // prices and balances have loaded
    bool resumes = false;  // an unanswered draw was paid with it: repeat that request
    bool locked = false;   // an unanswered draw was paid with another: that one goes first
    bool payable = false;  // can be used now
    bool golden = false;   // the first payable one: a screen has only one golden button
    int price = 0, balance = 0;
    int piecesToday = 0, piecesPerDay = 0;
    std::optional<CardVideos::Offer> video;  // replaces tokens that the player lacks

    /// An unanswered draw may be paid already.
    int Missing() const { return known && !resumes && price > balance ? price - balance : 0; }
    bool CanWatch() const { return video && count == 1 && !locked && video->CanWatch(); }
    bool operator==(const DrawSlot&) const = default;

    /// One slot each for coins, tickets, and tokens or a video.
    static std::vector<DrawSlot> All(const Wallet& wallet, int count);

private:
    static std::optional<CardVideos::Offer> VideoFor(const Wallet& wallet, int count);
};

}  // namespace Vorlane
