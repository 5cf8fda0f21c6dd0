#include "QvBackend/Articulation/Options/QvRoundRobinOptionsModel.h"

namespace Sampler
{

QvRoundRobinOptionsModel::QvRoundRobinOptionsModel(juce::UndoManager& instanceUndoManager, const QvPatchSet& patchSet)
    : Undoable(instanceUndoManager),
      roundRobins(patchSet, {&QvPatch::roundRobins, &QvPatch::addRoundRobin, &QvPatch::resetRoundRobins}),
      patches(patchSet)
{
}

std::shared_ptr<QvRoundRobinModel> QvRoundRobinOptionsModel::addRoundRobin()
{
    return roundRobins.add();
}

int QvRoundRobinOptionsModel::getEnabledRoundRobinCount() const
{
    const auto isEnabled = [](const auto& roundRobin) { return roundRobin->enabled.get(); };
    return static_cast<int>(std::ranges::count_if(roundRobins.snapshot(), isEnabled));
}

void QvRoundRobinOptionsModel::reset()
{
    const RedeployBatch batch;
    resetAll(neighborRR, randomRR, syllableRR, newNoteResets, resetAfterMS);
    roundRobins.reset();
}

void QvRoundRobinOptionsModel::push() const
{
    const RedeployBatch batch;
    pushNeighborRoundRobin(neighborRR.get());
    pushRandomRoundRobin(randomRR.get());
    pushSyllableRoundRobin(syllableRR.get());
    pushNewNoteResets(newNoteResets.get());
    pushResetAfterMS(resetAfterMS.get());
    roundRobins.push();
}

void QvRoundRobinOptionsModel::copySettingsTo(QvRoundRobinOptionsModel& target) const
{
    using Self = QvRoundRobinOptionsModel;
    const RedeployBatch batch;
    copyProperties(*this, target, &Self::canUseSyllableRR, &Self::neighborRR, &Self::randomRR, &Self::syllableRR,
                   &Self::newNoteResets, &Self::resetAfterMS);
    roundRobins.appendCopiesTo(target.roundRobins);
}

void QvRoundRobinOptionsModel::pushCanUseSyllableRR(bool value) const
{
    patches.push(&QvPatch::articulationCanUseSyllableRR, value);
}

void QvRoundRobinOptionsModel::pushNeighborRoundRobin(bool value) const
{
    patches.push(&QvPatch::articulationNeighborRoundRobin, &QvPatch::setArticulationNeighborRoundRobinExt, value);
}

void QvRoundRobinOptionsModel::pushRandomRoundRobin(bool value) const
{
    patches.push(&QvPatch::articulationRandomRoundRobin, &QvPatch::setArticulationRandomRoundRobinExt, value);
}

void QvRoundRobinOptionsModel::pushSyllableRoundRobin(bool value) const
{
    patches.push(&QvPatch::articulationSyllableRoundRobin, &QvPatch::setArticulationSyllableRoundRobinExt, value);
}

void QvRoundRobinOptionsModel::pushNewNoteResets(bool value) const
{
    patches.push(&QvPatch::articulationNewNoteResets, &QvPatch::setArticulationNewNoteResetsExt, value);
}

void QvRoundRobinOptionsModel::pushResetAfterMS(float value) const
{
    patches.push(&QvPatch::articulationResetAfterMS, &QvPatch::setArticulationResetAfterMSExt, value);
}

} // namespace Sampler
