#include "InheritingMutex.h"

#include <system_error>

namespace threading
{
namespace
{

void check(int error)
{
    if (error != 0)
        throw std::system_error(error, std::generic_category());
}

} // namespace

InheritingMutex::InheritingMutex()
{
    pthread_mutexattr_t attributes;
    check(pthread_mutexattr_init(&attributes));
    pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_RECURSIVE);
    pthread_mutexattr_setprotocol(&attributes, PTHREAD_PRIO_INHERIT);
    const int error = pthread_mutex_init(&mutex, &attributes);
    pthread_mutexattr_destroy(&attributes);
    check(error);
}

InheritingMutex::~InheritingMutex()
{
    pthread_mutex_destroy(&mutex);
}

void InheritingMutex::lock()
{
    check(pthread_mutex_lock(&mutex));
}

bool InheritingMutex::try_lock()
{
    return pthread_mutex_trylock(&mutex) == 0;
}

void InheritingMutex::unlock()
{
    pthread_mutex_unlock(&mutex);
}

} // namespace threading
