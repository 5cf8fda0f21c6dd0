// A document that describes one microphone position of an instrument (".qvmf"). It can be a plain file, an encrypted
// container, or a part of a ".qvmeta" archive. Not thread-safe.

#pragma once

#include "Backend/JSON/JSONFile.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Sampler
{

class QvMicPositionFile : public JSONFile
{
public:
    /// Returns true if the document could be read and is valid. Never throws: if an archive can't be opened, the
    /// validation report contains the path and the reason. `keyText` is the user's content key, which plain files don't
    /// need.
    ///
    /// Don't call this function directly. Use `QvBackendFileManager::loadMicPositionFile`, which also gives the engine
    /// the keys of the instrument's archives.
    bool loadAndDecryptIfNeeded(const std::string& path, const std::string& keyText);

    /// Returns true if the last document came from a container or an archive.
    bool wasEncrypted() const { return encrypted; }
    /// Returns true if the archive was renamed, so that its name differs from the name of the document inside.
    bool isRenamed() const { return !formerArchive.empty(); }
    /// Returns the path that the archive had before it was renamed, or an empty string if it wasn't renamed.
    const std::string& getFormerArchive() const { return formerArchive; }

    /// Throws a `QvFileError` with the path and the validation report if the file couldn't be loaded or isn't valid.
    void requireValid() const;

    /// Saves plain text and ignores `keyText`. The player can't write containers, because it doesn't have the private
    /// key.
    bool saveAndEncrypt(const std::string& path, const std::string& keyText);

    bool validate() override;

    /// These two functions throw `QvFileError` if the articulation or the zone type doesn't exist. They throw
    /// `InvalidJSONPathError` if the document lacks a field that they need.
    std::string getArticulationPatchDefinitionFilename(const std::string& articulationId) const;
    std::string getArticulationZoneTypeFeatureDefinitionFilename(const std::string& articulationId,
                                                                 int zoneTypeId) const;

    /// Reads a file from inside a ".qvmeta" archive. Returns false if this fails.
    static bool loadArchivedImage(const std::string& path, std::vector<std::uint8_t>& image);

    /// Clears the cache of archives that were opened for mic-position files. Always returns true.
    static bool releaseMicFile();

private:
    bool loadFromArchive(const std::string& path, const std::string& keyText);
    bool loadDecrypted(const std::string& path, const std::string& text);

    bool encrypted = false;
    std::string formerArchive;
};

} // namespace Sampler
