#include "Stretching/StretcherPool.h"

#include "mixer/velmo_denormals.h"
#include "streaming/velmo_work_permits.h"

#include <algorithm>

namespace Sampler
{
namespace
{

using Item = StretcherPool::Item;

constexpr std::size_t idleStretchersPerFormat = 16;

static_assert(std::atomic<Stretcher::Format>::is_always_lock_free);

auto hasFormat(const Stretcher::Format& format)
{
    return [format](const Item& item) { return item.getFormat() == format; };
}

/// Returns 0 if processing fails, which ends the note.
std::uint32_t process(Item& item) noexcept
{
    try
    {
        return item.process(item.input.data(), item.inputFrames, item.output.data());
    }
    catch (const std::exception&)
    {
        return 0;
    }
}

} // namespace

StretcherPool::Item::Item(const Format& format)
    : Stretcher(format),
      input(std::size_t{maxInputFrames} * format.channels),
      output(std::size_t{maxOutputFrames} * format.channels)
{
}

StretcherPool& StretcherPool::getInstance()
{
    static StretcherPool instance;
    return instance;
}

StretcherPool::StretcherPool()
{
    sem_init(&wakeUp, 0, 0);
    for (std::jthread& thread : threads)
        thread = std::jthread([this](const std::stop_token& stop) { run(stop); });
}

StretcherPool::~StretcherPool()
{
    for (std::jthread& thread : threads)
        thread.request_stop();
    sem_post(&wakeUp);
    for (std::jthread& thread : threads)
        thread.join();
    sem_destroy(&wakeUp);
}

void StretcherPool::stock(const Stretcher::Format& format)
{
    while (createIdleStretcher(format))
    {
    }
    // Wake a thread, so that it deletes idle stretchers of other formats if there are too many now.
    sem_post(&wakeUp);
}

std::size_t StretcherPool::getIdleCount()
{
    return idle.count([](const Item&) { return true; });
}

std::unique_ptr<Item> StretcherPool::takeOrMake(const Stretcher::Format& format)
{
    auto item = takeIdle(format);
    return item != nullptr ? std::move(item) : std::make_unique<Item>(format);
}

std::unique_ptr<Item> StretcherPool::take(const Stretcher::Format& format)
{
    auto item = takeIdle(format);
    formatInUse = format;
    // If there was no idle stretcher, wake a thread to create one. Otherwise, let the threads sleep. A thread that
    // creates a stretcher now would still be busy when `startProcessing` needs it in a moment.
    if (item == nullptr)
        sem_post(&wakeUp);
    return item;
}

void StretcherPool::giveBack(std::unique_ptr<Item> item)
{
    Item* const given = item.release();
    if (given->holder.exchange(Item::Holder::nobody) == Item::Holder::stretcherPool)
        return;
    idle.put(std::unique_ptr<Item>(given));
    sem_post(&wakeUp);
}

void StretcherPool::startProcessing(Item& item, const float* input, std::uint32_t inputFrames)
{
    item.inputFrames = std::min(inputFrames, Stretcher::maxInputFrames);
    std::copy_n(input, std::size_t{item.inputFrames} * item.getFormat().channels, item.input.begin());
    item.holder = Item::Holder::stretcherPool;
    toProcess.put(std::unique_ptr<Item>(&item));
    sem_post(&wakeUp);
}

std::optional<std::uint32_t> StretcherPool::finishProcessing(const Item& item, float* output)
{
    if (item.holder == Item::Holder::stretcherPool)
        return std::nullopt;
    std::copy_n(item.output.begin(), std::size_t{item.outputFrames} * item.getFormat().channels, output);
    return item.outputFrames;
}

void StretcherPool::run(const std::stop_token& stop)
{
    const velmo_denormal_guard noDenormals;
    while (!stop.stop_requested())
    {
        try
        {
            idle.trim(maxIdleCount);
            const Stretcher::Format format = formatInUse;
            if (processOne() || (format.channels != 0 && createIdleStretcher(format)))
                continue;
        }
        catch (const std::exception&)
        {
            // Ignore the error. A voice that gets no stretcher tries again in the next block.
        }
        velmo_semaphore_wait(&wakeUp);
    }
    // Wake the next thread, so that it ends too.
    sem_post(&wakeUp);
}

bool StretcherPool::processOne()
{
    // Take the last item in the list, because it has been waiting longest.
    Item* const item = toProcess.take([](const Item& each) { return each.nextIdle == nullptr; }).release();
    if (item == nullptr)
        return false;
    item->outputFrames = process(*item);
    if (item->holder.exchange(Item::Holder::voice) == Item::Holder::nobody)
        idle.put(std::unique_ptr<Item>(item));
    return true;
}

bool StretcherPool::createIdleStretcher(const Stretcher::Format& format)
{
    if (idle.count(hasFormat(format)) >= idleStretchersPerFormat)
        return false;
    idle.put(std::make_unique<Item>(format));
    return true;
}

std::unique_ptr<Item> StretcherPool::takeIdle(const Stretcher::Format& format)
{
    auto item = idle.take(hasFormat(format));
    if (item != nullptr)
    {
        item->holder = Item::Holder::voice;
        item->reset();
        item->setFactors(1.0f, 1.0f);
    }
    return item;
}

} // namespace Sampler
