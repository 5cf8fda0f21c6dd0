#include "QvBackend/Processing/Preloading/PacedThread.h"

#include <juce_core/juce_core.h>

namespace Sampler
{

PacedThread::PacedThread(const char* name, Pass pass, std::function<void()> prepare)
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

PacedThread::~PacedThread()
{
    {
        const std::lock_guard lock(mutex);
        shouldEnd = true;
    }
    ending.notify_one();
    thread.join();
}

void PacedThread::repeat(const Pass& pass)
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
