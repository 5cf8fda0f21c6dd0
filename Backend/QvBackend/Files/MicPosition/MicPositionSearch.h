// Searches a folder for microphone positions. The folder may be a whole home folder or drive.

#pragma once

#include "Futures.h"

#include <future>
#include <stop_token>
#include <string>
#include <vector>

namespace Sampler
{

/// Searches on a separate thread, because a disk may respond slowly, or not at all. The destructor stops the search but
/// doesn't wait for it.
class MicPositionSearch
{
public:
    /// Searches for files whose names end with one of `endings`. If `place` is a file, only this file is found.
    MicPositionSearch(const std::string& place, std::vector<std::string> endings);
    ~MicPositionSearch() { giveUp.request_stop(); }
    MicPositionSearch(const MicPositionSearch&) = delete;
    MicPositionSearch& operator=(const MicPositionSearch&) = delete;

    bool isDone() const { return threading::isReady(result); }
    // These functions wait until the search has finished. The results are sorted by path.

    /// Returns each file only once, even if several links lead to it.
    const std::vector<std::string>& getPaths() const { return result.get().files; }
    /// Returns the folders that were skipped because their drives don't respond.
    const std::vector<std::string>& getMissingFolders() const { return result.get().missingFolders; }

private:
    struct Result
    {
        std::vector<std::string> files, missingFolders;
    };
    class Walk;

    std::stop_source giveUp;
    std::shared_future<Result> result;
};

} // namespace Sampler
