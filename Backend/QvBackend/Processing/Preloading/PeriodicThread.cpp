#include "QvBackend/Processing/Preloading/PeriodicThread.h"

#include <juce_core/juce_core.h>

namespace Sampler
{

PeriodicThread::PeriodicThread(const char* name, Pass pass, std::function<void()> prepare)
    : thread(
          [this, name, pass = std::move(pass), prepare = std::move(prepare)]
          {
              juce::Thread::setCurrentThreadName(name);
              if (prepare)
                  prepare();
              repeat(pass);
          })
{
}

PeriodicThread::~PeriodicThread()
{
    {
        const std::lock_guard lock(mutex);
        shouldEnd = true;
    }
    ending.notify_one();
    thread.join();
}

void PeriodicThread::repeat(const Pass& pass)
{
    for (;;)
    {
        const auto pause = pass();
        std::unique_lock lock(mutex);
        if (ending.wait_for(lock, pause, [this] { return shouldEnd; }))
            return;
    }
}

} // namespace Sampler
