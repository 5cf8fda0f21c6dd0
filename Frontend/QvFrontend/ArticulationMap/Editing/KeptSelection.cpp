#include "QvFrontend/ArticulationMap/Editing/KeptSelection.h"

#include "QvBackend/Sampler/QvSamplerModel.h"

namespace Sampler
{

KeptSelection::KeptSelection(QvSamplerModel& instance, InstrumentPtr keptInstrument)
    : samplerModel(instance),
      instrument(std::move(keptInstrument)),
      sounding(instrument ? findActiveChild(*instrument) : nullptr)
{
}

void KeptSelection::restore() const
{
    if (sounding && !getProperties(*sounding).active.get())
        selectChild(*sounding);
    if (instrument)
        samplerModel.setSelectedInstrument(instrument);
}

} // namespace Sampler
