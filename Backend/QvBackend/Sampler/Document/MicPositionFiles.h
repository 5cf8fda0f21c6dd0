// The mic-position files that one load of a document needs. However many instruments use a file, it is read once.

#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>

namespace Sampler
{

class QvMicPositionFile;

class MicPositionFiles
{
public:
    /// Who looks again for what was missing waits for no drive, and hears no more of damaged files.
    explicit MicPositionFiles(bool looksAgain = false) : isLookingAgain(looksAgain) {}

    /// It can't be read, and there is no file at the path.
    bool isMissing(const std::string& path);

    /// Null for a missing file, and for one that is there but damaged, which is reported once.
    const QvMicPositionFile* find(const std::string& path);

private:
    const QvMicPositionFile& load(const std::string& path);

    const bool isLookingAgain;
    std::map<std::string, std::shared_ptr<const QvMicPositionFile>> files;
    std::set<std::string> reported;
};

} // namespace Sampler
