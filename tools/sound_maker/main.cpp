// sound_maker RECIPE CLIP.wav: generates a sound from its description (see Recipe.h).

#include <cmath>
#include <cstdio>
#include <exception>
#include <fstream>

#include "Synthesis.h"
#include "base/Files.h"

using namespace Vorlane;

namespace {

/// A WAV file: one channel, 16 bits.
std::vector<uint8_t> WavFile(const Samples& clip) {
    std::vector<uint8_t> file;
    auto text = [&](const char* word) { file.insert(file.end(), word, word + 4); };
    auto number = [&](uint32_t value, int bytes) {
        for (int i = 0; i < bytes; ++i) file.push_back(uint8_t(value >> (8 * i)));
    };
    const auto size = uint32_t(clip.size() * 2);
    // The 36 counts the header bytes after this field: one second of sound has 88200 bytes of
    // data, so 88236 is written here.
    text("RIFF"), number(36 + size, 4), text("WAVE");
    text("fmt "), number(16, 4), number(1, 2), number(1, 2), number(SampleRate, 4), number(SampleRate * 2, 4);
    number(2, 2), number(16, 2);
    text("data"), number(size, 4);
    // Samples must lie within -1 to 1: just the low 16 bits are kept, so 1.1 would become 36044
    // and wrap round to a negative value.
    for (float sample : clip) number(uint32_t(int32_t(std::lround(sample * 32767))), 2);
    return file;
}

}  // namespace

int main(int count, char** words) {
    if (count != 3) {
        std::fprintf(stderr, "sound_maker RECIPE CLIP.wav\n");
        return 2;
    }
    try {
        const auto text = Files::ReadText(words[1]);
        if (!text) throw std::runtime_error("can't be read");
        // The clip is complete before the output opens, so a recipe that fails leaves an old file
        // as it was.
        const std::vector<uint8_t> sound = WavFile(Render(Recipe::Read(*text)));
        std::ofstream file(words[2], std::ios::binary);  // everybody may read it, unlike what `Files` writes
        file.write(reinterpret_cast<const char*>(sound.data()), std::streamsize(sound.size()));
        // Closing writes out what is still buffered, so the check below also sees errors from
        // that.
        file.close();
        return file ? 0 : 1;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s: %s\n", words[1], error.what());
        return 1;
    }
}
