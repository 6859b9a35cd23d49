/*
 * Registers the ranked windows and hooks ShowGains into online play. When a match has ended, the
 * result is gathered into one MatchGains, the player's services are brought up to date, and then
 * the progress and promotion windows open one after the other. Each is skipped if it has nothing
 * to show.
 */
#include "ranked/RankedRoom.h"

#include "online/OnlinePlay.h"
#include "player/CollectionService.h"
#include "player/TournamentService.h"
#include "player/Wallet.h"
#include "ranked/MatchGains.h"
#include "ranked/ProgressWindow.h"
#include "ranked/PromotionWindow.h"
#include "ranked/RankedWindow.h"
#include "ranked/RankingWindow.h"

namespace Vorlane {
namespace {

/// Updates wallet, cards and rank, so that other screens are right at once.
void UpdateServices(const MatchGains& gains) {
    auto& wallet = The<Wallet>();
    const auto &pieces = gains.progress.pieces, &billets = gains.progress.billets;
    // SetAfterMatch takes both balances, so the one the match didn't change is passed as it
    // stands.
    if (pieces || billets)
        wallet.SetAfterMatch(pieces ? pieces->after : wallet.BalanceOf(Pay::Pieces),
                             billets ? billets->after : wallet.BalanceOf(Pay::Billets));
    wallet.ReadAgain();  // for today's remaining match rewards
    The<CollectionService>().ReadAgain();
    The<RankedService>().ReadAgain();
    if (gains.progress.tournament) The<TournamentService>().ReadAgain();
}

/// Runs after the end screen, before the player leaves the match.
Task<> ShowGains(OnlineResult result) {
    // `result` and `gains` are the coroutine's own, and so outlive the waits below.
    MatchGains gains{.ranked = result.Ranked(), .progress = result.end.progress.value_or(OnlineProgress())};
    if (!result.start.IsAdventure()) gains.progress.adventure.reset();
    if (const OnlineRatingChange* change = result.Rating()) gains.rating = *change;
    // Comes before the windows, which may stay open for long.
    UpdateServices(gains);
    if (gains.HasNews()) co_await Windows::OpenAndWait("progress", ToJson(gains));
    // Relies on Promotes() being false when there is no rating.
    if (gains.Promotes()) co_await Windows::OpenAndWait("promotion", ToJson(*gains.rating));
}

}  // namespace

void RegisterRankedWindows() {
    Windows::Register<RankedWindow>("ranked");
    Windows::Register<RankingWindow>("ranking");
    Windows::Register<ProgressWindow>("progress");
    Windows::Register<PromotionWindow>("promotion");
    OnlinePlay::ShowAfterEndScreen = ShowGains;
}

}  // namespace Vorlane
