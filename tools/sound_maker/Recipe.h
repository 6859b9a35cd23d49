#pragma once
// A clip as it is written down. One sound a line: what it is, then its settings in any order.
//
//     length 0.5                              seconds
//     loop                                    the end runs into the beginning
//     loudness -18                            of the loudest tenth of a second, in dB; -18 when not said
//     room 0.2                                share of echo
//     bell at 0.1 pitch E6 volume 0.5         one note of an instrument
//     noise low 300 high 2000 decay 0.1       a burst of air between two frequencies
//     voices count 40 pitch 200 hold 0.5      people calling out, here and there
//     marimba every 0.2 play C4 . E4+G4 .     a tune, over and over until the end; a dot is a rest
//     | D4 . F4 .                             and how it goes on
//
// Settings of all: at, volume, attack, hold (steady for so long), decay (then gone after about so long).
// Of what has a pitch: pitch (Hz or a note), to and glide (where the pitch goes, and how fast), wobble and rate
// (semitones, times a second). The instruments are listed in Instruments.cpp.

#include <map>
#include <string>
#include <string_view>
#include <vector>

struct Sound {
    std::string kind;
    std::map<std::string, float, std::less<>> settings;
    std::vector<std::vector<float>> tune;  // the pitches of each step

    float Get(std::string_view setting, float otherwise) const;
};

struct Recipe {
    float length = 1, loudness = -18, room = 0;
    bool loop = false;
    std::vector<Sound> sounds;

    /// Throws std::runtime_error that names the line which makes no sense.
    static Recipe Read(std::string_view text);
};
