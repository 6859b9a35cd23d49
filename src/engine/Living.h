#pragma once
#include <ranges>
#include <vector>

#include "engine/Ref.h"

namespace Vorlane {

/// Iterates over the objects of a list that still exist: `for (PionView& piece : Living(arena->pions))`.
template <class T>
auto Living(const std::vector<Ref<T>>& list) {
    return list | std::views::filter([](const Ref<T>& ref) { return bool(ref); }) |
           std::views::transform([](const Ref<T>& ref) -> T& { return *ref; });
}

}  // namespace Vorlane
