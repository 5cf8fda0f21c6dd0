// A JSON document that can be loaded from a file. When it is saved, a crash or a power cut can't damage the file.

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
    /// Notifies `filePathChanged` if the path is different. load() and save() can change the path too, but don't
    /// notify.
    void setFilePath(const std::string& path);

    /// Returns false if the file can't be opened, doesn't contain valid JSON, or fails validate(). If the `DiskWriter`
    /// still has to save this file, waits until it is saved.
    bool load();
    bool load(const std::string& path);

    /// Saves the document safely: writes a hidden temporary file in the same folder, flushes it to disk, renames it,
    /// and then flushes the folder. So the path always leads to a complete document, even after a crash or a power cut.
    /// If the path is a symbolic link, the link remains, and the file that it points to is replaced.
    ///
    /// Returns false on failure. If only the folder couldn't be flushed, the path already leads to the new document.
    /// Otherwise, the old file is unchanged.
    ///
    /// Don't call this on the message thread. Saving takes seconds if the disk is busy, so let the `DiskWriter` do it.
    /// If a stop is requested before the old file was replaced, the old file remains.
    bool save(const std::stop_token& stop = {});
    bool save(const std::string& path, const std::stop_token& stop = {});
    /// Returns the reason why the last save failed, or an empty string if it succeeded.
    const std::string& getSaveError() const { return saveError; }

private:
    /// A subclass can override this function and return true, so that only the owner may read the file. By default, a
    /// file keeps its permissions when it is saved.
    virtual bool isPrivate() const { return false; }
    /// Returns the reason if saving fails, or an empty string on success.
    std::string replaceFile(const JSONTree& root, const std::stop_token& stop) const;

    std::string filePath;
    std::string saveError;
};

} // namespace Sampler
