#include "ExtendedEngine.h"

#include "SuggestedPreloads.h"
#include "velmo_sfz_player.h"

#include <algorithm>
#include <array>
#include <cassert>
#include <iterator>
#include <span>

namespace Sampler
{

struct ExtendedEngine::RenderContext
{
    std::span<float* const> hostChannels;
    std::uint16_t frames;
    ExtendedEngine& engine;

    /// `hostChannel` counts from 1. If the user has switched off some outputs in the host, the channel may not exist.
    void write(std::int32_t hostChannel, const velmo_audio_buffer& buffer, std::uint8_t busChannel) const
    {
        if (hostChannel < 1 || hostChannel > std::ssize(hostChannels))
            return;

        const float* const source = buffer.samples + std::min<int>(busChannel, buffer.channels - 1);
        float* const destination = hostChannels[hostChannel - 1];
        const std::size_t rendered = std::min(frames, buffer.frames);
        for (std::size_t i = 0; i < rendered; ++i)
            destination[i] = source[i * buffer.channels];
        std::fill(destination + rendered, destination + frames, 0.0f);
        engine.writtenChannels[hostChannel - 1] = true;
    }
};

ExtendedEngine::ExtendedEngine() : buses{{mainBusName, Bus{0, 1, 2}}}, writtenChannels(2) {}

void ExtendedEngine::addStereoBus(Bus bus, bool sendToMain)
{
    const std::lock_guard bridge(*this);
    const std::string name = bus.getEngineBusName();
    addBus(name, !sendToMain);
    writtenChannels.resize(std::max<std::ptrdiff_t>({std::ssize(writtenChannels), bus.leftChannel, bus.rightChannel}));
    buses[name] = bus;
}

void ExtendedEngine::renderStereoBuses(float* const* hostChannels, std::uint16_t channelCount, std::uint16_t frames)
{
    const std::lock_guard bridge(*this);
    std::fill(writtenChannels.begin(), writtenChannels.end(), false);
    RenderContext context{{hostChannels, channelCount}, frames, *this};
    renderBuffer(processStereoBusBuffer, &context);

    for (std::size_t channel = 0; channel < channelCount; ++channel)
        if (channel >= writtenChannels.size() || !writtenChannels[channel])
            std::fill_n(hostChannels[channel], frames, 0.0f);
}

void ExtendedEngine::processStereoBusBuffer(velmo_mixer*, const velmo_audio_buffer* buffer, const char* busName,
                                            void* context) noexcept
{
    const RenderContext& render = *static_cast<const RenderContext*>(context);
    // A bus without an output of its own can only be heard through the buses that it sends to.
    const auto output = render.engine.buses.find(std::string_view(busName));
    if (output == render.engine.buses.end())
        return;
    render.write(output->second.leftChannel, *buffer, 0);
    render.write(output->second.rightChannel, *buffer, 1);
}

std::vector<Bus> ExtendedEngine::getBuses() const
{
    const std::lock_guard bridge(*this);
    std::vector<Bus> copies;
    for (const auto& [name, bus] : buses)
        copies.push_back(bus);
    return copies;
}

Bus ExtendedEngine::getBusByIndex(std::int32_t index) const
{
    const std::lock_guard bridge(*this);
    for (const auto& [name, bus] : buses)
        if (bus.index == index)
            return bus;
    return {1, 0, 0};
}

Bus ExtendedEngine::getBusByEngineName(const std::string& name) const
{
    const std::lock_guard bridge(*this);
    const auto found = buses.find(name);
    return found != buses.end() ? found->second : Bus{};
}

std::uint32_t ExtendedEngine::getBusCount() const
{
    const std::lock_guard bridge(*this);
    return static_cast<std::uint32_t>(buses.size());
}

bool ExtendedEngine::hasBusWithName(const std::string& name) const
{
    const std::lock_guard bridge(*this);
    return buses.contains(name);
}

velmo_sfz_patch* ExtendedEngine::sfzPlayerGeneratorGetPatch(const std::string& generator, std::uint32_t patch) const
{
    assert(isHeldByThisThread());
    velmo_sfz_patch* handle = nullptr;
    const velmo_result result = invoke(velmo_mixer_sfz_player_generator_get_patch, generator, patch, &handle);
    if (result == velmo_error_invalidinput)
        throw PatchNotFoundEngineError("Unable to get patch handle.");
    if (result != velmo_success)
        throw GeneratorNotFoundEngineError("Unable to find the desired generator.");
    return handle;
}

void ExtendedEngine::updatePatchInternalProperties(velmo_sfz_patch* patch, bool closeVoices)
{
    const Access access(*this);
    throwEngineErrorOnFailure(velmo_sfz_patch_update_internal_properties(patch, closeVoices),
                              "An error occurred when updating patch internal properties.");
}

std::set<PatchPreloadEntry> ExtendedEngine::sfzPlayerGeneratorGetPatchSuggestedPreloads(const std::string& generator,
                                                                                        std::uint32_t patch,
                                                                                        double seconds) const
{
    // The loop below holds locks that the audio thread needs. So process only a few regions at a time, and allocate the
    // memory for their paths first, because an allocation may have to wait for the disk.
    constexpr std::size_t usualPathLength = 500;
    std::array<PatchPreloadEntry, 50> portion;
    for (PatchPreloadEntry& entry : portion)
        entry.fileName.reserve(usualPathLength);

    std::set<PatchPreloadEntry> entries;
    std::size_t count = portion.size();
    for (std::size_t nextSection = 0; count == portion.size();)
    {
        {
            const Access access(*this);
            count = suggestPreloads(*sfzPlayerGeneratorGetPatch(generator, patch), getSampleRate(), seconds,
                                    nextSection, portion);
        }
        entries.insert(portion.begin(), portion.begin() + count);
    }
    return entries;
}

void ExtendedEngine::sfzPlayerGeneratorGetPatchVoiceCountAndRRSequenceCounterPosition(const std::string& generator,
                                                                                      std::uint32_t patch,
                                                                                      std::uint32_t& voiceCount,
                                                                                      std::uint8_t& position) const
{
    const Access access(*this);
    if (invoke(velmo_sfz_player_generator_get_patch_active_voice_count, generator, patch, &voiceCount) != velmo_success)
        voiceCount = 0;
    std::ignore =
        invoke(velmo_mixer_sfz_player_generator_get_patch_played_sequence_position, generator, patch, &position);
}

} // namespace Sampler
