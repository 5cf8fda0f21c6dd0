// A JSON document that is bound to a file.

#pragma once

#include "Backend/JSON/JSONData.h"
#include "Backend/Model/ListenerCollectionTrigger.h"

#include <stop_token>
#include <string>

namespace Sampler
{

class JSONFile : public JSONData
{
public:
    ListenerCollectionTrigger<> filePathChanged;

    const std::string& getFilePath() const { return filePath; }
    /// Notifies when the path differs. Loading from or saving to a path stores it too, but notifies nobody.
    void setFilePath(const std::string& path);

    /// Whether the file parsed and is valid. One that cannot be opened counts as text that is not JSON. What the
    /// `DiskWriter` still has to write there is waited for.
    bool load();
    bool load(const std::string& path);

    /// Writes a hidden file beside the target, flushes it to disk and renames it over the target: whenever the process
    /// or the machine stops, the path holds a whole document, and from the return on the new one. After a failure it
    /// holds the former one. No other file is touched. A symbolic link stays, and the file that it points to is saved.
    /// It takes a busy disk seconds, so the window leaves it to the `DiskWriter`. Whoever stops waiting for it says so,
    /// and then the path keeps what it holds.
    bool save(const std::stop_token& stop = {});
    bool save(const std::string& path, const std::stop_token& stop = {});
    /// Why the last save has failed, in the system's words. Empty after one that succeeded.
    const std::string& getSaveError() const { return saveError; }

private:
    /// Only its owner may read a private file. Any other keeps the permissions that it has.
    virtual bool isPrivate() const { return false; }
    /// Gives the reason of a failure.
    std::string replaceFile(const JSONTree& root, const std::stop_token& stop) const;

    std::string filePath;
    std::string saveError;
};

} // namespace Sampler
