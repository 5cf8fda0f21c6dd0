#include "QvBackend/Patch/RedeployBatch.h"

#include "Backend/Console/Reporting.h"
#include "Backend/Exceptions/Error.h"
#include "Backend/Model/MessageThread.h"
#include "QvBackend/Patch/Patch.h"

#include <algorithm>

namespace Sampler
{
namespace
{

thread_local RedeployBatch* outermostBatch = nullptr;

void reportFailure(const std::shared_ptr<std::exception_ptr>& failure)
{
    try
    {
        runGuarded("Patch Error", "Error while redeploying a patch.", [&] { std::rethrow_exception(*failure); });
    }
    catch (const Error&)
    {
        // A fatal error is rethrown once it is reported, but it can't leave a destructor.
    }
}

/// The audio thread writes to the console itself only when the failure would otherwise be lost.
void reportCurrentFailure()
{
    const auto failure = std::make_shared<std::exception_ptr>(std::current_exception());
    if (!useAsyncTriggering || !runOnMessageThread(StackCallback::of(reportFailure, failure)))
        reportFailure(failure);
}

} // namespace

RedeployBatch::RedeployBatch()
{
    if (outermostBatch == nullptr)
        outermostBatch = this;
}

RedeployBatch::~RedeployBatch()
{
    if (outermostBatch != this)
        return;
    outermostBatch = nullptr;
    for (const auto& patch : patches)
    {
        try
        {
            patch->redeploy();
        }
        catch (...)
        {
            reportCurrentFailure();
        }
    }
}

bool RedeployBatch::collect(Patch& patch)
{
    if (outermostBatch == nullptr)
        return false;
    auto& collected = outermostBatch->patches;
    if (std::ranges::none_of(collected, [&](const auto& other) { return other.get() == &patch; }))
        collected.push_back(patch.shared_from_this());
    return true;
}

} // namespace Sampler
