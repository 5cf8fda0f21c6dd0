// An engine for tests. It's started in the same way as in the player, and has a folder for its files.

#pragma once

#include "ExtendedEngine.h"
#include "support/Files.h"

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace test
{

/// The samples of each output channel.
using Outputs = std::vector<std::vector<float>>;

/// Renders offline, so that the result doesn't depend on the speed of the disk threads.
class PlayingEngine : public Sampler::ExtendedEngine
{
public:
    static constexpr std::uint16_t outputCount = 32;
    static constexpr std::uint32_t loadFlags = 2;

    /// `beforeInitialize` can replace functions of the data reader. `project` is a saved state of the engine, which is
    /// loaded before the engine starts.
    explicit PlayingEngine(std::uint32_t rate = 44100,
                           const std::function<void(Sampler::ExtendedEngine&)>& beforeInitialize = {},
                           const std::string& project = {});

    /// Writes the SFZ text to a new file in `folder`, and returns the path of the file.
    std::string writePatch(const std::string& text);
    /// Writes the SFZ text to a file, and loads it as a patch for all MIDI channels. Returns the index of the patch.
    std::uint32_t loadPatch(const std::string& text);

    void noteOn(std::uint8_t key = 60, std::uint8_t velocity = 127);
    void noteOff(std::uint8_t key = 60);

    /// Renders whole blocks, but returns only the first `frames` frames.
    Outputs render(std::size_t frames, std::uint16_t blockFrames = 512);

    const TempDir folder;

private:
    int patchFiles = 0;
};

} // namespace test
