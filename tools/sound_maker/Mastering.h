#pragma once
#include "Synthesis.h"

/// Reverb like in a small room; `share` is its volume.
void AddReverb(Samples& clip, float share);

/// Amplifies a clip to its loudness in dB, keeps its peaks below −1 dB and, unless it is a loop, fades its ends.
void Master(Samples& clip, float loudness, bool loop);
