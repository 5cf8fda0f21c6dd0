#include "QvBackend/Articulation/Options/QvRoundRobinOptionsModel.h"

namespace Sampler
{

QvRoundRobinOptionsModel::QvRoundRobinOptionsModel(juce::UndoManager& instanceUndoManager, const QvPatchSet& patchSet)
    : Undoable(instanceUndoManager),
      PatchSettings(patchSet),
      roundRobins(patchSet, {&QvPatch::roundRobins, &QvPatch::addRoundRobin, &QvPatch::resetRoundRobins})
{
}

int QvRoundRobinOptionsModel::getEnabledRoundRobinCount() const
{
    const auto isEnabled = [](const auto& roundRobin) { return roundRobin->enabled.get(); };
    return static_cast<int>(std::ranges::count_if(roundRobins.snapshot(), isEnabled));
}

void QvRoundRobinOptionsModel::reset()
{
    const RedeployBatch batch;
    PatchSettings::reset();
    roundRobins.reset();
}

void QvRoundRobinOptionsModel::push() const
{
    const RedeployBatch batch;
    PatchSettings::push();
    roundRobins.push();
}

void QvRoundRobinOptionsModel::copySettingsTo(QvRoundRobinOptionsModel& target) const
{
    const RedeployBatch batch;
    PatchSettings::copySettingsTo(target);
    roundRobins.appendCopiesTo(target.roundRobins);
}

} // namespace Sampler
