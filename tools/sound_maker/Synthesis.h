#pragma once
#include <vector>

#include "Recipe.h"

inline constexpr int SampleRate = 44100;
using Samples = std::vector<float>;

/// Returns the finished clip.
Samples Render(const Recipe& recipe);
