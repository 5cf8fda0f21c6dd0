// A JSON document that is bound to a file.

#pragma once

#include "Backend/JSON/JSONData.h"
#include "Backend/Model/ListenerCollectionTrigger.h"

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

    /// Whether the file parsed and is valid. One that cannot be opened counts as text that is not JSON.
    bool load();
    bool load(const std::string& path);

    /// Writes a ".new" file beside the target, flushes it to disk and renames it over the target: whenever the
    /// process or the machine stops, the path holds a whole document. After a failure it holds the former one.
    bool save();
    bool save(const std::string& path);

protected:
    /// The permissions that a saved file is created with, before the process's mask applies.
    virtual unsigned getPermissions() const { return 0666; }

private:
    std::string filePath;
};

} // namespace Sampler
