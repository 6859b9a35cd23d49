#pragma once
// What the pitch shows of a card. SetUpMatches (match_setup) sets the callbacks once, at start-up; if one is empty or
// throws, the functions below return a neutral value.

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "ui/CollectibleCardView.h"

namespace Vorlane::Match::Runtime {

class MatchCards {
public:
    static inline std::function<std::shared_ptr<Sprite>(const std::string& cardId)> ArtFor;
    static inline std::function<int(const std::string& cardId)> RarityFor;  // 0 common … 3 legendary
    static inline std::function<std::string(const std::string& cardId)> NameFor;
    static inline std::function<std::optional<CollectibleCardView::Data>(const std::string& cardId, int level)> FaceFor;

    static std::shared_ptr<Sprite> Art(const std::string& cardId);
    static int Rarity(const std::string& cardId);
    static std::string Name(const std::string& cardId);  // empty when unknown
    static std::optional<CollectibleCardView::Data> Face(const std::string& cardId, int level);
};

}  // namespace Vorlane::Match::Runtime
