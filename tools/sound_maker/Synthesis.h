#pragma once
#include <vector>

#include "Recipe.h"

inline constexpr int SampleRate = 44100;
using Samples = std::vector<float>;

/// The recipe's clip, ready to be written: as loud as asked for, without clicks at its ends.
Samples Render(const Recipe& recipe);
