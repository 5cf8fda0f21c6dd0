// A ".qvmf" document: one microphone position of one instrument. It is stored as a plain file, as the content of a
// container, or inside a ".qvmeta". One thread at a time.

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
    /// Whether the document parsed and is valid; never throws. The report of a ".qvmeta" that can't be opened gives the
    /// reason and its path. `keyText` is the user's content key, which plain files don't need. Load through the file
    /// manager, which also hands the keys on to the engine's reader.
    bool loadAndDecryptIfNeeded(const std::string& path, const std::string& keyText);

    /// Whether the last load read from a container or an archive.
    bool wasEncrypted() const { return encrypted; }
    /// Whether the document has another name than the archive that it lies in.
    bool isRenamed() const { return !formerArchive.empty(); }
    /// The archive's path before it was renamed. Empty if it wasn't.
    const std::string& getFormerArchive() const { return formerArchive; }

    /// Throws `QvFileError` with the path and the report after a load that failed.
    void requireValid() const;

    /// Saves plain text: the player has no private key to write a container with.
    bool saveAndEncrypt(const std::string& path, const std::string& keyText);

    bool validate() override;

    /// These two throw `QvFileError` when there is no such articulation or zone type, and `InvalidJSONPathError` for a
    /// key that is missing on the way.
    std::string getArticulationPatchDefinitionFilename(const std::string& articulationId) const;
    std::string getArticulationZoneTypeFeatureDefinitionFilename(const std::string& articulationId,
                                                                 int zoneTypeId) const;

    /// Reads a file that lies inside a ".qvmeta". False on any failure.
    static bool loadArchivedImage(const std::string& path, std::vector<std::uint8_t>& image);

    /// Forgets the archives that were opened for mic-position files.
    static bool releaseMicFile();

private:
    bool loadFromArchive(const std::string& path, const std::string& keyText);
    bool loadDecrypted(const std::string& path, const std::string& text);

    bool encrypted = false;
    std::string formerArchive;
};

} // namespace Sampler
