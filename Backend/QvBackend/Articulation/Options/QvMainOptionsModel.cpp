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
    // Unloading takes time, and any MIDI event ends a purge. The patches that came after that have to come back too.
    if (value && !purge.get())
        pushPurge(false);
}

} // namespace Sampler
