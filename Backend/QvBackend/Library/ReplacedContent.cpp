/*
 * Collects the warnings about an import from two independent checks. The first looks for ids that
 * occur more than once within the file's own arrays, and the second looks up the file's microphone
 * position in the library and compares the paths. Both only read their input, and the result is
 * empty if neither finds anything.
 */
#include "QvBackend/Library/ReplacedContent.h"

#include "Backend/Strings/StringUtils.h"
#include "QvBackend/Files/MicPosition/DocumentPath.h"
#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"
#include "QvBackend/Files/MicPosition/QvMicPositionJSONPath.h"
#include "QvBackend/Library/QvLibraryModel.h"

#include <map>

namespace Sampler
{
namespace
{

using namespace QvMicPositionJSONPath;
using StringUtils::concat;

std::string describeSharedIds(const QvMicPositionFile& file, const char* arrayKey, const char* idKey)
{
    std::string lines;
    // Maps each id to the index of its first node. emplace() keeps the existing entry, so if nodes
    // 0, 2 and 5 share an id, the lines say that 2 replaces 0 and that 5 replaces 0.
    std::map<std::string, std::size_t> indices;
    for (std::size_t index = 0; const auto& node : file.tryGetArrayItems(arrayKey))
    {
        const auto id = node.getValue<std::string>(idKey);
        if (const auto [entry, isNew] = indices.emplace(id, index); !isNew)
            lines += concat(arrayKey, "[", index, "] replaces ", arrayKey, "[", entry->second, "]: both have the ",
                            idKey, " \"", id, "\".\n");
        ++index;
    }
    return lines;
}

} // namespace

std::string describeReplacements(const QvLibraryModel& library, const QvMicPositionFile& file)
{
    auto lines = describeSharedIds(file, ROOT_NODE__ARTICULATIONS_ARRAY, ARTICULATION_NODE__ID_FIELD) +
                 describeSharedIds(file, ROOT_NODE__POLYMAPPRESETS_ARRAY, POLYMAPPRESET_NODE__ID_FIELD);

    const auto instrumentId = file.getValue<std::string>(ROOT_NODE__INSTRUMENT_ID_FIELD);
    const auto positionId = file.getValue<std::string>(ROOT_NODE__MIC_POSITION_ID_FIELD);
    const auto listed = library.tryGetMicPositionWithKey(instrumentId, positionId);
    const auto path = listed ? listed->filePath.get() : std::string();
    // Importing the listed file again isn't a replacement, so equal paths give no line. A listed
    // file that isOnDisk() doesn't find gives none either.
    if (path != file.getFilePath() && isOnDisk(path))
        lines += concat("This file replaces ", path, ": both have the instrumentId \"", instrumentId,
                        "\" and the micPositionId \"", positionId, "\".\n");
    return lines;
}

} // namespace Sampler
