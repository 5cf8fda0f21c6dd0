// Helps to test whether articulations keep the user's settings when instruments are split or joined.

#pragma once

#include "QvBackend/Articulation/QvArticulationModel.h"
#include "QvBackend/Files/QvSamplerFile.h"
#include "QvBackend/Files/QvSamplerJSONPath.h"
#include "QvBackend/Sampler/Document/ArticulationSchema.h"

namespace test
{

/// Returns the saved settings of the articulation, except its switch, its poly-map zone and whether it is active.
inline std::string describeSettings(const Sampler::QvArticulationModel& articulation)
{
    using namespace Sampler::QvSamplerJSONPath;
    Sampler::QvSamplerFile document;
    Sampler::articulationSchema.write(articulation, document);
    for (const auto* key : {ARTICULATION_NODE__INSTANCE_ID_FIELD, ARTICULATION_NODE__ACTIVE_FIELD,
                            ARTICULATION_NOTE__ISINPOLYMAP, ARTICULATION_NOTE__POLYMAPFROMVALUE})
        document.setValue(key, "");
    for (const auto* key : {MAIN_OPTIONS_NODE__SWITCH_VALUE_FIELD, MAIN_OPTIONS_NODE__SWITCH_IS_RANGE_FIELD})
        document.getNode(ARTICULATION_NODE__MAIN_OPTIONS_NODE)->setValue(key, "");
    return document.getData();
}

/// Changes some of the settings that describeSettings() returns.
inline void changeSettings(Sampler::QvArticulationModel& articulation)
{
    articulation.volume.set(-6);
    articulation.transposition.set(12);
    articulation.tempoSettings.autoTempo.set(true);
    articulation.mainOptions.releaseVolume.set(-3);
    articulation.envelopeOptions.adhsrFilterAttack.set(20);
    articulation.dynamicsOptions.volumeRange.set(0.5f);
}

} // namespace test
