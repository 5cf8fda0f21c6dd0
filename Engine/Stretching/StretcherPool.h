// Owns the time stretchers of all instances of the plug-in. Its threads do the work that would take too long on the
// audio thread: they create stretchers, and process the beginning of each note, which needs a lot of input at once.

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

/// All functions can be called on any thread.
class StretcherPool
{
public:
    /// A stretcher with buffers for its input and output. With these buffers, a thread of the pool can call `process`
    /// while the audio thread continues.
    struct Item : Stretcher
    {
        enum class Holder
        {
            voice,
            stretcherPool,
            nobody
        };

        explicit Item(const Format& format);

        std::atomic<Holder> holder = Holder::voice;
        std::vector<float> input, output;
        std::uint32_t inputFrames = 0, outputFrames = 0;
        Item* nextIdle = nullptr;
    };

    /// The maximum number of idle stretchers. If there are more, a thread deletes some of them, because each needs
    /// several megabytes of memory.
    static constexpr std::size_t maxIdleCount = 40;

    /// The first call starts the threads that stretch notes and create new stretchers.
    static StretcherPool& getInstance();
    ~StretcherPool();

    /// Creates idle stretchers until there are enough for a large chord. This is slow.
    void stock(const Stretcher::Format& format);
    /// The result can be larger than `maxIdleCount` for a moment, until a thread has deleted some stretchers.
    std::size_t getIdleCount();
    /// Returns an idle stretcher. If there is none, creates one, which is slow.
    std::unique_ptr<Item> takeOrMake(const Stretcher::Format& format);

    // The following functions are for the audio thread. They don't allocate memory or wait.

    /// Returns null if there is no idle stretcher. The threads then create new ones for the next notes.
    std::unique_ptr<Item> take(const Stretcher::Format& format);
    /// Makes the stretcher available for other notes. This is allowed even if a thread is still processing the item.
    void giveBack(std::unique_ptr<Item> item);

    /// Copies the input, and lets a thread process it. Don't use the item until `finishProcessing` returns a value.
    void startProcessing(Item& item, const float* input, std::uint32_t inputFrames);
    /// Copies the result to `output`, and returns its number of frames. Returns nothing if the item is still being
    /// processed.
    static std::optional<std::uint32_t> finishProcessing(const Item& item, float* output);

private:
    StretcherPool();

    void run(const std::stop_token& stop);
    bool processOne();
    bool createIdleStretcher(const Stretcher::Format& format);
    std::unique_ptr<Item> takeIdle(const Stretcher::Format& format);

    IdleList<Item> idle;
    /// The stretchers whose input is waiting for a thread that processes it. Each stretcher belongs to a voice until
    /// the voice calls giveBack().
    IdleList<Item> toProcess;
    /// The format that the audio thread requested last. `channels` is 0 before the first request.
    std::atomic<Stretcher::Format> formatInUse{};
    sem_t wakeUp;
    /// There are four threads, because a note often has four microphone positions, which all start at the same time.
    std::array<std::jthread, 4> threads;
};

} // namespace Sampler
