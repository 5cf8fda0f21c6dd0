// A stereo mixer for tests, with the theme that a start needs, and a render that keeps what it is called back with.
#pragma once

#include "velmo.h"

#include <deque>
#include <functional>
#include <map>
#include <string>
#include <vector>

namespace test
{

struct Rendered
{
    velmo_result result = velmo_success;
    std::vector<std::string> order; ///< The buses, as they were called back.
    std::map<std::string, std::vector<float>> buses;

    /// The first sample of a bus; NaN when it wasn't called back.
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

    /// Throws when the mixer can't be made.
    explicit TestMixer(const Settings& settings);
    TestMixer() : TestMixer(Settings{}) {}
    ~TestMixer();
    TestMixer(const TestMixer&) = delete;
    TestMixer& operator=(const TestMixer&) = delete;

    operator velmo_mixer*() const { return mixer; }
    velmo_mixer* operator->() const { return mixer; }

    // Each of these throws when the mixer refuses.
    void addBus(const char* name);
    void addBusWithoutSend(const char* name);
    /// Gives the bus an input of that value in every sample.
    void feed(const char* bus, float value);
    void start();
    void stop();

    /// `whileCalledBack` runs inside each output callback.
    Rendered render(const std::function<void()>& whileCalledBack = {});

private:
    velmo_mixer* mixer = nullptr;
    std::deque<std::vector<float>> inputs;
};

/// Throws unless the result is success: for the steps that lead up to what a test is about.
void require(velmo_result result);

} // namespace test
