// A patch file as groups of regions.

#pragma once

#include "QvBackend/SFZ/QvSFZKeyValMap.h"

namespace Sampler
{

class QvSFZFile
{
public:
    struct Group
    {
        /// The value that holds for one of the regions: its own, else the group's, else the empty text.
        std::string valueFor(const QvSFZKeyValMap& region, std::string_view key) const
        {
            return (region.find(key) ? region : opcodes).at(key);
        }

        QvSFZKeyValMap opcodes;
        std::vector<QvSFZKeyValMap> regions;
    };

    /// Reads a plain file, or one inside a ".qvmeta" that the Base64 key opens. Throws the secure file system's errors
    /// or a `Qv::Backend::SFZ::SyntaxError`, and is then as it was.
    void loadAndDecryptIfNeeded(const std::string& path, const std::string& keyText);

    /// In file order. Regions before the first group have one without opcodes; other headers are left out.
    const std::vector<Group>& getGroups() const { return groups; }

private:
    std::vector<Group> groups;
};

} // namespace Sampler
