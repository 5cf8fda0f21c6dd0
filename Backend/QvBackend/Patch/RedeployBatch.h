// Makes sure that a patch is redeployed only once if several of its settings change together.

#pragma once

#include <memory>
#include <vector>

namespace Sampler
{

class Patch;

/// While an object of this class exists, redeploys on this thread are postponed. When the outermost object is
/// destroyed, each patch is redeployed once. The engine must not be locked at that time.
///
/// If a redeploy fails, the error is reported, the patch keeps playing as before, and the other patches are still
/// redeployed. Memory is only allocated if a patch has to be redeployed.
class RedeployBatch
{
public:
    RedeployBatch();
    ~RedeployBatch();
    RedeployBatch(const RedeployBatch&) = delete;
    RedeployBatch& operator=(const RedeployBatch&) = delete;

private:
    friend class Patch;

    /// Postpones the redeploy of this patch. Returns false if no RedeployBatch exists on this thread.
    static bool collect(Patch& patch);

    std::vector<std::shared_ptr<Patch>> patches;
};

} // namespace Sampler
