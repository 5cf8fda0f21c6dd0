/*
 * Gives every caller the same callback queue, created on first use.
 */
#include "Backend/Model/AsyncTriggering.h"

namespace Sampler
{

CallbackQueue& getAsyncHandlerQueue()
{
    static CallbackQueue eventQueue;
    return eventQueue;
}

} // namespace Sampler
