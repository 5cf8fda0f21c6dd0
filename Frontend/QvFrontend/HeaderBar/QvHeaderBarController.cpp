#include "QvFrontend/HeaderBar/QvHeaderBarController.h"

#include "ExtendedEngine.h"
#include "QvBackend/Processing/Preloading/QvPreloaderModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvBackend/Sampler/Rendering/QvRendererModel.h"
#include "QvBackend/User/QvUserContextModel.h"
#include "QvFrontend/HeaderBar/QvHeaderBarView.h"
#include "QvFrontend/Toolkit/Values/ValueText.h"

namespace Sampler
{
namespace
{

constexpr int smoothingSteps = 3;

double limitTune(double hz)
{
    return std::clamp(hz, 1.0, 1000.0);
}

double stepTowards(juce::SmoothedValue<double>& smoothed, double target)
{
    smoothed.setTargetValue(target);
    return smoothed.getNextValue();
}

std::optional<double> readNumber(const juce::Label& label)
{
    return parseNumber(label.getText().toStdString());
}

/// Shows the value as an integer. A value halfway between two integers is rounded to the even one, so 96.5 becomes 96.
void showNumber(juce::Label& label, double value, const char* unit)
{
    label.setText(std::to_string(std::llrint(value)) + unit, juce::dontSendNotification);
}

} // namespace

QvHeaderBarController::QvHeaderBarController(MasterController& masterController, juce::UndoManager& instanceUndoManager,
                                             QvControllerBubblingNode* parentNode)
    : Controller(masterController), Undoable(instanceUndoManager), QvControllerBubblingNode(parentNode)
{
    cpuLoad.reset(smoothingSteps);
    diskLoad.reset(smoothingSteps);
}

QvHeaderBarController::~QvHeaderBarController()
{
    if (view != nullptr)
        view->tuneTempoSearch.removeListener(this);
}

void QvHeaderBarController::bind(QvHeaderBarView& headerView, QvSamplerModel& samplerModel)
{
    view = &headerView;
    model = &samplerModel;
    view->setStandalone(model->isRunAsStandalone());
    view->tuneTempoSearch.addListener(this);
    view->userNameButton.setButtonText(QvUserContextModel::getInstance().getFirstName());
    addRefreshListener([this] { onRefresh(); });
    bindWidgets();
    bindModel();
    onRefresh();
}

void QvHeaderBarController::bindWidgets()
{
    auto& block = view->tuneTempoSearch;
    auto& name = view->instanceNameLabel;
    addComponentSubmitListener(block.searchBox.editor, [this, &block] { onSearch(block.searchBox.getSearchQuery()); });
    addComponentChangeListener(name, [this, &name] { model->instanceName.set(name.getText().toStdString()); });
    addComponentChangeListener(block.tuneLabel, [this] { onMasterTuneValueChanged(); });
    addComponentChangeListener(block.tempoLabel, [this] { onMasterTempoValueChanged(); });
    addComponentChangeListener(block.syncToHostButton, [this] { onSyncToHostValueChanged(); });
    addComponentChangeListener(view->panicButton, [this] { model->getRenderer().panic(); });
}

void QvHeaderBarController::bindModel()
{
    const auto onInstanceNameChanged = [this] { view->showInstanceName(model->instanceName.get()); };
    const auto onHostMasterTempoChanged = [this]
    { showNumber(view->tuneTempoSearch.hostTempoLabel, model->hostMasterTempo.get(), " BPM"); };

    addModelChangeHandler(model->instanceName, onInstanceNameChanged, true);
    addModelChangeHandler(model->masterTune, &QvHeaderBarController::onMasterTuneChanged, true);
    addModelChangeHandler(model->masterTempo, &QvHeaderBarController::onMasterTempoChanged, true);
    addModelChangeHandler(model->hostMasterTempo, onHostMasterTempoChanged, true);
    addModelChangeHandler(model->syncToHost, &QvHeaderBarController::onSyncToHostChanged, true);
}

void QvHeaderBarController::onRefresh()
{
    const auto& renderer = model->getRenderer();
    showReadings({renderer.getCPULoad(), renderer.getDiskLoad(), renderer.getVolumeLevelForChannel(0),
                  renderer.getVolumeLevelForChannel(1)});
    view->voicesRam.setVoices(renderer.getActiveVoiceCount(), renderer.isBypassing());
    // Ask the engine itself for the allocated memory. The renderer has a copy of this value, but updates it only while
    // audio is running, and samples are also preloaded without audio.
    view->voicesRam.setRam(renderer.getEngine().getAllocatedMemory(), model->getPreloader().isPreloading());
}

void QvHeaderBarController::showReadings(const Readings& readings)
{
    view->loadDisplay.setCPULoad(stepTowards(cpuLoad, readings.cpuPercent / 100.0));
    view->loadDisplay.setDiskLoad(stepTowards(diskLoad, readings.diskPercent / 100.0));
    view->outputMeter.setLeftChannelLevel(leftLevel.getNextForDecibels(readings.leftDecibels));
    view->outputMeter.setRightChannelLevel(rightLevel.getNextForDecibels(readings.rightDecibels));
}

// Always update the label at the end. If the value of the model hasn't changed, the model doesn't notify this
// controller, and the label would keep the text that the user has typed.
void QvHeaderBarController::onMasterTuneValueChanged()
{
    if (const auto hz = readNumber(view->tuneTempoSearch.tuneLabel))
        model->doSetMasterTune(std::round(limitTune(*hz)));
    onMasterTuneChanged();
}

void QvHeaderBarController::onMasterTempoValueChanged()
{
    if (const auto bpm = readNumber(view->tuneTempoSearch.tempoLabel))
        setMasterTempo(*bpm);
    onMasterTempoChanged();
}

void QvHeaderBarController::onSyncToHostValueChanged()
{
    // In the stand-alone player, the user can only switch the synchronisation off. It can be on if the project was
    // saved in a plug-in.
    model->setSyncToHost(!model->isRunAsStandalone() && view->tuneTempoSearch.syncToHostButton.getToggleState());
    onSyncToHostChanged();
}

void QvHeaderBarController::onMasterTuneChanged()
{
    showNumber(view->tuneTempoSearch.tuneLabel, model->masterTune.get(), "Hz");
}

void QvHeaderBarController::onMasterTempoChanged()
{
    showNumber(view->tuneTempoSearch.tempoLabel, model->masterTempo.get(), " BPM");
}

void QvHeaderBarController::onSyncToHostChanged()
{
    view->tuneTempoSearch.showSyncToHost(model->syncToHost.get());
}

void QvHeaderBarController::tuneAdjusted(double delta)
{
    model->doSetMasterTune(limitTune(model->masterTune.get() + delta));
}

void QvHeaderBarController::tempoAdjusted(double delta)
{
    setMasterTempo(model->masterTempo.get() + delta);
}

void QvHeaderBarController::setMasterTempo(double bpm)
{
    model->masterTempo.set(std::clamp(bpm, 1.0, 500.0));
    model->sendMasterTempoChangeEvent();
}

} // namespace Sampler
