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
        runGuarded("Patch Error", "An articulation could not be reloaded.", [&] { std::rethrow_exception(*failure); });
    }
    catch (const Error&)
    {
        // runGuarded() reports fatal errors, and then throws them again. Don't pass them on, because this function is
        // called in a destructor.
    }
}

/// On the audio thread, lets the message thread report the exception, because writing to the console takes too long.
/// But if the message thread's queue is full, reports the exception at once. Otherwise, it would be lost.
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
