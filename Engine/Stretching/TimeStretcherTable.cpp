#include "Stretching/TimeStretcherTable.h"

#include "Stretching/StretcherPool.h"
#include "velmo.h"

#include <exception>

namespace Sampler
{
namespace
{

using Instance = StretcherPool::Item;

Instance& stretcherOf(void* instance)
{
    return *static_cast<Instance*>(instance);
}

/// Returns the format for live playing, which never has the finest mode. With this mode, eight voices would need the
/// entire duration of a block.
Stretcher::Format liveFormat(float quality, std::uint32_t sampleRate, std::uint8_t channels)
{
    const Stretcher::Mode mode = Stretcher::modeFor(quality);
    return {sampleRate, channels, mode == Stretcher::Mode::finest ? Stretcher::Mode::faster : mode};
}

/// Returns `failure` if the operation throws. An exception must not leave this function, because the engine would never
/// release its locks.
template <typename Result, typename Operation>
Result orOnFailure(Result failure, Operation operation) noexcept
{
    try
    {
        return operation();
    }
    catch (...)
    {
        return failure;
    }
}

void* velmo_timestretcher_create_instance(float quality, std::uint32_t sampleRate, std::uint8_t channels,
                                          const velmo_memory_functions* memory, void*) noexcept
{
    if (memory == nullptr || channels < 1 || channels > velmo_max_channels || sampleRate < velmo_min_sample_rate ||
        sampleRate > velmo_max_sample_rate)
        return nullptr;
    const Stretcher::Format format{sampleRate, channels, Stretcher::modeFor(quality)};
    return orOnFailure<void*>(nullptr, [&] { return StretcherPool::getInstance().takeOrMake(format).release(); });
}

void velmo_timestretcher_delete_instance(void* instance, const velmo_memory_functions*) noexcept
{
    if (instance != nullptr)
        StretcherPool::getInstance().giveBack(std::unique_ptr<Instance>(&stretcherOf(instance)));
}

std::uint32_t velmo_timestretcher_get_latency_frames(void* instance) noexcept
{
    return orOnFailure(0u, [&] { return stretcherOf(instance).getLatency(); });
}

std::uint32_t velmo_timestretcher_get_required_input_frames(void* instance, std::uint32_t outputFrames) noexcept
{
    return orOnFailure(0u, [&] { return stretcherOf(instance).getFramesNeeded(outputFrames); });
}

std::int32_t velmo_timestretcher_process(void* instance, const float* input, std::uint32_t inputFrames,
                                         float* output) noexcept
{
    return orOnFailure(0, [&] { return stretcherOf(instance).process(input, inputFrames, output); });
}

std::int32_t velmo_timestretcher_set_factors(void* instance, float stretch, float pitch) noexcept
{
    return orOnFailure(false, [&] { return stretcherOf(instance).setFactors(stretch, pitch); }) ? 0 : 1;
}

float velmo_timestretcher_get_stretch_factor(void* instance) noexcept
{
    return stretcherOf(instance).getStretchFactor();
}

float velmo_timestretcher_get_pitch_shift_factor(void* instance) noexcept
{
    return stretcherOf(instance).getPitchFactor();
}

void velmo_timestretcher_reset_processing_state(void* instance) noexcept
{
    orOnFailure(false,
                [&]
                {
                    stretcherOf(instance).reset();
                    return true;
                });
}

void* velmo_timestretcher_take_instance(float quality, std::uint32_t sampleRate, std::uint8_t channels, void*) noexcept
{
    const Stretcher::Format format = liveFormat(quality, sampleRate, channels);
    return orOnFailure<void*>(nullptr, [&] { return StretcherPool::getInstance().take(format).release(); });
}

void velmo_timestretcher_start_processing(void* instance, const float* input, std::uint32_t inputFrames) noexcept
{
    StretcherPool::getInstance().startProcessing(stretcherOf(instance), input, inputFrames);
}

std::int32_t velmo_timestretcher_finish_processing(void* instance, float* output) noexcept
{
    const auto frames = StretcherPool::finishProcessing(stretcherOf(instance), output);
    return frames ? static_cast<std::int32_t>(*frames) : -1;
}

} // namespace

void velmo_timestretch_populate_struct(velmo_time_stretcher* table)
{
    *table = {.create_instance = velmo_timestretcher_create_instance,
              .delete_instance = velmo_timestretcher_delete_instance,
              .get_latency_frames = velmo_timestretcher_get_latency_frames,
              .get_required_input_frames = velmo_timestretcher_get_required_input_frames,
              .process = velmo_timestretcher_process,
              .set_factors = velmo_timestretcher_set_factors,
              .get_stretch_factor = velmo_timestretcher_get_stretch_factor,
              .get_pitch_shift_factor = velmo_timestretcher_get_pitch_shift_factor,
              .reset_processing_state = velmo_timestretcher_reset_processing_state,
              .user_data = nullptr,
              .max_channels = velmo_max_channels,
              .min_sample_rate = velmo_min_sample_rate,
              .max_sample_rate = velmo_max_sample_rate,
              .take_instance = velmo_timestretcher_take_instance,
              .start_processing = velmo_timestretcher_start_processing,
              .finish_processing = velmo_timestretcher_finish_processing};
}

void prepareTimeStretchers(float quality, std::uint32_t sampleRate, std::uint8_t channels)
{
    StretcherPool::getInstance().stock(liveFormat(quality, sampleRate, channels));
}

} // namespace Sampler
