#pragma once
#include <memory>

#include "engine/Material.h"

namespace Vorlane::Match::Runtime {

struct FeedbackMaterial {
    /// What lines on the pitch are drawn with: the preferred material, else the aim line's, else a plain one.
    static std::shared_ptr<Material> Resolve(std::shared_ptr<Material> preferred);
};

}  // namespace Vorlane::Match::Runtime
