#include "QvBackend/Files/MicPosition/QvInstrumentDefinition.h"

#include "QvBackend/Files/MicPosition/QvMicPositionJSONPath.h"

#include <boost/property_tree/exceptions.hpp>

#include <algorithm>

namespace
{

int getSortIndex(const Sampler::QvMicPositionFile& file)
{
    try
    {
        return file.getValue(Sampler::QvMicPositionJSONPath::ROOT_NODE__MIC_POSITION_SORT_INDEX_FIELD, 0);
    }
    catch (const boost::property_tree::ptree_bad_data&)
    {
        // The sort index isn't a number, so the file is invalid. Sort it anyway, because QvInstrumentDefinition reports
        // the errors of its files later.
        return 0;
    }
}

} // namespace

bool compareMicPositionSortIndex(const std::shared_ptr<Sampler::QvMicPositionFile>& a,
                                 const std::shared_ptr<Sampler::QvMicPositionFile>& b)
{
    return getSortIndex(*a) < getSortIndex(*b);
}

namespace Sampler
{

void QvInstrumentDefinition::addMicPositionFile(std::shared_ptr<QvMicPositionFile> file)
{
    files.push_back(std::move(file));
    std::ranges::stable_sort(files, compareMicPositionSortIndex);
}

bool QvInstrumentDefinition::isValid() const
{
    return std::ranges::all_of(files, &QvMicPositionFile::isValid);
}

std::string QvInstrumentDefinition::getValidationReport() const
{
    std::string report;
    for (const auto& file : files)
        if (!file->isValid())
            report += file->getValidationReport();
    return report;
}

} // namespace Sampler
