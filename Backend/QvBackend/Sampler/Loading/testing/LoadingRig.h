// For tests: an instance, and a description of "testtone" to change and load.

#pragma once

#include "QvBackend/Files/MicPosition/QvInstrumentDefinition.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/testing/TestInstance.h"
#include "TestTone.h"
#include "support/Files.h"
#include "support/Measure.h"

namespace test
{

struct ContentFolder
{
    const TempDir folder;
};

/// The folder comes first, so that it outlives what plays from it.
struct LoadingRig : ContentFolder, TestInstance
{
    using TestInstance::TestInstance;
    using Definition = Sampler::QvInstrumentDefinition;

    /// Each call has a folder of its own, so that nothing is written over what is loaded.
    Definition write(content::Packaging packaging = content::Packaging::plain)
    {
        const auto paths = content::writeTestTone(folder / std::to_string(++writeCount), packaging, tone);
        return *Sampler::QvBackendFileManager::getInstance().loadInstrumentDefinition(paths);
    }

    Sampler::QvInstrumentLoadResult load(const std::vector<std::string>& ids = {})
    {
        return model.loadInstrument(write(), {.ids = ids});
    }

    Sampler::QvInstrumentLoadResult addToFirst(const std::vector<std::string>& ids, int insertPosition = -1)
    {
        return model.loadInstrument(write(), {.ids = ids, .existingIndex = 0, .insertPosition = insertPosition});
    }

    /// "id:switch value" for every articulation and preset, in their order.
    static std::string listChildren(const Sampler::QvInstrumentModel& instrument)
    {
        std::string text;
        for (const auto& child : instrument.sharedSortList.snapshot())
            text += (text.empty() ? "" : " ") +
                    (child->kind == Sampler::QvSharedSort::Kind::articulation
                         ? static_cast<Sampler::QvArticulationModel&>(*child).id.get()
                         : static_cast<Sampler::QvPolyMapPresetModel&>(*child).polyMapID.get()) +
                    ":" + std::to_string(child->sortValue);
        return text;
    }

    /// The ids of what is heard in one channel of a note on key 60.
    static std::string listHeard(const std::vector<float>& channel)
    {
        std::string text;
        for (const std::string id : {"sus", "stac", "pmsoft", "pmloud", "leg"})
            if (amplitudeAt(channel, content::getTestToneFrequency(id), sampleRate) > 0.02)
                text += (text.empty() ? "" : " ") + id;
        return text;
    }

    content::Instrument tone = content::describeTestTone();
    int writeCount = 0;
};

} // namespace test
