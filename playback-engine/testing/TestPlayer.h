// Helps to test the SFZ player: loads SFZ texts, sends MIDI events, and records the output.
#pragma once

#include "support/Files.h"
#include "support/Measure.h"
#include "support/Tones.h"
#include "velmo_sfz_player.h"

#include <cstdint>
#include <functional>
#include <map>
#include <source_location>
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

/// `value` is from -8192 to 8191.
constexpr Midi bend(int value)
{
    return {0xE, static_cast<uint8_t>((value + 8192) & 0x7F), static_cast<uint8_t>((value + 8192) >> 7)};
}

/// The output of a bus. If the bus was silent in a block, this part is filled with zeros.
struct Recording
{
    std::vector<float> left;
    std::vector<float> right;
    double sampleRate;

    /// These functions return samples of the left channel. The arguments are in seconds.
    Signal between(double from, double to) const;
    float at(double seconds) const;
};

/// The constructor takes the mixer lock, and the destructor releases it. So both must be called on the same thread.
class TestPlayer
{
public:
    static constexpr const char* generator = "x";

    struct Settings
    {
        uint32_t sampleRate = 48000;
        uint16_t blockFrames = 512;
        uint8_t channels = 2;
        /// The size of the sample cache in pages of 1024 frames. If this is 0, there is no sample cache.
        uint32_t cachePages = 2048;
        const velmo_data_reader_functions* reader = nullptr;
        const velmo_memory_functions* memory = nullptr;
    };

    // All functions throw if the engine returns an error.
    explicit TestPlayer(const Settings& settings);
    TestPlayer() : TestPlayer(Settings{}) {}
    ~TestPlayer();
    TestPlayer(const TestPlayer&) = delete;
    TestPlayer& operator=(const TestPlayer&) = delete;

    operator velmo_mixer*() const { return mixer; }

    /// Writes the audio to `folder`. If the name ends in ".ogg", the file is in Ogg Vorbis format, otherwise in Wave
    /// format.
    void addSample(const std::string& name, const Audio& audio);
    /// Writes a Wave file in which all samples have the same value. So the output shows the gain of a voice directly.
    void addConstant(const std::string& name, float value, double seconds = 2);
    /// Loads the text as a new patch and returns its index. The text can name samples without their folder.
    uint32_t load(const std::string& text, uint8_t channel = 0,
                  std::source_location caller = std::source_location::current());
    void overridePatch(uint32_t patch, const std::string& text);
    void setState(uint32_t patch, uint32_t state);

    void start();
    void stop();

    /// Adds the event to the player's queue. The player plays it in the next block, `frame` frames after the start of
    /// the block.
    void send(Midi event, uint16_t frame = 0);
    void sendTo(uint32_t patch, Midi event, uint16_t frame = 0);
    /// Sends the event later, when `render` reaches this time. The time is counted from now.
    void sendAfter(double seconds, Midi event);

    /// Renders whole blocks until this time has passed. Returns the output of the bus, cut off at exactly this time.
    Recording render(double seconds, const std::string& bus = "main");
    Recording renderBlock(const std::string& bus = "main");
    /// Renders for 20 ms, so that short fades can end. Returns the last sample of the left channel.
    float settle();

    uint32_t voices() const;

    TempDir folder;
    std::vector<std::string> diagnostics;
    /// If this is set, it is called before each block, and returns the length of the block.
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
