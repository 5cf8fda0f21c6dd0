// Turning an incoming controller into an outgoing one, through a curve.

#pragma once

#include "Backend/Model/MidiMutex.h"
#include "Backend/Model/Property.h"

#include <array>
#include <atomic>
#include <cassert>
#include <cstdint>

namespace juce
{
class MidiMessage;
}

namespace Sampler
{

class QvControllerMappingRule;

/// For each incoming controller the rules that listen to it, the newest first. It links rules and owns none.
class ControllerRuleLists
{
public:
    static constexpr int controllerCount = 128;

    /// The lists change under this mutex.
    explicit ControllerRuleLists(MidiMutex& instanceMidiMutex) : midiMutex(instanceMidiMutex) {}

    /// Audio thread, with the MIDI mutex held. Calls `visit(const QvControllerMappingRule&)`.
    template <typename Visit>
    void forEachRule(int controller, Visit visit) const;

private:
    friend QvControllerMappingRule;

    MidiMutex& midiMutex;
    std::array<QvControllerMappingRule*, controllerCount> heads{};
};

/// Changed on the message thread while the audio thread applies it.
class QvControllerMappingRule
{
public:
    static constexpr int curveSize = 128;
    using Curve = std::array<std::uint8_t, curveSize>;

    /// A rule with this outgoing controller maps nothing: its incoming one is the instance's variation controller.
    static constexpr int variationController = 4;

    /// Joins the list of controller 0. Whoever owns the lists detaches the rules that may outlive them.
    explicit QvControllerMappingRule(ControllerRuleLists& lists);
    ~QvControllerMappingRule() { detach(); }

    /// Outside 0 to 127 the rule listens to nothing.
    Property<int> inController{0, [this](int controller) { moveToList(controller); }};
    Property<int> outController{0};
    /// Switching it off restores the identity curve.
    Property<bool> useCustomCurve{false, [this](bool custom) { setUseCustomCurveExt(custom); }};
    /// With the point's index.
    ListenerCollectionTrigger<int> curvePointChanged;

    /// These two don't notify the property. The rule becomes its controller's newest even if the number is the same.
    void setInControllerExt(int controller);
    void setUseCustomCurveExt(bool custom);

    /// An index outside the curve is ignored, and reads as 0.
    void setCurvePointValue(int index, int value);
    int getCurvePointValue(int index) const;
    Curve getCurve() const;
    void resetCurve();

    /// Audio thread. The outgoing event for an incoming controller event.
    juce::MidiMessage apply(const juce::MidiMessage& incoming) const;

    /// Leaves the lists for good.
    void detach();

private:
    friend ControllerRuleLists;

    void moveToList(int controller);

    std::array<std::atomic<std::uint8_t>, curveSize> curve{};
    ControllerRuleLists* ruleLists;
    /// Null while the rule is in no list.
    QvControllerMappingRule** listHead = nullptr;
    QvControllerMappingRule* nextInList = nullptr;
};

template <typename Visit>
void ControllerRuleLists::forEachRule(int controller, Visit visit) const
{
    assert(midiMutex.isHeldByThisThread());
    for (const QvControllerMappingRule* rule = heads.at(controller); rule != nullptr; rule = rule->nextInList)
        visit(*rule);
}

} // namespace Sampler
