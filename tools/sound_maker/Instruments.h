#pragma once
#include <string_view>
#include <vector>

/// One of the pure tones that make up an instrument's sound.
struct Partial {
    float ratio;  // of its frequency to the note's
    float volume;
    float decay;  // seconds until it is 60 dB quieter
};

struct Instrument {
    std::string_view name;
    float attack;  // seconds
    float knock;   // volume of the short noise when it is struck
    std::vector<Partial> partials;
};

/// Null for an unknown name.
const Instrument* FindInstrument(std::string_view name);
