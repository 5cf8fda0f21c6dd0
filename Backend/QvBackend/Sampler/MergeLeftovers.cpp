#include "QvBackend/Sampler/MergeLeftovers.h"

#include "Drives.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Processing/Merging/MergePaths.h"

namespace Sampler
{

MergeLeftovers::MergeLeftovers() : promotion(library->readonly, [this] { removeOnce(); })
{
    removeOnce();
}

MicMerging::IsListed MergeLeftovers::makeIsListed(const QvLibraryModel& library)
{
    if (library.isReadonly())
        return {};
    return [&library, anyMayBeListed = library.isFileDamaged()](const std::filesystem::path& folder)
    {
        const auto liesThere = [&](const QvLibraryMicPositionModel& position)
        {
            std::error_code isGone;
            const auto archive = MicMerging::getPathToQvmetaFile(position.filePath.get());
            return isDriveThere(archive) && std::filesystem::equivalent(archive.parent_path(), folder, isGone);
        };
        return anyMayBeListed || std::ranges::any_of(library.getAllInstruments(), [&](const auto& instrument)
                                                     { return instrument->micPositions.find(liesThere) != nullptr; });
    };
}

void MergeLeftovers::removeOnce()
{
    if (auto isListed = makeIsListed(*library); isListed && !removal.joinable())
        removal = std::jthread([isListed = std::move(isListed)] { MicMerging::removeLeftovers(isListed); });
}

} // namespace Sampler
