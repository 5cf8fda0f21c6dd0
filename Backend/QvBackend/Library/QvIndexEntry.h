// One row of the search index: an installed instrument.

#pragma once

#include "Backend/JSON/JSONData.h"

#include <span>
#include <string>

namespace Sampler
{

struct QvIndexEntry
{
    /// From the five columns of a row.
    static QvIndexEntry createSearchResult(std::span<const std::string, 5> columns)
    {
        return {{}, columns[1], columns[2], columns[3], columns[4]};
    }

    /// The words that find the instrument. Empty in a hit.
    std::string searchContent = {};
    std::string seriesId = {};
    std::string collectionId = {};
    std::string instrumentId = {};
    /// In a hit: JSON with all that the search page shows of it.
    std::string resultDataText = {};
    /// The same document while the row is being built.
    JSONData resultData = {};
};

} // namespace Sampler
