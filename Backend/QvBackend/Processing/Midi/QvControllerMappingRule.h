// Converts events of one MIDI controller into events of another, and changes their values with a curve.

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

/// Lists the rules of each incoming controller, the newest first. Doesn't own the rules.
class ControllerRuleLists
{
public:
    static constexpr int controllerCount = 128;

    /// `instanceMidiMutex` protects the lists.
    explicit ControllerRuleLists(MidiMutex& instanceMidiMutex) : midiMutex(instanceMidiMutex) {}

    /// Calls `visit(const QvControllerMappingRule&)` for each rule of the controller. Lock the MIDI mutex before this
    /// call.
    template <typename Visit>
    void forEachRule(int controller, Visit visit) const;

private:
    friend QvControllerMappingRule;

    MidiMutex& midiMutex;
    std::array<QvControllerMappingRule*, controllerCount> heads{};
};

/// The message thread can change a rule while the audio thread applies it.
class QvControllerMappingRule
{
public:
    static constexpr int curveSize = 128;
    using Curve = std::array<std::uint8_t, curveSize>;

    /// Many articulations have variations, such as bow directions. If `outController` has this value, `inController`
    /// selects the variation, and the rule doesn't convert events.
    static constexpr int variationController = 4;

    /// Adds the rule to the list of controller 0. If the rule may outlive `lists`, call detach() before `lists` is
    /// destroyed.
    explicit QvControllerMappingRule(ControllerRuleLists& lists);
    ~QvControllerMappingRule() { detach(); }

    /// The rule has no effect if this value isn't between 0 and 127.
    Property<int> inController{0, [this](int controller) { moveToList(controller); }};
    Property<int> outController{0};
    /// True if the controller values are changed by a curve that the user has drawn. If this is set to false, the curve
    /// becomes a straight line, which doesn't change the values.
    Property<bool> useCustomCurve{false, [this](bool custom) { setUseCustomCurveExt(custom); }};
    /// Listeners receive the index of the changed point.
    ListenerCollectionTrigger<int> curvePointChanged;

    /// These two functions set the properties above without notifying their listeners. If several rules have the same
    /// incoming controller, the newest is applied first. After setInControllerExt(), this rule counts as the newest,
    /// even if the controller stays the same.
    void setInControllerExt(int controller);
    void setUseCustomCurveExt(bool custom);

    /// If `index` isn't between 0 and 127, the first function does nothing, and the second returns 0.
    void setCurvePointValue(int index, int value);
    int getCurvePointValue(int index) const;
    Curve getCurve() const;
    void resetCurve();

    /// Called on the audio thread. Returns the outgoing event for an event of the incoming controller.
    juce::MidiMessage apply(const juce::MidiMessage& incoming) const;

    /// Removes the rule from the lists. It can't be added again.
    void detach();

private:
    friend ControllerRuleLists;

    void moveToList(int controller);

    std::array<std::atomic<std::uint8_t>, curveSize> curve{};
    ControllerRuleLists* ruleLists;
    /// The list that contains this rule, or null.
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
