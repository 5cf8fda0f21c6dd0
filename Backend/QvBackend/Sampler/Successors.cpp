#include "QvBackend/Sampler/Successors.h"

#include "Backend/Console/Reporting.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"

namespace Sampler
{
namespace
{

void copyWhatDuplicatesLack(const QvArticulationModel& source, QvArticulationModel& copy)
{
    using Tempo = QvTempoSettingsModel;
    copyProperties(source, copy, &QvArticulationModel::transposition);
    copyProperties(source.tempoSettings, copy.tempoSettings, &Tempo::syncToHost, &Tempo::lockToBeat, &Tempo::autoTempo);
}

void copyWhatDuplicatesLack(const QvPolyMapPresetModel& source, QvPolyMapPresetModel& copy)
{
    for (std::size_t index = 0; const auto& member : source.articulations.snapshot())
        copyWhatDuplicatesLack(*member, *copy.articulations.at(index++));
}

template <typename Child>
void deployAdded(QvInstrumentModel& instrument, const Child& added)
{
    instrument.arm();
    for (const auto& patch : added.patchSet.snapshot())
        patch->deploy();
    // A damaged one of another child is just reported.
    runGuarded("Load Error", "Cannot deploy instrument.", [&] { instrument.ensurePatchesAreAutoDeployed(); });
}

template <typename Child>
std::shared_ptr<Child> addPlaying(QvInstrumentModel& instrument, const QvSharedSort& source,
                                  void (QvInstrumentModel::*remove)(std::shared_ptr<Child>))
{
    auto added = addSuccessor(instrument, static_cast<const Child&>(source));
    try
    {
        deployAdded(instrument, *added);
    }
    catch (...)
    {
        (instrument.*remove)(added);
        throw;
    }
    return added;
}

} // namespace

std::shared_ptr<QvInstrumentModel> addSuccessor(QvSamplerModel& sampler, const QvInstrumentModel& source,
                                                const std::string& title, int midiChannel)
{
    using Instrument = QvInstrumentModel;
    auto copy = sampler.addInstrument();
    source.copyOnlySettingsTo(*copy);
    copyProperties(source, *copy, &Instrument::arrangerActiveState, &Instrument::arrangerRetriggerActive,
                   &Instrument::arrangerLeadVoiceState, &Instrument::arrangerBassVoiceState,
                   &Instrument::arrangerVoiceSettingsModified, &Instrument::arrangerLeadVoiceRangeSettings,
                   &Instrument::arrangerBassVoiceRangeSettings);

    source.copyMicPositionsTo(*copy);
    for (std::size_t index = 0; const auto& sourcePosition : source.micPositions.snapshot())
    {
        const auto position = copy->micPositions.at(index++);
        copyProperties(*sourcePosition, *position, &QvMicPositionModel::outputBusIndex);
        sampler.onMicPositionCreated(position);
    }
    copy->title.set(title);
    copy->midiChannel.set(midiChannel);
    return copy;
}

std::shared_ptr<QvArticulationModel> addSuccessor(QvInstrumentModel& instrument, const QvArticulationModel& source)
{
    auto copy = instrument.addArticulation();
    auto& options = copy->mainOptions;
    const int switchValue = options.switchValue.get();
    const bool switchIsRange = options.switchIsRange.get();
    source.copySettingsTo(*copy);
    copyWhatDuplicatesLack(source, *copy);
    options.switchValue.set(switchValue);
    options.switchIsRange.set(switchIsRange);
    return copy;
}

std::shared_ptr<QvPolyMapPresetModel> addSuccessor(QvInstrumentModel& instrument, const QvPolyMapPresetModel& source)
{
    auto copy = instrument.addPolyMapPreset();
    const bool switchIsRange = copy->switchIsRange.get();
    source.copySettingsTo(*copy);
    copyWhatDuplicatesLack(source, *copy);
    copy->switchIsRange.set(switchIsRange);
    return copy;
}

std::shared_ptr<QvSharedSort> addSuccessor(QvInstrumentModel& instrument, const QvSharedSort& source)
{
    if (source.kind == QvSharedSort::Kind::articulation)
        return addSuccessor(instrument, static_cast<const QvArticulationModel&>(source));
    return addSuccessor(instrument, static_cast<const QvPolyMapPresetModel&>(source));
}

std::shared_ptr<QvSharedSort> addPlayingSuccessor(QvInstrumentModel& instrument, const QvInstrumentModel& formerOwner,
                                                  const QvSharedSort& source)
{
    formerOwner.copyFilemapTo(instrument);
    if (source.kind == QvSharedSort::Kind::articulation)
        return addPlaying<QvArticulationModel>(instrument, source, &QvInstrumentModel::removeArticulation);
    return addPlaying<QvPolyMapPresetModel>(instrument, source, &QvInstrumentModel::removePolyMapPreset);
}

void takeBack(QvSamplerModel& sampler, const std::shared_ptr<QvInstrumentModel>& instrument)
{
    const juce::ScopeGuard restore{[&, before = sampler.loading.exchange(true)] { sampler.loading = before; }};
    sampler.removeInstrument(instrument);
}

} // namespace Sampler
