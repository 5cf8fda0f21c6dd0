#include "EngineBase.h"

#include "ArchivePath.h"
#include "Decoders/FlacDecoder.h"
#include "Decoders/QvCodec.h"
#include "mixer/velmo_mixer.h"

#include <tuple>
#include <utility>

namespace Sampler
{
namespace
{

constexpr std::int32_t abiVersion = 1;

/// The size of the engine's memory pool. It is large enough that voices never need memory from the system's allocator.
constexpr std::uint32_t poolBytes = 64 * 1024 * 1024;
constexpr std::int32_t poolSlotBytes = 16;

/// Sets up the memory pool and the decoders. Ignores errors, because the engine can play even if one of these steps
/// fails. It then uses the system's allocator more often, or can't play files of one format.
void configureMixer(velmo_mixer* mixer)
{
    velmo_set_allocator_flags(mixer, velmo_allocator_flag_thread_safe);
    std::ignore = velmo_configure_memory_pool(mixer, poolBytes, poolSlotBytes);

    // Register FLAC last, because most samples are FLAC files. For each file, the engine first tries the decoder that
    // was registered last.
    for (const auto populate : {velmo_qv_codec_decoder_populate_struct, velmo_flac_decoder_populate_struct})
    {
        velmo_decoder decoder;
        populate(&decoder);
        std::ignore = velmo_register_custom_decoder(mixer, &decoder);
    }
}

} // namespace

bool EngineBase::canPlayAt(double sampleRate)
{
    return sampleRate >= velmo_min_sample_rate && sampleRate <= velmo_max_sample_rate;
}

EngineBase::~EngineBase()
{
    velmo_free(mixer);
}

void EngineBase::initialize(std::uint32_t newSampleRate, std::uint32_t channelCount)
{
    const std::lock_guard bridge(*this);
    velmo_free(std::exchange(mixer, nullptr));

    const auto newChannels = static_cast<std::uint8_t>(channelCount);
    velmo_result result = velmo_success;
    velmo_mixer* const created =
        velmo_initialize(&result, abiVersion, dataReaderProvider.getFunctions(), nullptr, newSampleRate, newChannels,
                         maxFramesPerBuffer, memoryManager.getMemoryFunctions());
    throwEngineErrorOnFailure(result, "An error occurred when trying to initialize the velmo engine.");
    configureMixer(created);
    const auto tellListener = [](velmo_mixer*, std::uint32_t code, const char* message, void* self)
    {
        static_cast<EngineBase*>(self)->diagnosticsListener(static_cast<velmo_result>(code),
                                                            securefilesystem::showBackslashes(message).c_str());
    };
    if (diagnosticsListener)
        velmo_register_diagnostics_callback(created, tellListener, this);

    mixer = created;
    sampleRate = newSampleRate;
    channels = newChannels;
    initialized = true;
}

void EngineBase::reinitialize(std::uint32_t newSampleRate)
{
    const std::lock_guard bridge(*this);
    call("An error occurred when trying to re-initialize the velmo engine.", velmo_set_sample_rate, newSampleRate);
    sampleRate = newSampleRate;
}

void EngineBase::setDiagnosticsListener(std::function<void(velmo_result, const char*)> listener)
{
    diagnosticsListener = std::move(listener);
}

bool EngineBase::isInitialized() const
{
    const std::lock_guard bridge(*this);
    return initialized;
}

std::uint32_t EngineBase::getSampleRate() const
{
    const std::lock_guard bridge(*this);
    return sampleRate;
}

std::uint8_t EngineBase::getChannels() const
{
    const std::lock_guard bridge(*this);
    return channels;
}

std::uint64_t EngineBase::refreshPermanentMemoryUsage()
{
    std::uint64_t bytes = 0;
    throwEngineErrorOnFailure(velmo_get_permanent_sample_cache_page_memory_usage(mixer, &bytes),
                              "An error occurred when trying to get engine memory usage.");
    memoryManager.setAllocatedMemory(bytes);
    return bytes;
}

velmo_result EngineBase::getDecoderByName(const std::string& name, velmo_decoder* decoder) const
{
    return invoke(velmo_get_decoder_by_name, name, decoder);
}

void EngineBase::lockEngineInternalMutex() const
{
    velmo_lock_mixer(mixer);
}

bool EngineBase::tryLockEngineInternalMutex() const
{
    return velmo_mutex_try_lock(&mixer->mixer_lock);
}

void EngineBase::unlockEngineInternalMutex() const
{
    velmo_unlock_mixer(mixer);
}

} // namespace Sampler
