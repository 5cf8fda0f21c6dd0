// The mic-position files of one instrument, sorted by their sort indexes. Not thread-safe.

#pragma once

#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"

#include <memory>
#include <string>
#include <vector>

/// Returns true if `a` comes before `b`. If a file has no valid sort index, 0 is used.
bool compareMicPositionSortIndex(const std::shared_ptr<Sampler::QvMicPositionFile>& a,
                                 const std::shared_ptr<Sampler::QvMicPositionFile>& b);

namespace Sampler
{

class InstrumentReadLock;

class QvInstrumentDefinition
{
public:
    explicit QvInstrumentDefinition(std::string id) : instrumentId(std::move(id)) {}

    std::string getInstrumentId() const { return instrumentId; }

    /// Files with equal sort indexes keep the order in which they were added.
    void addMicPositionFile(std::shared_ptr<QvMicPositionFile> file);

    int getMicPositionFileCount() const { return static_cast<int>(files.size()); }
    std::shared_ptr<QvMicPositionFile> getMicPositionFileAt(int index) const { return files.at(index); }
    const std::vector<std::shared_ptr<QvMicPositionFile>>& getMicPositionFiles() const { return files; }

    /// The files were validated when they were loaded. These two functions only return the results.
    bool isValid() const;
    std::string getValidationReport() const;

    /// Locks the instrument's files, so that they can't be replaced or deleted while this definition exists.
    std::shared_ptr<const InstrumentReadLock> use;

private:
    std::string instrumentId;
    std::vector<std::shared_ptr<QvMicPositionFile>> files;
};

} // namespace Sampler
