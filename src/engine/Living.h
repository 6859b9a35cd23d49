#pragma once
#include <ranges>
#include <vector>

#include "engine/Ref.h"

namespace Vorlane {

/// Those of a list that weren't destroyed: `for (PionView& piece : Living(arena->pions))`.
template <class T>
auto Living(const std::vector<Ref<T>>& list) {
    return list | std::views::filter([](const Ref<T>& ref) { return bool(ref); }) |
           std::views::transform([](const Ref<T>& ref) -> T& { return *ref; });
}

}  // namespace Vorlane
