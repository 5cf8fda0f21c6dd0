#include "ModelingEngine.h"

#include "Decoders/FlacDecoder.h"
#include "Stringer.h"
#include "streaming/velmo_audio_file_table.h"
#include "streaming/velmo_cache_configuration.h"
#include "streaming/velmo_preload.h"
#include "velmo_project.h"

namespace Sampler
{

static_assert(ModelingEngine::preloadDecoded == velmo_preload_flag_samples);
static_assert(ModelingEngine::preloadAsynchronously == velmo_preload_flag_asynchronous);

void ModelingEngine::addSfzPlayerGenerator(const std::string& generator)
{
    call("An error occurred when adding an sfz player generator.", velmo_add_sfz_player_generator, generator);
}

void ModelingEngine::addTheme(const std::string& name, double beatsPerMinute, std::uint16_t numerator,
                              std::uint16_t denominator, std::uint16_t bars)
{
    call("An error occurred when adding a theme.", velmo_add_theme, name, numerator, denominator, bars, beatsPerMinute);
}

void ModelingEngine::addBus(const std::string& bus, bool skipDefaultSend)
{
    call("An error occurred when adding a bus.", velmo_add_bus, bus, skipDefaultSend);
}

void ModelingEngine::removeBus(const std::string& bus)
{
    call("An error occured when removing a bus.", velmo_remove_bus, bus);
}

void ModelingEngine::clearSlot(const std::string& bus, std::uint8_t slot, bool clearDependentSends)
{
    call("An error occured when clearing a slot.", velmo_clear_slot, bus, slot, clearDependentSends);
}

void ModelingEngine::addEffect(const std::string& bus, std::uint8_t slot, const std::string& effect)
{
    call("An error occured when adding an effect.", velmo_add_effect, bus, slot, effect);
}

void ModelingEngine::addSendToBus(const std::string& bus, std::uint8_t slot, double decibels,
                                  const std::string& destination, std::uint8_t destinationSlot)
{
    call("An error occured when adding a send.", velmo_add_send_to_bus, bus, slot, destination, destinationSlot,
         decibels);
}

void ModelingEngine::setEffectParameter(const std::string& bus, std::uint8_t slot, std::uint8_t parameter,
                                        velmo_effect_parameter value, std::uint32_t milliseconds)
{
    call("An error occured when setting effect parameter.", velmo_set_effect_parameter, bus, slot, parameter, value,
         milliseconds);
}

std::string ModelingEngine::serialize(std::uint32_t flags)
{
    const Access access(*this);
    velmo_result result = velmo_success;
    const char* const text = velmo_serialize(getMixer(), &result, flags, nullptr);
    throwEngineErrorOnFailure(result, "Error when serializing the engine.");
    return text;
}

void ModelingEngine::setCurrentFramesPerBuffer(std::uint16_t frames)
{
    call("Error setting current frames per buffer.", velmo_set_current_frames_per_buffer, frames);
}

bool ModelingEngine::isOffline() const
{
    return invoke(velmo_is_offline);
}

void ModelingEngine::setOffline(bool offline)
{
    invoke(velmo_set_offline, offline);
}

void ModelingEngine::abandonRenders()
{
    if (getMixer() != nullptr)
        velmo_abandon_renders(getMixer());
}

void ModelingEngine::setPredictivePrefetching(std::uint32_t pageCount)
{
    invoke(velmo_set_predictive_prefetching, static_cast<std::int32_t>(pageCount));
}

void ModelingEngine::createPreloaderThreadpool(std::uint8_t decodeThreads, std::uint8_t ioThreads)
{
    const std::string message = stringer("An error occurred when trying to create the preloader threadpool with ",
                                         decodeThreads, " worker threads.");
    call(message.c_str(), velmo_create_preloader_threadpool, decodeThreads, ioThreads);
}

void ModelingEngine::configureSampleCache(std::uint32_t pageCount, std::uint32_t framesPerPage)
{
    call("Error on configuring the engine sample cache.", velmo_mixer_configure_sample_cache, pageCount, framesPerPage);
}

void ModelingEngine::preloadAudioFileSection(const std::string& file, std::uint32_t startFrame, double seconds,
                                             std::uint32_t flags,
                                             std::shared_lock<threading::WriterPrioritySharedLock> lookUpLock)
{
    lockEngineInternalMutex();
    // This lock is no longer needed. The file can't be removed while the mixer lock is held, and after that, the engine
    // keeps the file until it has been read.
    lookUpLock = {};
    const velmo_result result =
        velmo_mixer_preload_audio_file_section(getMixer(), file.c_str(), startFrame, flags, seconds);
    // In asynchronous mode, the call above has already released the mixer lock.
    if ((flags & preloadAsynchronously) == 0)
        unlockEngineInternalMutex();
    if (result == velmo_error_unknownformat && lacksSeekTable(file))
        throwEngineError(result, seekTableIsMissing);
    throwEngineErrorOnFailure(result, "Error preloading audio file section.");
}

void ModelingEngine::unloadAllPreloadedAudioFileSections(const std::string& file)
{
    call("Error unloading all preloaded audio file sections.", velmo_mixer_unload_all_preloaded_audio_file_sections,
         file);
}

bool ModelingEngine::removeUnreferencedAudioFiles(std::uint32_t maxCount)
{
    const Access access(*this);
    call("Error unloading unreferenced audio files.", velmo_mixer_remove_some_unreferenced_audio_files, maxCount);
    return !velmo_mixer_has_unreferenced_audio_files(getMixer());
}

std::uint64_t ModelingEngine::getPermanentSampleCachePageMemoryUsage() const
{
    return get<std::uint64_t>("Error retrieving memory usage for permanent sample cache pages.",
                              velmo_get_permanent_sample_cache_page_memory_usage);
}

} // namespace Sampler
