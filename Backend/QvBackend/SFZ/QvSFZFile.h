// An SFZ file, divided into groups of regions.

#pragma once

#include "QvBackend/SFZ/QvSFZKeyValMap.h"

namespace Sampler
{

class QvSFZFile
{
public:
    struct Group
    {
        /// Returns the value of an opcode for one of the group's regions. If the region doesn't have this opcode,
        /// returns the group's value. If the group doesn't have it either, returns an empty string.
        std::string valueFor(const QvSFZKeyValMap& region, std::string_view key) const
        {
            return (region.find(key) ? region : opcodes).at(key);
        }

        QvSFZKeyValMap opcodes;
        std::vector<QvSFZKeyValMap> regions;
    };

    /// Reads a plain file, or a file inside a ".qvmeta" archive that the Base64 key `keyText` can open. If this fails,
    /// throws a `Qv::Backend::SFZ::SyntaxError` or one of the exceptions in SecureFileErrors.h, and keeps the previous
    /// groups.
    void loadAndDecryptIfNeeded(const std::string& path, const std::string& keyText);

    /// Returns the groups in the order of the file. Regions before the first group are put into a group without
    /// opcodes. Other sections, such as `<control>`, are ignored.
    const std::vector<Group>& getGroups() const { return groups; }

private:
    std::vector<Group> groups;
};

} // namespace Sampler
