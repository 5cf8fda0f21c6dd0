// The stretchers of the whole process, and the threads that do for them what would make a block late: making them,
// and the first processing of a note, which takes in the whole start delay.

#pragma once

#include "IdleList.h"
#include "Stretching/Stretcher.h"

#include <semaphore.h>

#include <array>
#include <atomic>
#include <optional>
#include <thread>

namespace Sampler
{

/// Any thread.
class StretcherWorkshop
{
public:
    /// A stretcher with room for one call of `process` on one of the workshop's threads.
    struct Item : Stretcher
    {
        enum class Holder
        {
            voice,
            workshop,
            nobody
        };

        explicit Item(const Format& format);

        std::atomic<Holder> holder = Holder::voice;
        std::vector<float> input, output;
        std::uint32_t inputFrames = 0, outputFrames = 0;
        Item* nextIdle = nullptr;
    };

    /// Each takes several megabytes.
    static constexpr std::size_t maxIdleCount = 40;

    /// The first call starts the threads.
    static StretcherWorkshop& getInstance();
    ~StretcherWorkshop();

    /// Makes enough idle stretchers for a large chord. Slow.
    void stock(const Stretcher::Format& format);
    /// Soon at most `maxIdleCount`.
    std::size_t getIdleCount();
    /// An idle stretcher, or else a new one, which is slow.
    std::unique_ptr<Item> takeOrMake(const Stretcher::Format& format);

    // For the audio thread: these neither allocate nor wait.

    /// Null when none is idle. Either way the stock is filled up again.
    std::unique_ptr<Item> take(const Stretcher::Format& format);
    /// Also while it is being processed.
    void giveBack(std::unique_ptr<Item> item);

    /// Copies the input. The item must be left alone until `finishProcessing` has answered.
    void startProcessing(Item& item, const float* input, std::uint32_t inputFrames);
    /// Writes the output and answers its frames; nothing while the workshop is still at it.
    static std::optional<std::uint32_t> finishProcessing(const Item& item, float* output);

private:
    StretcherWorkshop();

    void run(const std::stop_token& stop);
    bool processOne();
    bool stockOne(const Stretcher::Format& format);
    std::unique_ptr<Item> takeIdle(const Stretcher::Format& format);

    IdleList<Item> idle;
    /// Their voices go on using them as handles, so the list owns only those that have been given back.
    IdleList<Item> toProcess;
    /// The one that was last asked for live; without channels before that.
    std::atomic<Stretcher::Format> formatInUse{};
    sem_t wakeUp;
    /// As many as a note often has microphones, which begin together.
    std::array<std::jthread, 4> threads;
};

} // namespace Sampler
