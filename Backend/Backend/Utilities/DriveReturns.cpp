#include "Backend/Utilities/DriveReturns.h"

#include "Backend/Model/ListenerCollectionTrigger.h"
#include "Drives.h"

namespace Sampler
{
namespace
{

ListenerCollectionTrigger<>* makeTrigger()
{
    auto* const returns = new ListenerCollectionTrigger<>;
    whenDriveReturns(
        [returns]
        {
            const ScopedAsyncTriggering asyncTriggering;
            returns->notify();
        });
    return returns;
}

} // namespace

const ListenerCollection<>& getDriveReturns()
{
    // It never ends: a drive may answer while a host exits.
    static const auto& returns = *makeTrigger();
    return returns;
}

} // namespace Sampler
