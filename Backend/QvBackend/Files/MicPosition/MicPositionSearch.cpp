#include "QvBackend/Files/MicPosition/MicPositionSearch.h"

#include "Drives.h"

#include <algorithm>
#include <filesystem>
#include <set>
#include <thread>
#include <unordered_set>

namespace Sampler
{

namespace fs = std::filesystem;

/// Does the search. Links are followed last, so a file that is really in the searched folder is found under its own
/// path. Links to a folder above the searched one are ignored. For example, Wine creates a link from the home folder to
/// the whole disk.
class MicPositionSearch::Walk
{
public:
    explicit Walk(std::vector<std::string> fileEndings) : endings(std::move(fileEndings)) {}

    Result run(const fs::path& start, const std::stop_token& stop)
    {
        if (!isThere(start))
            return std::move(found);
        if (fs::is_regular_file(start, failure))
            found.files.push_back(start);
        else
        {
            root = fs::canonical(start, failure);
            visited.insert(root);
            folders.push_back({start, root});
        }
        while (!stop.stop_requested() && !(folders.empty() && links.empty()))
            if (!folders.empty())
                listNextFolder();
            else
                followNextLink();
        std::ranges::sort(found.files);
        std::ranges::sort(found.missingFolders);
        return std::move(found);
    }

private:
    struct Folder
    {
        fs::path path;
        /// The same folder, without any links in its path.
        fs::path realPath;
    };

    bool isThere(const fs::path& path)
    {
        if (isDriveThere(path))
            return true;
        found.missingFolders.push_back(path);
        return false;
    }

    void listNextFolder()
    {
        const auto folder = std::move(folders.back());
        folders.pop_back();
        if (!isThere(folder.path))
            return;
        for (fs::directory_iterator entry(folder.path, failure), end; entry != end; entry.increment(failure))
            if (entry->is_symlink(failure))
                links.insert(entry->path());
            else
                visit(*entry, folder.realPath / entry->path().filename());
    }

    void followNextLink()
    {
        const auto path = std::move(links.extract(links.begin()).value());
        if (!isThere(path))
            return;
        const auto realPath = fs::canonical(path, failure);
        const bool leadsUp = std::ranges::mismatch(realPath, root).in1 == realPath.end();
        if (!leadsUp)
            visit(fs::directory_entry(path, failure), realPath);
    }

    void visit(const fs::directory_entry& entry, const fs::path& realPath)
    {
        const bool isFolder = entry.is_directory(failure);
        if (!isFolder && !(isWanted(entry.path().filename().native()) && entry.is_regular_file(failure)))
            return;
        if (!visited.insert(realPath).second)
            return;
        if (isFolder)
            folders.push_back({entry.path(), realPath});
        else
            found.files.push_back(entry.path());
    }

    bool isWanted(std::string_view name) const
    {
        // Ignore files that begin with "._". macOS creates one beside each file that it writes to a network drive or a
        // USB stick.
        return !name.starts_with("._") &&
               std::ranges::any_of(endings, [&](const auto& ending) { return name.ends_with(ending); });
    }

    /// Receives the errors of the file system. They are ignored: files and folders that can't be read are skipped.
    std::error_code failure;
    fs::path root;
    const std::vector<std::string> endings;
    std::unordered_set<std::string> visited;
    std::vector<Folder> folders;
    std::set<fs::path> links;
    Result found;
};

MicPositionSearch::MicPositionSearch(const std::string& place, std::vector<std::string> endings)
{
    std::packaged_task<Result()> search([place, endings = std::move(endings), stop = giveUp.get_token()]
                                        { return Walk(endings).run(place, stop); });
    result = search.get_future();
    std::thread(std::move(search)).detach();
}

} // namespace Sampler
