#include "SpinningMutex.h"

#include <thread>

namespace threading
{

void SpinningMutex::takeWriterFlag()
{
    while (writer.exchange(true))
        std::this_thread::sleep_for(sleepInterval);
}

void SpinningMutex::lock()
{
    takeWriterFlag();
    while (readers != 0)
        std::this_thread::sleep_for(sleepInterval);
}

bool SpinningMutex::try_lock()
{
    if (writer.exchange(true))
        return false;
    if (readers == 0)
        return true;
    writer = false;
    return false;
}

void SpinningMutex::lock_shared()
{
    takeWriterFlag();
    while (readers >= maxReaders)
        std::this_thread::sleep_for(sleepInterval);
    ++readers;
    writer = false;
}

bool SpinningMutex::try_lock_shared()
{
    if (writer.exchange(true))
        return false;
    const bool hasRoom = readers < maxReaders;
    if (hasRoom)
        ++readers;
    writer = false;
    return hasRoom;
}

} // namespace threading
