#include "QvFrontend/MainWindow/QvSamplerController.h"

#include "Backend/Console/ConsoleModel.h"
#include "QvBackend/Articulation/QvArticulationModel.h"
#include "QvBackend/Articulation/QvPolyMapPresetModel.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Microphone/QvMicPositionModel.h"
#include "QvBackend/Processing/Midi/MIDIUtils.h"
#include "QvBackend/Processing/Rendering/QvRendererModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/MainWindow/QvSamplerView.h"

namespace Sampler
{
namespace
{

using Row = QvInstrumentListView::Row;

juce::String describeSettings(const QvInstrumentModel& instrument)
{
    const bool isOmni = instrument.omniMode.get() || instrument.midiChannel.equals(0);
    juce::StringArray parts{isOmni ? "All channels" : "Channel " + juce::String(instrument.midiChannel.get())};
    for (const auto& position : instrument.micPositions.snapshot())
        parts.add(position->title.get() + (position->enabled.get() ? "" : " (off)"));

    if (!instrument.available.get())
        parts.add("Samples missing");
    else if (const float progress = QvSamplerModel::getPreloadProgressInstrument(&instrument); progress < 1)
        parts.add("Loading " + juce::String(juce::roundToInt(100 * progress)) + " %");
    return parts.joinIntoString("   |   ");
}

Row describe(const QvInstrumentModel& instrument)
{
    Row row{instrument.title.get(), describeSettings(instrument), {}};
    const auto addTechniques = [&](const auto& children)
    {
        for (const auto& child : children.snapshot())
        {
            const int value = child->sortValue;
            const bool isKey = instrument.switchType.equals(QvArticulationSwitchType::KEYSWITCH);
            const auto switchName = isKey ? MIDIUtils::getNoteName(value) : std::to_string(value);
            row.techniques.push_back({switchName + "   " + child->title.get(), child->active.get()});
        }
    };
    addTechniques(instrument.articulations);
    addTechniques(instrument.polyMapPresets);
    return row;
}

juce::String getNewestMessage()
{
    auto& console = getConsoleModelInstance();
    const std::lock_guard lock(console);
    const auto* newest = console.getDialogMessage();
    return newest != nullptr ? newest->title + ": " + newest->text : std::string();
}

int getChannelToPlay(const QvSamplerModel& model)
{
    const auto instrument = model.hasSelectedInstrument() ? model.getSelectedInstrument() : model.instruments.at(0);
    return instrument != nullptr ? std::clamp(instrument->midiChannel.get(), 1, 16) : 1;
}

} // namespace

QvSamplerController::QvSamplerController(juce::UndoManager& instanceUndoManager, QvSamplerView& mainView,
                                         QvSamplerModel& samplerModel)
    : Undoable(instanceUndoManager), view(mainView), model(samplerModel)
{
    if (auto* deviceManager = model.getAudioDeviceManager())
        view.showDevices(*deviceManager);
    view.keys.addListener(this);
    addRefreshListener([this] { refresh(); });
    refresh();
}

QvSamplerController::~QvSamplerController()
{
    view.keys.allNotesOff(0);
    view.keys.removeListener(this);
}

void QvSamplerController::refresh()
{
    std::vector<Row> rows;
    for (const auto& instrument : model.instruments.snapshot())
        rows.push_back(describe(*instrument));
    if (rows.empty())
        rows.push_back({"No instrument is loaded",
                        model.isRunAsStandalone() ? "Load one with the command \"instrument load\"."
                                                  : "The host restores them with its project.",
                        {}});
    view.instruments.setRows(std::move(rows));

    const auto& renderer = model.getRenderer();
    const auto status = "Voices " + std::to_string(renderer.getActiveVoiceCount()) + "   |   CPU " +
                        std::to_string(renderer.getCPULoad()) + " %";
    view.title.setText(model.instanceName.get(), juce::dontSendNotification);
    view.status.setText(status, juce::dontSendNotification);
    view.message.setText(getNewestMessage(), juce::dontSendNotification);
    view.keyboard.setMidiChannel(getChannelToPlay(model));
}

void QvSamplerController::handleNoteOn(juce::MidiKeyboardState*, int channel, int note, float velocity)
{
    model.getRenderer().getMidiKeyboardState().noteOn(channel, note, velocity);
}

void QvSamplerController::handleNoteOff(juce::MidiKeyboardState*, int channel, int note, float velocity)
{
    model.getRenderer().getMidiKeyboardState().noteOff(channel, note, velocity);
}

} // namespace Sampler
