// Looks for the files of microphone positions below a folder, on a thread of its own.

#pragma once

#include "QvFrontend/MissingFiles/MissingPosition.h"

#include <stop_token>

namespace Sampler
{

/// One object serves one search. It changes neither the disk nor the library, and its owner asks for its state. Its end
/// gives the search up without waiting for a drive that doesn't answer.
class QvMissingFilesProcess
{
public:
    struct State
    {
        enum class Phase
        {
            collecting,
            matching,
            ended
        };

        /// As they were given, with the paths found so far.
        std::vector<MissingPosition> positions;
        Phase phase = Phase::collecting;
        // While matching.
        double progress = 0;
        juce::String soughtFileName{};
    };

    /// Starts at once. A file counts when it has the name, is valid and carries the position's two ids.
    QvMissingFilesProcess(const juce::File& searchFolder, std::vector<MissingPosition> positions);
    ~QvMissingFilesProcess() { stop(); }
    QvMissingFilesProcess(const QvMissingFilesProcess&) = delete;
    QvMissingFilesProcess& operator=(const QvMissingFilesProcess&) = delete;

    State getState() const;
    /// Returns at once.
    void stop() { giveUp.request_stop(); }

private:
    class Search;

    std::stop_source giveUp;
    const std::shared_ptr<Search> search;
};

} // namespace Sampler
