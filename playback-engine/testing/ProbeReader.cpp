/*
 * Wraps the engine's own file reader, whose functions are in `files`, and gives the mixer the
 * table `functions` instead. Each Instance pairs the probe with one instance of the wrapped
 * reader. Calls of open, read and seek first go through pass(), which applies the gate and the
 * delay, and then reach the wrapped reader unless a failure is simulated. The mutex guards the
 * gate and the list of opened files; the counters and settings are atomic.
 */
#include "testing/ProbeReader.h"

#include "DriveTimeLimit.h"
#include "velmo.h"

#include <filesystem>
#include <thread>

namespace test
{

struct ProbeReader::Instance
{
    ProbeReader& probe;
    void* file;

    static void* create(const velmo_memory_functions* memory, void* user)
    {
        auto& probe = *static_cast<ProbeReader*>(user);
        void* file = probe.files.create_instance(memory, nullptr);
        if (!file)
            return nullptr;
        // Counted only once the wrapped instance exists, so the counter returns to 0 when every
        // created instance has been freed.
        ++probe.instances;
        // Allocated with `new` instead of the mixer's memory functions, so destroy() must use
        // `delete`.
        return new Instance{probe, file};
    }

    static void destroy(void* instance, const velmo_memory_functions* memory)
    {
        auto& [probe, file] = *static_cast<Instance*>(instance);
        probe.files.free_instance(file, memory);
        --probe.instances;
        delete static_cast<Instance*>(instance);
    }

    static bool open(void* instance, const char* path)
    {
        auto& [probe, file] = *static_cast<Instance*>(instance);
        probe.pass();
        // Locked only after pass(), which locks the same mutex itself. The name is recorded even
        // if opening then fails.
        const std::lock_guard lock(probe.mutex);
        probe.opened.push_back(std::filesystem::path(path).filename());
        return !probe.isGivenUp() && probe.files.open(file, path);
    }

    static int64_t read(void* instance, void* buffer, int64_t size, uint8_t blockingAllowed)
    {
        auto& [probe, file] = *static_cast<Instance*>(instance);
        probe.pass();
        ++probe.reads;
        // If `failsToRead` is set, isGivenUp() isn't called, so the thread's time limit remains
        // untouched.
        return probe.failsToRead || probe.isGivenUp() ? velmo_read_error
                                                      : probe.files.read(file, buffer, size, blockingAllowed);
    }

    static bool seek(void* instance, uint64_t position)
    {
        auto& [probe, file] = *static_cast<Instance*>(instance);
        probe.pass();
        return probe.files.seek(file, position);
    }

    // One body for the calls that go straight to the wrapped reader, without gate or delay. The
    // table member is a template argument, so each instantiation is a plain function that fits
    // into the table.
    template <auto function>
    static auto forward(void* instance)
    {
        auto& [probe, file] = *static_cast<Instance*>(instance);
        return (probe.files.*function)(file);
    }
};

ProbeReader::ProbeReader()
{
    using Table = velmo_data_reader_functions;
    velmo_get_file_reader(&files);
    functions = {.create_instance = Instance::create,
                 .open = Instance::open,
                 .close = Instance::forward<&Table::close>,
                 .read = Instance::read,
                 .seek = Instance::seek,
                 .get_size = Instance::forward<&Table::get_size>,
                 .get_position = Instance::forward<&Table::get_position>,
                 .free_instance = Instance::destroy,
                 .user_data = this};
}

void ProbeReader::shutGate()
{
    const std::lock_guard lock(mutex);
    isGateShut = true;
}

void ProbeReader::openGate()
{
    const std::lock_guard lock(mutex);
    isGateShut = false;
    gateOpened.notify_all();
}

std::vector<std::string> ProbeReader::openedFiles() const
{
    const std::lock_guard lock(mutex);
    return opened;
}

void ProbeReader::pass()
{
    // Counted before the wait, so a test can see that a thread has arrived at the gate.
    ++callsInProgress;
    {
        std::unique_lock lock(mutex);
        gateOpened.wait(lock, [&] { return !isGateShut; });
    }
    // The mutex is already released here, so delayed calls of several threads can overlap.
    std::this_thread::sleep_for(delay.load());
    --callsInProgress;
}

// Not a mere query: if it returns true, it has also told the thread's time limit to give up.
// Threads without such a limit read normally even if `isLate` is set.
bool ProbeReader::isGivenUp() const
{
    Sampler::DriveTimeLimit* const timeLimit = Sampler::DriveTimeLimit::ofThisThread();
    if (!isLate || !timeLimit)
        return false;
    timeLimit->giveUp(silence.load());
    return true;
}

} // namespace test
