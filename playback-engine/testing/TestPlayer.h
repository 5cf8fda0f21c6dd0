// A running mixer with one SFZ player and a folder of real files: load texts, queue MIDI ahead, and listen.
#pragma once

#include "support/Files.h"
#include "support/Measure.h"
#include "support/Tones.h"
#include "velmo_sfz_player.h"

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <vector>

namespace test
{

struct Midi
{
    uint8_t type;
    uint8_t data1;
    uint8_t data2 = 0;
    uint8_t channel = 1;
    uint16_t port = 0;
};

constexpr Midi noteOn(uint8_t key, uint8_t velocity = 127, uint8_t channel = 1)
{
    return {0x9, key, velocity, channel};
}

constexpr Midi noteOff(uint8_t key, uint8_t channel = 1)
{
    return {0x8, key, 0, channel};
}

constexpr Midi controller(uint8_t number, uint8_t value, uint8_t channel = 1)
{
    return {0xB, number, value, channel};
}

/// -8192 to 8191.
constexpr Midi bend(int value)
{
    return {0xE, static_cast<uint8_t>((value + 8192) & 0x7F), static_cast<uint8_t>((value + 8192) >> 7)};
}

/// What a bus gave out; zeros for the blocks in which it was silent.
struct Recording
{
    std::vector<float> left;
    std::vector<float> right;
    double sampleRate;

    /// Of the left channel, in seconds.
    Signal between(double from, double to) const;
    float at(double seconds) const;
};

/// The thread that makes it holds the mixer lock until its end.
class TestPlayer
{
public:
    static constexpr const char* generator = "x";

    struct Settings
    {
        uint32_t sampleRate = 48000;
        uint16_t blockFrames = 512;
        uint8_t channels = 2;
        uint32_t cachePages = 2048; ///< Of 1024 frames; 0 for no sample cache.
        const velmo_data_reader_functions* reader = nullptr;
        const velmo_memory_functions* memory = nullptr;
    };

    // Whatever the engine refuses is thrown.
    explicit TestPlayer(const Settings& settings);
    TestPlayer() : TestPlayer(Settings{}) {}
    ~TestPlayer();
    TestPlayer(const TestPlayer&) = delete;
    TestPlayer& operator=(const TestPlayer&) = delete;

    operator velmo_mixer*() const { return mixer; }

    /// A Wave file, or Ogg Vorbis for a name that ends in ".ogg".
    void addSample(const std::string& name, const Audio& audio);
    /// A Wave file of one value at the mixer's rate, which shows a voice's gain directly.
    void addConstant(const std::string& name, float value, double seconds = 2);
    /// Appends a patch and answers its index. Samples are named without a folder.
    uint32_t load(const std::string& text, uint8_t channel = 0);
    void overridePatch(uint32_t patch, const std::string& text);
    void setState(uint32_t patch, uint32_t state);

    void start();
    void stop();

    /// Sends at once, for a frame of the next block.
    void send(Midi event, uint16_t frame = 0);
    void sendTo(uint32_t patch, Midi event, uint16_t frame = 0);
    /// Sends when a later `render` comes to that time, counted from now.
    void sendAfter(double seconds, Midi event);

    /// Renders whole blocks until that much time has passed, and answers what `bus` gave out in that time.
    Recording render(double seconds, const std::string& bus = "main");
    Recording renderBlock(const std::string& bus = "main");
    /// The last sample on the left, after long enough for every glide and quick fade to have ended.
    float settle();

    uint32_t voices() const;

    TempDir folder;
    std::vector<std::string> diagnostics;
    /// Asked for the length of each block, if set.
    std::function<uint16_t()> nextBlockFrames;

private:
    std::string writePatch(const std::string& text);
    void appendBlock(Recording& recording, const std::string& bus);

    Settings settings;
    velmo_mixer* mixer = nullptr;
    std::multimap<int64_t, Midi> planned;
    int64_t time = 0;
    int patchFiles = 0;
};

} // namespace test
