#include "Backend/Utilities/DiskWriter.h"

#include "Backend/Model/AsyncTriggering.h"

#include <algorithm>
#include <condition_variable>
#include <list>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

namespace Sampler
{
namespace
{

struct Entry
{
    void run()
    try
    {
        // Destroy `work` right after the call. Then everything that it refers to has been released before a waiting
        // thread continues.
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

/// Waits until the work has ended. Returns true if it has thrown an exception.
bool hasFailed(const std::shared_future<void>& end)
try
{
    end.get();
    return false;
}
catch (...)
{
    return true;
}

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

        // If the last entry is for the same file, replace its work, because only the newest version has to be written.
        // The first entry can't be replaced, because it is being written at the moment.
        if (entries.size() > 1 && entries.back().file == entry.file)
            std::swap(entries.back().work, entry.work);
        else
            entries.push_back(std::move(entry));
        changed.notify_one();
        return entries.back().end;
    }

    bool finish(const std::function<bool(const Entry&)>& matches)
    {
        std::unique_lock lock(mutex);
        std::vector<std::shared_future<void>> ends;
        for (const auto& entry : entries)
            if (matches(entry))
                ends.push_back(entry.end);
        lock.unlock();
        return std::ranges::count_if(ends, hasFailed) == 0;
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

struct Queues
{
    void open()
    {
        common.open();
        projects.open();
    }

    void close()
    {
        common.close();
        projects.close();
    }

    bool finish(const std::function<bool(const Entry&)>& matches)
    {
        const bool isCommonGood = common.finish(matches);
        return projects.finish(matches) && isCommonGood;
    }

    Queue common, projects;
};

Queues& queues()
{
    static Queues instance;
    return instance;
}

/// Counts the instances of the player in this process. When the last instance is destroyed, it keeps the mutex locked
/// until all documents are saved. A new instance locks the mutex too, so it can't start before that.
struct Holders
{
    /// A host may exit without destroying the instances. Then their files are written here.
    ~Holders() { queues().close(); }

    std::mutex mutex;
    int count = 0;
};

/// The first instance of the player creates the Holders object. At that time, the console already exists, so the
/// Holders object is destroyed before the console. This order is necessary, because errors while writing are reported
/// to the console.
Holders& holders()
{
    queues();
    static Holders instance;
    return instance;
}

} // namespace

DiskWriter::DiskWriter()
{
    const std::lock_guard lock(holders().mutex);
    if (holders().count++ == 0)
        queues().open();
}

DiskWriter::~DiskWriter()
{
    const std::lock_guard lock(holders().mutex);
    if (--holders().count == 0)
        queues().close();
}

std::shared_future<void> DiskWriter::add(const std::string& file, Work work)
{
    return queues().common.add({file, std::move(work)});
}

std::shared_future<void> DiskWriter::addProject(const std::string& file, Work work)
{
    return queues().projects.add({file, std::move(work)});
}

bool DiskWriter::finish()
{
    return queues().finish([](const Entry&) { return true; });
}

bool DiskWriter::finish(const std::string& file)
{
    return queues().finish([&](const Entry& entry) { return entry.file == file; });
}

} // namespace Sampler
