#include "QvFrontend/MainWindow/SelectionAfterRemoval.h"

#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"

namespace Sampler
{

void selectAfterRemoval(QvSamplerModel& model, std::size_t removedIndex)
{
    const auto instruments = model.instruments.snapshot();
    if (!model.loading && !model.remapping && !instruments.empty())
        model.setSelectedInstrument(instruments[std::min(removedIndex, instruments.size() - 1)]);
}

} // namespace Sampler
