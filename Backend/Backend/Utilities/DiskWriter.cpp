#include "Backend/Utilities/DiskWriter.h"

#include "Backend/Model/AsyncTriggering.h"

#include <condition_variable>
#include <list>
#include <mutex>
#include <thread>
#include <utility>

namespace Sampler
{
namespace
{

struct Entry
{
    void run()
    try
    {
        // It ends before anybody hears that it has run.
        std::exchange(work, nullptr)();
        promise.set_value();
    }
    catch (...)
    {
        promise.set_exception(std::current_exception());
    }

    std::string file;
    DiskWriter::Work work;
    std::promise<void> promise = {};
    std::shared_future<void> end = promise.get_future();
};

class Queue
{
public:
    void open()
    {
        const std::lock_guard lock(mutex);
        isOpen = true;
        thread = std::thread([this] { run(); });
    }

    void close()
    {
        {
            const std::lock_guard lock(mutex);
            isOpen = false;
            changed.notify_one();
        }
        if (thread.joinable())
            thread.join();
    }

    std::shared_future<void> add(Entry entry)
    {
        std::unique_lock lock(mutex);
        if (!isOpen && entries.empty())
        {
            lock.unlock();
            entry.run();
            return entry.end;
        }

        // The first one is being written.
        if (entries.size() > 1 && entries.back().file == entry.file)
            std::swap(entries.back().work, entry.work);
        else
            entries.push_back(std::move(entry));
        changed.notify_one();
        return entries.back().end;
    }

    void finish(const std::function<bool(const Entry&)>& matches)
    {
        std::unique_lock lock(mutex);
        std::shared_future<void> end;
        for (const auto& entry : entries)
            if (matches(entry))
                end = entry.end;
        lock.unlock();
        if (end.valid())
            end.wait();
    }

private:
    void run()
    {
        pthread_setname_np(pthread_self(), "DiskWriter");
        const ScopedAsyncTriggering asyncTriggering;

        std::unique_lock lock(mutex);
        while (isOpen || !entries.empty())
        {
            if (entries.empty())
            {
                changed.wait(lock);
                continue;
            }
            lock.unlock();
            entries.front().run();
            lock.lock();
            entries.pop_front();
        }
    }

    std::mutex mutex;
    std::condition_variable changed;
    std::list<Entry> entries;
    bool isOpen = false;
    std::thread thread;
};

Queue& queue()
{
    static Queue instance;
    return instance;
}

/// The instances of the process. Its lock is held while the last one waits.
struct Holders
{
    /// A host may exit without ending its instances.
    ~Holders() { queue().close(); }

    std::mutex mutex;
    int count = 0;
};

/// Built by the first instance, and so ended before the console, to which a failure is reported.
Holders& holders()
{
    queue();
    static Holders instance;
    return instance;
}

} // namespace

DiskWriter::DiskWriter()
{
    const std::lock_guard lock(holders().mutex);
    if (holders().count++ == 0)
        queue().open();
}

DiskWriter::~DiskWriter()
{
    const std::lock_guard lock(holders().mutex);
    if (--holders().count == 0)
        queue().close();
}

std::shared_future<void> DiskWriter::add(const std::string& file, Work work)
{
    return queue().add({file, std::move(work)});
}

void DiskWriter::finish()
{
    queue().finish([](const Entry&) { return true; });
}

void DiskWriter::finish(const std::string& file)
{
    queue().finish([&](const Entry& entry) { return entry.file == file; });
}

} // namespace Sampler
