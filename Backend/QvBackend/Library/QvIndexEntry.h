// One row of the search index: an installed instrument.

#pragma once

#include "Backend/JSON/JSONData.h"

#include <span>
#include <string>

namespace Sampler
{

struct QvIndexEntry
{
    /// Creates a search result from a row of the database table `search_index`. Leaves out the first column, which only
    /// contains the words for the search.
    static QvIndexEntry createSearchResult(std::span<const std::string, 5> columns)
    {
        return {{}, columns[1], columns[2], columns[3], columns[4]};
    }

    /// The words by which the instrument can be found. Empty in search results.
    std::string searchContent = {};
    std::string seriesId = {};
    std::string collectionId = {};
    std::string instrumentId = {};
    /// Only used in search results: a JSON document with everything that the search page shows about the instrument.
    std::string resultDataText = {};
    /// Only used to insert a row: the JSON document that is stored with it.
    JSONData resultData = {};
};

} // namespace Sampler
