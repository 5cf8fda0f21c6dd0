// The last layer of the engine bridge, which EngineBase.h describes. Each instance of the plug-in has an
// ExtendedEngine. It connects buses to the host's outputs, manages buses with effects, and gives access to patches.
//
// Some of the buses with effects are con-sordino buses. They have an equaliser that imitates the sound of an instrument
// with a mute.

#pragma once

#include "Bus.h"
#include "ModelingEngine.h"
#include "PatchPreloadEntry.h"

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace Sampler
{

class ExtendedEngine : public ModelingEngine
{
public:
    /// Doesn't create the playback engine yet, see `initialize`. Its bus "main" will play on outputs 1 and 2.
    ExtendedEngine();

    void addStereoBus(Bus bus, bool sendToMain);

    /// Called on the audio thread. Doesn't allocate memory. Renders one block of `frames` frames, which must be the
    /// number that was passed to `setCurrentFramesPerBuffer`. Fills each host channel with the audio of its bus, or
    /// with silence. If rendering fails, the channels don't change.
    void renderStereoBuses(float* const* hostChannels, std::uint16_t channelCount, std::uint16_t frames);

    /// Returns the buses, sorted by the names that they have in the engine.
    std::vector<Bus> getBuses() const;
    /// If the bus doesn't exist, returns a bus with the index 1 and without channels.
    Bus getBusByIndex(std::int32_t index) const;
    /// If the bus doesn't exist, returns a bus with the index 0 and without channels.
    Bus getBusByEngineName(const std::string& name) const;
    std::uint32_t getBusCount() const;
    bool hasBusWithName(const std::string& name) const;

    // Con-sordino buses have an equaliser, and are named "csb0", "csb1" and so on. Effect buses are named "eff0",
    // "eff1" and so on. A new bus gets the lowest free number, and sends to "main".
    //
    // The engine must be running when you add or remove a bus, or connect it to another bus. The engine then pauses for
    // a moment, and continues all notes after the pause. If one of these functions fails, the buses don't change.

    std::int32_t addConSordinoBus();
    /// If notes of a removed patch are still fading out on the bus, the engine keeps the bus until another con-sordino
    /// bus is added or removed. Otherwise, the notes would suddenly continue without the equaliser, and
    /// the user would hear a click.
    void removeConSordinoBus(std::int32_t number);
    /// Call this if the engine no longer contains the con-sordino buses, for example after `initialize`. New buses can
    /// then use their numbers again. Doesn't remove any buses from the engine.
    void clearConSordinoBuses();
    /// Returns an empty string if there is no bus with this number.
    std::string getConSordinoBusName(std::int32_t number) const;
    void setConSordinoBusTargetBus(std::int32_t number, const std::string& destination);
    /// Changes one band of the equaliser without pausing the engine. The first band is 0.
    void setConSordinoBusFilterProperties(std::int32_t number, std::int32_t band, double frequency, double q,
                                          double decibels);

    std::int32_t addEffectBus();
    void removeEffectBus(std::int32_t number);
    void clearEffectBuses();
    std::string getEffectBusName(std::int32_t number) const;
    void setEffectBusTargetBus(std::int32_t number, const std::string& destination);

    /// Lock this object before you call this function, and keep it locked while you use the patch, because the patch
    /// may be playing. The pointer is valid until the patch is removed. To edit a patch without delaying the audio, use
    /// PatchLoadSteps instead.
    velmo_sfz_patch* sfzPlayerGeneratorGetPatch(const std::string& generator, std::uint32_t patch) const;

    /// Call this after you have edited the sections of a patch, so that the changes take effect. If `closeVoices` is
    /// true, this function ends all notes of the patch.
    void updatePatchInternalProperties(velmo_sfz_patch* patch, bool closeVoices);

    /// Returns which part of each region's sample should be preloaded. Each part is long enough to play the region's
    /// highest key for this many seconds. If several regions start at the same frame of a sample, only the part for the
    /// first of these regions is returned.
    std::set<PatchPreloadEntry> sfzPlayerGeneratorGetPatchSuggestedPreloads(const std::string& generator,
                                                                            std::uint32_t patch, double seconds) const;

    /// Called on the audio thread. Never throws. If the patch doesn't exist, `voiceCount` is 0, and `position` doesn't
    /// change.
    void sfzPlayerGeneratorGetPatchVoiceCountAndRRSequenceCounterPosition(const std::string& generator,
                                                                          std::uint32_t patch,
                                                                          std::uint32_t& voiceCount,
                                                                          std::uint8_t& position) const;

private:
    /// The settings and the numbers of all buses of one kind. There is one object for the con-sordino buses, and one
    /// for the effect buses.
    struct NumberedBuses
    {
        const char* prefix;
        /// The effect that each bus contains. Null if there is none.
        const char* effect;
        std::uint8_t sendSlot;
        std::set<std::int32_t> numbers;
        /// The buses that were removed while notes were fading out on them, and still exist in the engine.
        std::set<std::int32_t> fadingNumbers{};
    };
    struct RenderContext;

    static void processStereoBusBuffer(velmo_mixer*, const velmo_audio_buffer* buffer, const char* busName,
                                       void* context) noexcept;

    std::int32_t addNumberedBus(NumberedBuses& kind);
    void removeNumberedBus(NumberedBuses& kind, std::int32_t number);
    void removeFadedBuses(NumberedBuses& kind);
    bool isFadingOut(const std::string& bus) const;
    void retargetNumberedBus(const NumberedBuses& kind, std::int32_t number, const std::string& destination);
    std::string getNumberedBusName(const NumberedBuses& kind, std::int32_t number) const;

    /// The keys are the names of the buses in the engine.
    std::map<std::string, Bus, std::less<>> buses;
    NumberedBuses conSordinoBuses{"csb", "Equalizer", 9};
    NumberedBuses effectBuses{"eff", nullptr, 8};
    /// True for each host channel that the current render has written to. Index 0 is the first host channel.
    std::vector<bool> writtenChannels;
};

} // namespace Sampler
