/*
 * Turns the flat list of parsed sections into groups that own their regions. Sections are moved
 * into a local list in file order, and each region joins the last group there.
 */
#include "QvBackend/SFZ/QvSFZFile.h"

#include "QvBackend/SFZ/SfzText.h"

namespace Sampler
{

void QvSFZFile::loadAndDecryptIfNeeded(const std::string& path, const std::string& keyText)
{
    namespace SFZ = Qv::Backend::SFZ;

    std::vector<Group> loaded;
    for (SFZ::Section& section : SFZ::parseFile(path, keyText))
    {
        if (section.header == SFZ::groupHeader)
        {
            loaded.push_back({std::move(section.opcodes), {}});
        }
        else if (section.header == SFZ::regionHeader)
        {
            if (loaded.empty())
                loaded.emplace_back();
            loaded.back().regions.push_back(std::move(section.opcodes));
        }
    }
    // Parsing can throw, so the member is replaced last.
    groups = std::move(loaded);
}

} // namespace Sampler
