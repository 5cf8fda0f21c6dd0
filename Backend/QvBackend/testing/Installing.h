// For tests: content that a saved project finds again.

#pragma once

#include "QvBackend/Files/MicPosition/QvInstrumentDefinition.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"

namespace test
{

/// Enters the positions of one instrument into the library, and answers with what loads them.
inline Sampler::QvInstrumentDefinition installPositions(Sampler::QvSamplerModel& model,
                                                        const std::vector<std::string>& paths)
{
    model.getLibraryModel().importMicPositionFiles(paths);
    return *Sampler::QvBackendFileManager::getInstance().loadInstrumentDefinition(paths);
}

} // namespace test
