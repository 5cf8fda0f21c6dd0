/*
 * Gathers what the keyboard shows about an instrument into one plain value that can be compared
 * with an earlier one. readKeyboardMarks() takes the playable keys first, then both kinds of key
 * switches, and the ranges last. This order matters, because readRanges() starts from the playable
 * keys that are already stored in the marks.
 */
#include "QvFrontend/Keyboard/KeyboardMarks.h"

#include "QvBackend/Instrument/KeySwitchMoves.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"

namespace Sampler
{

namespace
{

void readKeySwitches(KeyboardMarks& marks, const QvInstrumentModel& instrument)
{
    if (!instrument.switchType.equals(QvArticulationSwitchType::KEYSWITCH) || instrument.sharedSortList.size() < 2)
        return;
    // Children can share a key. The title of the last one then stays, so a preset's title replaces
    // an articulation's, but the active mark stays set if any of them is active.
    const auto add = [&](const auto& child, int note)
    {
        if (!isKey(note))
            return;
        marks.keySwitches[note] = child.title.get();
        if (child.active.get())
            marks.activeKeySwitches[note] = true;
    };
    for (const auto& articulation : instrument.articulations.snapshot())
        add(*articulation, articulation->mainOptions.switchValue.get());
    for (const auto& preset : instrument.polyMapPresets.snapshot())
        add(*preset, preset->switchValue.get());
}

KeySet readOtherKeySwitches(const QvInstrumentModel& instrument, const QvKeyswitchOptionsModel& options)
{
    KeySet keys;
    const auto addKey = [&](bool isUsed, std::uint32_t key)
    {
        // A negative number becomes huge when it's converted to unsigned, for example -1 becomes
        // 4294967295, so this one comparison rejects it too.
        if (isUsed && key < keys.size())
            keys[key] = true;
    };
    const auto add = [&](const QvArticulationModel& articulation)
    {
        addKey(articulation.mainOptions.hasAlternativeRelease.get(), options.ksAltRelease.get());
        addKey(articulation.mainOptions.canUseAutoSustain.get(), options.ksAutoSustainMute.get());
    };
    for (const auto& articulation : instrument.articulations.snapshot())
        if (articulation->active.get())
            add(*articulation);
    instrument.forEachPresetMember(add);
    return keys;
}

void readRanges(KeyboardMarks& marks, const QvInstrumentModel& instrument, const QvArticulationModel* selected)
{
    const auto playable = KeySwitchMoves::getSpan(marks.playable);
    // This is the result if no articulation is active. The end of the span is exclusive: the keys
    // 36 to 84 arrive as 36 and 85.
    marks.unstretched = {playable.start, playable.end - 1};

    bool hasSeenSelected = false;
    for (const auto& articulation : instrument.articulations.snapshot())
    {
        if (!articulation->active.get())
            continue;
        marks.unstretched = {articulation->definedKeyRangeLow.get(), articulation->definedKeyRangeHigh.get()};
        // Overwritten until the selected articulation has been read, so that one decides if it's
        // active. Otherwise, the last active one does.
        if (!hasSeenSelected)
            marks.transposition = articulation->transposition.get();
        hasSeenSelected |= articulation.get() == selected;
    }
}

} // namespace

KeyboardMarks readKeyboardMarks(const QvSamplerModel& model, const QvInstrumentModel& instrument, bool ofAllChildren)
{
    KeyboardMarks marks;
    marks.playable = ofAllChildren ? instrument.getCombinedKeyRange() : instrument.getKeyRange();
    marks.otherKeySwitches = readOtherKeySwitches(instrument, model.getKeyswitchOptions());
    readKeySwitches(marks, instrument);
    readRanges(marks, instrument, model.getSelectedArticulation().get());
    return marks;
}

} // namespace Sampler
