#include "QvBackend/Patch/QvPatchSet.h"

#include "QvBackend/Patch/QvPatchContainer.h"

namespace Sampler
{

QvPatchSet::QvPatchSet(QvPatchContainer& patchContainer, Filter patchFilter)
    : container(patchContainer),
      filter(std::move(patchFilter)),
      members(&container.getMidiMutex()),
      additions(container.patchAdded, createListener(this, &QvPatchSet::onPatchAdded)),
      removals(container.patchRemoved, createListener(this, &QvPatchSet::onPatchRemoved))
{
    refilter();
}

void QvPatchSet::refilter()
{
    members.change(
        [this](auto& patches)
        {
            patches.clear();
            std::ranges::copy_if(container.snapshot(), std::back_inserter(patches),
                                 [this](const auto& patch) { return filter(*patch); });
        });
}

void QvPatchSet::removePatchesFromContainer()
{
    for (const auto& patch : snapshot())
        container.removePatch(patch);
}

void QvPatchSet::onPatchAdded(const std::shared_ptr<QvPatch>& patch)
{
    if (filter(*patch))
        patchAdded.notify(members.add(patch));
}

void QvPatchSet::onPatchRemoved(const std::shared_ptr<QvPatch>& patch)
{
    if (members.remove(patch))
        patchRemoved.notify(patch);
}

} // namespace Sampler
