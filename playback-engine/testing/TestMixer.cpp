/*
 * Wraps the engine's C functions for tests. The constructor creates a mixer with a theme, and the
 * short members pass each result to require(), which turns errors into exceptions. render()
 * instead returns its result together with a copy of the audio, so tests can also examine a failed
 * render.
 */
#include "testing/TestMixer.h"

#include "mixer/velmo_mixer.h"
#include "support/Files.h"

#include <cmath>
#include <regex>
#include <stdexcept>

namespace test
{
namespace
{

/// Returns the name of the error in velmo_result.h. The engine has no function for this.
std::string findErrorName(velmo_result error)
{
    const std::string header = readFile(VELMO_RESULT_HEADER);
    // The text around the number makes the match exact: for 7, neither "= 17;" nor "= 70;" fits.
    const std::regex definition("(\\w+) = " + std::to_string(error) + ";");
    std::smatch match;
    return std::regex_search(header, match, definition) ? match.str(1) : "unknown error " + std::to_string(error);
}

} // namespace

void require(velmo_result result, std::source_location caller)
{
    if (result != velmo_success)
        throw std::runtime_error(std::string(caller.file_name()) + ":" + std::to_string(caller.line()) + ": " +
                                 findErrorName(result));
}

float Rendered::level(const std::string& bus) const
{
    const auto found = buses.find(bus);
    // NaN is equal to nothing, so a comparison with an expected level fails if the bus is missing.
    return found == buses.end() ? NAN : found->second.front();
}

TestMixer::TestMixer(const Settings& settings)
{
    velmo_result result = velmo_success;
    mixer = velmo_initialize(&result, 1, settings.reader, settings.basePath, settings.sampleRate, 2, settings.maxFrames,
                             settings.memory);
    if (result == velmo_success)
        result = velmo_add_theme(mixer, "t", 4, 4, 32, 120);
    // Must happen before require() throws, since the destructor doesn't run for an object whose
    // constructor failed.
    if (result != velmo_success)
        velmo_free(mixer);
    require(result);
}

TestMixer::~TestMixer()
{
    velmo_free(mixer);
}

void TestMixer::addBus(const char* name)
{
    require(velmo_add_bus(mixer, name, false));
}

void TestMixer::addBusWithoutSend(const char* name)
{
    require(velmo_add_bus(mixer, name, true));
}

void TestMixer::feed(const char* bus, float value)
{
    // Large enough for the longest block, for example 512 * 2 = 1024 samples. The buffer is kept
    // until after the mixer has been freed, even if the bus is fed again.
    inputs.emplace_back(mixer->max_frames_per_buffer * mixer->channels, value);
    require(velmo_set_bus_input_buffer(mixer, bus, inputs.back().data()));
}

void TestMixer::start()
{
    const velmo_event event;
    require(velmo_start(mixer, &event));
}

void TestMixer::stop()
{
    require(velmo_stop(mixer));
}

Rendered TestMixer::render(const std::function<void()>& whileCalledBack)
{
    Rendered rendered;
    auto keep = [&](const velmo_audio_buffer& audio, const char* bus)
    {
        if (whileCalledBack)
            whileCalledBack();
        rendered.order.push_back(bus);
        // Copies the samples, so they don't depend on the mixer's buffer. If a bus arrived twice,
        // `order` would list it twice, but only its last audio would remain.
        rendered.buses[bus].assign(audio.samples, audio.samples + audio.frames * audio.channels);
    };
    // The engine takes a plain function pointer, so this lambda captures nothing and reaches
    // `keep` through the user pointer.
    const auto callback = [](velmo_mixer*, const velmo_audio_buffer* audio, const char* bus, void* user)
    { (*static_cast<decltype(keep)*>(user))(*audio, bus); };
    rendered.result = velmo_render_buffer(mixer, callback, &keep);
    return rendered;
}

} // namespace test
