// A stereo mixer for tests. It has a theme, because the mixer can't start without one. Its render() function returns
// the audio of all buses.
#pragma once

#include "velmo.h"

#include <deque>
#include <functional>
#include <map>
#include <source_location>
#include <string>
#include <vector>

namespace test
{

struct Rendered
{
    velmo_result result = velmo_success;
    std::vector<std::string> order; ///< The names of the buses in the order in which the output callback received them.
    std::map<std::string, std::vector<float>> buses;

    /// Returns the first sample of a bus. Returns NaN if the output callback didn't receive the bus.
    float level(const std::string& bus) const;
};

class TestMixer
{
public:
    struct Settings
    {
        uint32_t sampleRate = 48000;
        uint16_t maxFrames = 512;
        const velmo_memory_functions* memory = nullptr;
        const velmo_data_reader_functions* reader = nullptr;
        const char* basePath = nullptr;
    };

    /// Throws if the mixer can't be created.
    explicit TestMixer(const Settings& settings);
    TestMixer() : TestMixer(Settings{}) {}
    ~TestMixer();
    TestMixer(const TestMixer&) = delete;
    TestMixer& operator=(const TestMixer&) = delete;

    operator velmo_mixer*() const { return mixer; }
    velmo_mixer* operator->() const { return mixer; }

    // These functions throw if the mixer returns an error.
    void addBus(const char* name);
    void addBusWithoutSend(const char* name);
    /// Gives the bus a constant input signal.
    void feed(const char* bus, float value);
    void start();
    void stop();

    /// Renders one block. `whileCalledBack` is called within each output callback.
    Rendered render(const std::function<void()>& whileCalledBack = {});

private:
    velmo_mixer* mixer = nullptr;
    std::deque<std::vector<float>> inputs;
};

/// Throws if the result is an error. Use this for the preparations of a test, which should always succeed. The message
/// contains the name of the error and the line that called this function.
void require(velmo_result result, std::source_location caller = std::source_location::current());

} // namespace test
