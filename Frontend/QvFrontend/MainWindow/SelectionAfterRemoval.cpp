#include "QvFrontend/MainWindow/SelectionAfterRemoval.h"

#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"

namespace Sampler
{
namespace
{

void selectOnlyInstrument(QvSamplerModel& model, const std::shared_ptr<QvInstrumentModel>& instrument)
{
    if (instrument->switchMode.equals(QvArticulationSwitchMode::POLY))
    {
        model.deselectEntry();
        model.setSelectedInstrument(instrument);
    }
    else if (const auto first = instrument->sharedSortList.at(0))
    {
        const QvSamplerModel::Selection entry{0, 0, first->kind == QvSharedSort::Kind::polyMapPreset};
        if (entry == model.getSelectedEntry())
            return;
        model.setSelectedEntryExt(entry);
        model.selectedEntryChanged.notify();
    }
}

} // namespace

void selectAfterRemoval(QvSamplerModel& model, std::size_t removedIndex)
{
    const auto instruments = model.instruments.snapshot();
    if (model.loading || model.remapping || instruments.empty())
        return;
    if (instruments.size() == 1)
        selectOnlyInstrument(model, instruments[0]);
    else
        model.setSelectedInstrument(instruments[std::min(removedIndex, instruments.size() - 1)]);
}

} // namespace Sampler
