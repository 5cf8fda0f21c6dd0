// The mic-position files of one instrument, in the order of their sort indexes. One thread at a time.

#pragma once

#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"

#include <memory>
#include <string>
#include <vector>

/// A file without a sort index, or with one that can't be read, counts as 0.
bool compareMicPositionSortIndex(const std::shared_ptr<Sampler::QvMicPositionFile>& a,
                                 const std::shared_ptr<Sampler::QvMicPositionFile>& b);

namespace Sampler
{

class InstrumentUse;

class QvInstrumentDefinition
{
public:
    explicit QvInstrumentDefinition(std::string id) : instrumentId(std::move(id)) {}

    std::string getInstrumentId() const { return instrumentId; }

    /// Files with equal sort indexes stay in the order in which they came.
    void addMicPositionFile(std::shared_ptr<QvMicPositionFile> file);

    int getMicPositionFileCount() const { return static_cast<int>(files.size()); }
    std::shared_ptr<QvMicPositionFile> getMicPositionFileAt(int index) const { return files.at(index); }
    const std::vector<std::shared_ptr<QvMicPositionFile>>& getMicPositionFiles() const { return files; }

    /// What the files' last loads found; nothing is validated again.
    bool isValid() const;
    std::string getValidationReport() const;

    /// For as long as somebody loads from the definition.
    std::shared_ptr<const InstrumentUse> use;

private:
    std::string instrumentId;
    std::vector<std::shared_ptr<QvMicPositionFile>> files;
};

} // namespace Sampler
