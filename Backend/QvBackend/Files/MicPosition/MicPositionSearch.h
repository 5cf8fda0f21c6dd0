// Finds microphone positions below a folder, which may be a whole home folder or drive.

#pragma once

#include "Futures.h"

#include <future>
#include <stop_token>
#include <string>
#include <vector>

namespace Sampler
{

/// It works on a thread of its own, because a disk may take long to answer, or never do so. Its end gives the search up
/// without waiting for that.
class MicPositionSearch
{
public:
    /// Looks for files whose names end in one of these. A place that is itself a file is all that it finds.
    MicPositionSearch(const std::string& place, std::vector<std::string> endings);
    ~MicPositionSearch() { giveUp.request_stop(); }
    MicPositionSearch(const MicPositionSearch&) = delete;
    MicPositionSearch& operator=(const MicPositionSearch&) = delete;

    bool isDone() const { return threading::isReady(result); }
    // These wait for the end, and are in the order of the paths.

    /// Each file once.
    const std::vector<std::string>& getPaths() const { return result.get().files; }
    /// Folders on drives that don't answer. They have been passed over.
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
