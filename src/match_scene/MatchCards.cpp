/*
 * Answers questions about a card through callbacks that may be missing. Each question goes through
 * Ask, which puts a neutral value in place of a missing callback or a standard exception. Art,
 * Rarity and Name settle an empty id themselves, while Face hands it on to its callback.
 */
#include "match_scene/MatchCards.h"

#include <exception>

namespace Vorlane::Match::Runtime {

/// The callback's result, or a neutral value: a broken catalogue must not stop a match.
template <class Answer, class... Params, class... Args>
static Answer Ask(const std::function<Answer(Params...)>& slot, Answer neutral, const Args&... args) {
    if (!slot) return neutral;
    try {
        return slot(args...);
    } catch (const std::exception&) {
        return neutral;
    }
}

std::shared_ptr<Sprite> MatchCards::Art(const std::string& cardId) {
    // Ask deduces Answer from both the callback and the neutral value, so the types must match
    // exactly: a bare nullptr here wouldn't compile.
    return cardId.empty() ? nullptr : Ask(ArtFor, std::shared_ptr<Sprite>(), cardId);
}
int MatchCards::Rarity(const std::string& cardId) {
    return cardId.empty() ? 0 : Ask(RarityFor, 0, cardId);
}
std::string MatchCards::Name(const std::string& cardId) {
    return cardId.empty() ? "" : Ask(NameFor, std::string(), cardId);
}
std::optional<CollectibleCardView::Data> MatchCards::Face(const std::string& cardId, int level) {
    return Ask(FaceFor, std::optional<CollectibleCardView::Data>(), cardId, level);
}

}  // namespace Vorlane::Match::Runtime
