#pragma once
#include "Synthesis.h"

/// A small room around the sound, `share` of the whole.
void AddRoom(Samples& clip, float share);

/// Brings a clip to its loudness, keeps its peaks below −1 dB and, unless it is a loop, fades its ends.
void Master(Samples& clip, float loudness, bool loop);
