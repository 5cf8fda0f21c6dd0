// The worker threads that execute the preload tasks of all instances in the process.

#pragma once

#include "QvBackend/Processing/Preloading/PeriodicThread.h"
#include "QvBackend/Processing/Preloading/QvPreloaderModel.h"

#include <list>
#include <set>

namespace Sampler
{

/// A worker with a low priority. If the samples of a task are on a drive that may be slow or missing, the worker
/// executes this task after all others. Apart from that, it finishes the tasks of one model before it continues with
/// the next model.
class QvPreloaderThread
{
public:
    QvPreloaderThread();

    void addPreloader(QvPreloaderModel* model);
    /// After this call, the worker doesn't begin another step for the model. A step that has already begun may still be
    /// running.
    void removePreloader(QvPreloaderModel* model);

private:
    /// Executes steps for a few milliseconds, or until no task can make progress. Returns how long the worker should
    /// pause.
    std::chrono::milliseconds work();
    QvPreloaderModel::LentTask getTask();

    std::mutex mutex;
    std::set<QvPreloaderModel*> preloaders;
    /// How many tasks the worker skips when it looks for the next one. Each step that makes no progress adds 1, because
    /// other workers may already be doing all the work of that task. A step that makes progress resets the number to 0.
    std::size_t skipCount = 0;
    PeriodicThread thread;
};

/// Owns the worker threads. They are started when the first QvPreloaderModel in the process is created, and stopped
/// when the last one is destroyed.
class QvPreloaderModel::QvPreloadThreadsInstance
{
public:
    static std::shared_ptr<QvPreloadThreadsInstance> getInstance();

    std::list<QvPreloaderThread> workers;
};

} // namespace Sampler
