// An engine bridge that is started the way the renderer starts it, with a folder for its files.

#pragma once

#include "ExtendedEngine.h"
#include "support/Files.h"

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace test
{

/// The samples of each of the host's channels.
using Outputs = std::vector<std::vector<float>>;

/// It renders offline, so that what comes out doesn't depend on how fast the disk threads are.
class PlayingEngine : public Sampler::ExtendedEngine
{
public:
    static constexpr std::uint16_t outputCount = 32;
    static constexpr std::uint32_t loadFlags = 2;

    /// `beforeInitialize` may change the data reader's table. `project` is a saved state to start from.
    explicit PlayingEngine(std::uint32_t rate = 44100,
                           const std::function<void(Sampler::ExtendedEngine&)>& beforeInitialize = {},
                           const std::string& project = {});

    /// Writes the SFZ text into the folder, and returns its path.
    std::string writePatch(const std::string& text);
    /// Writes the text and loads it for every channel.
    std::uint32_t loadPatch(const std::string& text);

    void noteOn(std::uint8_t key = 60, std::uint8_t velocity = 127);
    void noteOff(std::uint8_t key = 60);

    /// Renders whole blocks until there are so many frames, and cuts the rest.
    Outputs render(std::size_t frames, std::uint16_t blockFrames = 512);

    const TempDir folder;

private:
    int patchFiles = 0;
};

} // namespace test
