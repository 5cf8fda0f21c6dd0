// The player's renderer: where the MIDI of a block meets the instruments, and the host's tempo meets the engine.

#pragma once

#include "Backend/Model/ElementList.h"
#include "QvBackend/Processing/Midi/GeneratedMidiQueue.h"
#include "QvBackend/Processing/Midi/QvControllerMappingRule.h"
#include "QvBackend/Processing/Rendering/RendererModel.h"

#include <array>
#include <functional>
#include <optional>

namespace Sampler
{

class QvInstrumentModel;
class QvSamplerModel;
class SentTranspositions;
struct TimeSignature;

/// A member of the sampler model, whose patch container has to be built before it. The sampler model calls
/// `shutDown()` before any of its members ends.
class QvRendererModel final : public RendererModel
{
public:
    static constexpr int noPatchMonitor = -1;

    /// Begins with the default rules.
    QvRendererModel(juce::UndoManager& instanceUndoManager, ExtendedEngine& instanceEngine, QvSamplerModel& owner);
    ~QvRendererModel() override;

    /// Also brings back the default rules.
    void reset() override;

    // Controller mapping

    /// Rules to controller 11 aren't applied.
    Property<bool> disableExpressionCC{false};

    /// In the order of their creation. Add and remove them with the functions below.
    ElementList<QvControllerMappingRule> controllerMappingRules;
    /// Notified by whoever has built the list anew.
    ListenerCollectionTrigger<> controllerMappingRulesSorted;

    /// From controller 0 to controller 0.
    std::shared_ptr<QvControllerMappingRule> addControllerMappingRule();
    void removeControllerMappingRule(std::shared_ptr<QvControllerMappingRule> rule);
    /// Removes the former rules once `add` has added the new ones: a pedal that moves meanwhile is heard.
    void replaceControllerMappingRules(const std::function<void()>& add);

    /// The incoming controller of the first rule to the variation controller; 3 without one.
    int getVariationController() const;

    // MIDI

    /// Any thread. The events join the next block, behind those that wait already.
    void injectMidiBuffer(const juce::MidiBuffer& midi, const NoteSenders& senders = currentNoteSenders);

    /// Any thread. Hands the events to the instruments now, and takes the MIDI mutex unless the caller has just done
    /// so. What an instrument calls from in here has to use `injectMidiBuffer` instead.
    void processMIDI(const juce::MidiBuffer& midi);

    /// Any thread, whatever locks it holds. Hands the event to the instruments now if the MIDI mutex can be had within
    /// a moment, and else before the next events. The events of all calls keep their order.
    void processOrDeferMIDI(const juce::MidiMessage& message);

    /// Takes effect with the next block. But once it is off, no block changes the master tempo any more: a project sets
    /// its own right afterwards, while blocks that still follow the host are on their way.
    void setSyncToHost(bool on);

    // The patch monitor: any thread may ask what one engine patch did in the last block.

    void setPatchMonitor(int patchIndex) { monitoredPatchIndex = patchIndex; }
    int getPatchMonitor() const { return monitoredPatchIndex; }
    /// A bypassed block samples nothing, and the last count was taken before the last voice ended.
    int getMonitoredPatchVoiceCount() const { return isBypassing() ? 0 : monitoredPatchVoiceCount.load(); }
    std::uint8_t getMonitoredSequenceCounterPosition() const { return monitoredSequenceCounterPosition; }

private:
    void addDefaultRules();

    void processNextGeneratedMidiBuffer(juce::MidiBuffer& midi, int start, int count) override;
    void processTempo(const PlaybackInfo& position, bool bypassing) override;
    void processBlockMIDI(const juce::MidiBuffer& midi) override;
    void versionSpecificInitialization() override;
    void versionSpecificPostProcessing() override;
    void runWithoutAudioFiles(const std::function<void()>& change) override;
    void onEngineRestarted() override;

    void settleChords(double milliseconds);
    void processDeferredEvents();
    void processEvent(const juce::MidiMessageMetadata& event);
    void processMIDIMetaEvent(const juce::MidiMessageMetadata& event);
    void processSysExEvent(const juce::MidiMessageMetadata& event);
    void processController(const juce::MidiMessage& message, int samplePosition);
    bool holdsPedal(const juce::MidiMessage& message) const;
    void followPedals(const juce::MidiMessage& message, int samplePosition);
    bool isApplied(const QvControllerMappingRule& rule) const;
    void handToAll(const juce::MidiMessage& message, int samplePosition);
    void releaseAllNotes(int channel, int samplePosition);
    void endAllSound(const juce::MidiMessage& message, int samplePosition);
    void resetControllers(const juce::MidiMessage& message, int samplePosition);
    void endAutoSustain(int channel, int samplePosition);
    void handTo(QvInstrumentModel& instrument, const juce::MidiMessage& message, int samplePosition,
                SentTranspositions& sent);
    void updatePatchMonitor();

    void keepHostTempo(const PlaybackInfo& position);
    void followPosition(const PlaybackInfo& position);
    void followHostTempo(bool follow, int samplePosition);
    void takeOverHostTempo();
    void sendTempo(double beatsPerMinute, int samplePosition);
    void sendPosition(double quarterNotes, int samplePosition);
    void sendTimeSignature(TimeSignature signature, int samplePosition);

    static std::uint8_t midiFilter(const char* generator, std::uint16_t frameOffset, std::uint16_t port,
                                   std::uint8_t channel, std::uint8_t type, std::uint8_t data1, std::uint8_t data2,
                                   std::uint32_t patch, void* renderer) noexcept;

    QvSamplerModel& samplerModel;
    MidiMutex& midiMutex;
    ControllerRuleLists ruleLists;

    struct Pedal
    {
        int controller;
        /// For each channel the incoming controller that has pressed it.
        std::array<std::optional<int>, 16> pressedBy{};
    };
    /// Under the MIDI mutex. The sustain and the sostenuto pedal.
    std::array<Pedal, 2> pedals{{{64}, {66}}};

    GeneratedMidiQueue generatedMidi;
    /// Apart from the generated events, which are spread over a block.
    GeneratedMidiQueue deferredMidi;
    std::atomic<bool> hasDeferredMidi{false};
    /// Under the MIDI mutex.
    ReservedMidiBuffer dueMidi;
    /// In the last block that was rendered.
    bool wasPlaying = false;

    /// At a position that it has told, also in a bypassed block.
    std::atomic<bool> hostStands{false};

    /// Only the private messages change these two.
    std::atomic<bool> followingHostTempo{false};
    std::atomic<bool> learnArmed{false};
    std::atomic<bool> keepsMasterTempo{false};
    /// They look like the host's.
    std::atomic<int> ownSyncMessagesUnderWay{0};
    /// That of the instrument whose turn it is.
    std::atomic<int> currentTransposition{0};

    std::atomic<int> monitoredPatchIndex{0};
    std::atomic<int> monitoredPatchVoiceCount{0};
    std::atomic<std::uint8_t> monitoredSequenceCounterPosition{0};
};

} // namespace Sampler
