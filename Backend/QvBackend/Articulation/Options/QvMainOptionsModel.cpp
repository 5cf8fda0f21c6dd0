#include "QvBackend/Articulation/Options/QvMainOptionsModel.h"

#include "QvBackend/Processing/Midi/MIDIUtils.h"

namespace Sampler
{

QvMainOptionsModel::QvMainOptionsModel(QvModelBubblingNode* articulation, const QvPatchSet& patchSet)
    : QvModelBubblingNode(articulation), PatchSettings(patchSet)
{
}

void QvMainOptionsModel::setSwitchValueExt(int value)
{
    switchValue.store(value);
    onArticulationSwitchChangedInternal();
}

void QvMainOptionsModel::setSwitchIsRangeExt(bool value)
{
    switchIsRange.store(value);
    onArticulationSwitchChanged();
}

void QvMainOptionsModel::setKeyswitchNote(const std::string& noteName)
{
    switchValue.set(MIDIUtils::getNoteNumber(noteName));
}

std::string QvMainOptionsModel::getKeyswitchNote() const
{
    return MIDIUtils::getNoteName(switchValue.get());
}

void QvMainOptionsModel::push() const
{
    const RedeployBatch batch;
    pushPurge(purge.get());
    PatchSettings::push();
}

void QvMainOptionsModel::pushPurge(bool value) const
{
    entries.push<bool>(&QvPatch::articulationPurge, &QvPatch::setArticulationPurgeExt, value);
    // Unloading the samples takes some time. If a MIDI event has arrived in the meantime, the audio thread has set
    // `purge` to false. Some patches may have been unloaded after that, so load all of them again.
    if (value && !purge.get())
        pushPurge(false);
}

} // namespace Sampler
