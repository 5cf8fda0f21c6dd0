// For tests: installs instruments, so that a saved project can find them.

#pragma once

#include "QvBackend/Files/MicPosition/QvInstrumentDefinition.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"

namespace test
{

/// Adds the microphone positions of one instrument to the library. Returns the definition that is needed to load the
/// instrument.
inline Sampler::QvInstrumentDefinition installPositions(Sampler::QvSamplerModel& model,
                                                        const std::vector<std::string>& paths)
{
    model.getLibraryModel().importMicPositionFiles(paths);
    return *Sampler::QvBackendFileManager::getInstance().loadInstrumentDefinition(paths);
}

} // namespace test
