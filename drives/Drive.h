// A drive that may be off, or a disk that may be asleep. The system holds whoever touches one, maybe for ever: so
// threads of the drive's own do that, and all others wait for them no longer than they like.

#pragma once

#include "DriveThreads.h"

#include <stop_token>
#include <string>

namespace Sampler
{

/// Any thread. It counts as missing while a question has no answer, whoever has asked it, and is there again as soon as
/// it answers. One that refuses is asked until it answers too. Nobody asks a local disk.
class Drive : public std::enable_shared_from_this<Drive>
{
public:
    using Clock = DriveThreads::Clock;
    /// Runs on a thread of the drive's, and may never end. The path lies on the drive.
    using Question = std::function<bool(const std::string& path)>;

    /// A question may take as long as `patience`. The drive's thread calls back when one has taken longer for somebody,
    /// and the drive is there after all.
    Drive(Question driveQuestion, Clock::duration drivePatience, std::function<void()> whenBack)
        : question(std::move(driveQuestion)), patience(drivePatience), onBack(std::move(whenBack))
    {
    }

    bool isThere(const std::string& path, const std::stop_token& stop = {});
    /// For the window, which waits for a moment at most.
    bool isThereAtOnce(const std::string& path);
    /// Waits for no answer. Whoever is about to need one waits the shorter for it.
    void askAhead(const std::string& path);

    /// Runs what touches the drive on a thread of the drive's. False when it was given up because the drive doesn't
    /// answer: on a thread in a hurry soon, on any other when `isStillThere` denies it. It may still be going on
    /// then, so it owns what it uses. What it throws before is passed on.
    [[nodiscard]] bool run(DriveThreads::Work work, const std::function<bool()>& isStillThere);
    /// Doesn't wait for its end.
    void runLater(DriveThreads::Work work) { threads->startWhenFree(std::move(work)); }

private:
    /// An answer that isn't older than `lasting` will do.
    bool waitForAnswer(const std::string& path, Clock::duration longest, Clock::duration lasting,
                       const std::stop_token& stop = {});
    /// Unless a question is under way, or has an answer that will do.
    void ask(const std::string& path, Clock::duration lasting);

    const Question question;
    const Clock::duration patience;
    const std::function<void()> onBack;
    const std::shared_ptr<DriveThreads> threads = std::make_shared<DriveThreads>();

    std::mutex mutex;
    std::condition_variable_any answered;
    /// Until it is there.
    bool isAsking = false;
    bool isRefusing = false;
    /// It wasn't there for somebody since it was asked.
    bool isMissed = false;
    /// Of the question under way, or else of the last answer.
    Clock::time_point time;
};

} // namespace Sampler
