#include "QvBackend/Processing/Midi/QvControllerMappingRule.h"

#include <juce_audio_basics/juce_audio_basics.h>

#include <algorithm>

namespace Sampler
{
namespace
{

constexpr int noController = -1;

bool isCurveIndex(int index)
{
    return index >= 0 && index < QvControllerMappingRule::curveSize;
}

} // namespace

QvControllerMappingRule::QvControllerMappingRule(ControllerRuleLists& lists) : ruleLists(&lists)
{
    resetCurve();
    moveToList(0);
}

void QvControllerMappingRule::setInControllerExt(int controller)
{
    inController.store(controller);
    moveToList(controller);
}

void QvControllerMappingRule::setUseCustomCurveExt(bool custom)
{
    useCustomCurve.store(custom);
    if (!custom)
        resetCurve();
}

void QvControllerMappingRule::setCurvePointValue(int index, int value)
{
    const auto byte = static_cast<std::uint8_t>(value);
    if (isCurveIndex(index) && curve[index].exchange(byte) != byte)
        curvePointChanged.notify(index);
}

int QvControllerMappingRule::getCurvePointValue(int index) const
{
    return isCurveIndex(index) ? curve[index].load() : 0;
}

QvControllerMappingRule::Curve QvControllerMappingRule::getCurve() const
{
    Curve points;
    std::ranges::copy(curve, points.begin());
    return points;
}

void QvControllerMappingRule::resetCurve()
{
    for (int index = 0; index < curveSize; ++index)
        setCurvePointValue(index, index);
}

juce::MidiMessage QvControllerMappingRule::apply(const juce::MidiMessage& incoming) const
{
    return juce::MidiMessage::controllerEvent(incoming.getChannel(), outController.get() & 0x7f,
                                              getCurvePointValue(incoming.getControllerValue() & 0x7f) & 0x7f);
}

void QvControllerMappingRule::detach()
{
    moveToList(noController);
    ruleLists = nullptr;
}

void QvControllerMappingRule::moveToList(int controller)
{
    if (ruleLists == nullptr)
        return;
    const auto lock = ruleLists->midiMutex.lockUnlessHeld();

    if (QvControllerMappingRule** link = std::exchange(listHead, nullptr))
    {
        while (*link != this)
            link = &(*link)->nextInList;
        *link = nextInList;
    }
    if (controller >= 0 && controller < ControllerRuleLists::controllerCount)
    {
        listHead = &ruleLists->heads[controller];
        nextInList = std::exchange(*listHead, this);
    }
}

} // namespace Sampler
