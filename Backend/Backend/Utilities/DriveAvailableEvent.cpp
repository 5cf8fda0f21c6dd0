#include "Backend/Utilities/DriveAvailableEvent.h"

#include "Backend/Model/MessageThread.h"
#include "Drives.h"

namespace Sampler
{
namespace
{

ListenerCollection<>* makeEvent()
{
    auto* const returns = new ListenerCollection<>;
    auto* const telling = new MessageThreadTask([returns] { returns->notify(); });
    whenDriveReturns([telling] { telling->request(); });
    return returns;
}

} // namespace

const ListenerCollection<>& getDriveAvailableEvent()
{
    // Never destroyed, because a drive may still respond while the host exits.
    static const auto& returns = *makeEvent();
    return returns;
}

} // namespace Sampler
