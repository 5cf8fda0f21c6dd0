// The engine bridge of one plug-in instance. On top of the engine's operations it maps buses to the host's outputs,
// numbers the con-sordino and effect buses, and looks into patches. EngineBase.h has the rules for locks and errors.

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
    /// Knows "main" on the outputs 1 and 2. There is no engine until `initialize`.
    ExtendedEngine();

    // The host's outputs

    void addStereoBus(Bus bus, bool sendToMain);

    /// Audio thread: allocates nothing. Renders one block of the length given to `setCurrentFramesPerBuffer` and
    /// fills all the channels: each with its bus, or with silence. A failure touches none of them.
    void renderStereoBuses(float* const* hostChannels, std::uint16_t channelCount, std::uint16_t frames);

    /// In the order of their engine names.
    std::vector<Bus> getBuses() const;
    /// {1, 0, 0} when there is none.
    Bus getBusByIndex(std::int32_t index) const;
    /// {0, 0, 0} when there is none.
    Bus getBusByEngineName(const std::string& name) const;
    std::uint32_t getBusCount() const;
    bool hasBusWithName(const std::string& name) const;

    // Con-sordino buses ("csb0", ..., with an equaliser) and effect buses ("eff0", ...). A new one takes the lowest
    // free number and sends to "main". Adding, removing and retargeting need a running engine, which they pause for a
    // moment: sounding notes go on. After a failure everything is as it was, and the engine runs.

    std::int32_t addConSordinoBus();
    void removeConSordinoBus(std::int32_t number);
    /// Forgets the numbers; the buses stay in the engine.
    void clearConSordinoBuses();
    /// Empty for an unknown number.
    std::string getConSordinoBusName(std::int32_t number) const;
    void setConSordinoBusTargetBus(std::int32_t number, const std::string& destination);
    /// Sets one band, counted from 0, while the engine plays on.
    void setConSordinoBusFilterProperties(std::int32_t number, std::int32_t band, double frequency, double q,
                                          double decibels);

    std::int32_t addEffectBus();
    void removeEffectBus(std::int32_t number);
    void clearEffectBuses();
    std::string getEffectBusName(std::int32_t number) const;
    void setEffectBusTargetBus(std::int32_t number, const std::string& destination);

    // Looking into patches

    /// Valid until the patch is removed. It plays, so use it only while holding the bridge; a PatchLoadSteps edits a
    /// patch without holding up the audio.
    velmo_sfz_patch* sfzPlayerGeneratorGetPatch(const std::string& generator, std::uint32_t patch) const;

    /// To be called after the sections of a playing patch were edited.
    void updatePatchInternalProperties(velmo_sfz_patch* patch, bool closeVoices);

    /// The beginning of every region's sample, long enough for `seconds` of playing at the region's highest key.
    std::set<PatchPreloadEntry> sfzPlayerGeneratorGetPatchSuggestedPreloads(const std::string& generator,
                                                                            std::uint32_t patch, double seconds) const;

    /// Audio thread. Never throws: what can't be read is 0, except that `position` is left alone for an unknown patch.
    void sfzPlayerGeneratorGetPatchVoiceCountAndRRSequenceCounterPosition(const std::string& generator,
                                                                          std::uint32_t patch,
                                                                          std::uint32_t& voiceCount,
                                                                          std::uint8_t& position) const;

private:
    /// One kind of bus that the bridge numbers.
    struct NumberedBuses
    {
        const char* prefix;
        /// Null for none.
        const char* effect;
        std::uint8_t sendSlot;
        std::set<std::int32_t> numbers;
    };
    struct RenderContext;

    static void processStereoBusBuffer(velmo_mixer*, const velmo_audio_buffer* buffer, const char* busName,
                                       void* context) noexcept;

    std::int32_t addNumberedBus(NumberedBuses& kind);
    void removeNumberedBus(NumberedBuses& kind, std::int32_t number);
    void retargetNumberedBus(const NumberedBuses& kind, std::int32_t number, const std::string& destination);
    std::string getNumberedBusName(const NumberedBuses& kind, std::int32_t number) const;

    /// By engine name.
    std::map<std::string, Bus, std::less<>> buses;
    NumberedBuses conSordinoBuses{"csb", "Equalizer", 9};
    NumberedBuses effectBuses{"eff", nullptr, 8};
    /// One flag for each host channel that a bus names: whether the current render has written it.
    std::vector<bool> writtenChannels;
};

} // namespace Sampler
