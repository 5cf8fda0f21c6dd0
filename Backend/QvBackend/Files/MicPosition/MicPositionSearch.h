// Finds microphone positions below a folder, which may be a whole home folder or drive.

#pragma once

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
    /// Looks for files whose names end in one of these.
    MicPositionSearch(const std::string& folder, std::vector<std::string> endings);
    ~MicPositionSearch() { giveUp.request_stop(); }
    MicPositionSearch(const MicPositionSearch&) = delete;
    MicPositionSearch& operator=(const MicPositionSearch&) = delete;

    bool isDone() const { return paths.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }
    /// Waits for the end. Each file is there once, in the order of the paths.
    const std::vector<std::string>& getPaths() const { return paths.get(); }

private:
    std::stop_source giveUp;
    std::shared_future<std::vector<std::string>> paths;
};

} // namespace Sampler
