#include "QvBackend/Patch/DeferredRedeploy.h"

#include "QvBackend/Patch/QvPatchContainer.h"

#include <utility>

namespace Sampler
{
namespace
{

thread_local QvPatchContainer* deferringTo = nullptr;

} // namespace

DeferredRedeploy::DeferredRedeploy(QvPatchContainer& container) : outer(std::exchange(deferringTo, &container)) {}

DeferredRedeploy::~DeferredRedeploy()
{
    deferringTo = outer;
}

bool DeferredRedeploy::collect(Patch& patch)
{
    if (deferringTo != nullptr)
        deferringTo->redeployLater(patch);
    return deferringTo != nullptr;
}

} // namespace Sampler
