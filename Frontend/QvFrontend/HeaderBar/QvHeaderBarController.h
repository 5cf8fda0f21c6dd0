// Updates the displays in the header bar, such as the tempo, the load and the output level. Handles the changes that
// the user makes there.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"
#include "QvFrontend/HeaderBar/QvAudioMainOutput.h"
#include "QvFrontend/HeaderBar/QvTuneTempoSearch.h"
#include "QvFrontend/QvControllerBubblingNode.h"
#include "QvFrontend/Toolkit/Values/LevelSmoother.h"

#include <juce_audio_basics/juce_audio_basics.h>

namespace Sampler
{

class QvHeaderBarView;
class QvSamplerModel;

class QvHeaderBarController : public Controller,
                              public Undoable,
                              public QvControllerBubblingNode,
                              public QvTuneTempoSearch::Listener
{
public:
    /// The current load and output level, which the header bar displays.
    struct Readings
    {
        std::uint32_t cpuPercent = 0, diskPercent = 0;
        float leftDecibels = QvAudioMainOutput::lowestDecibels, rightDecibels = QvAudioMainOutput::lowestDecibels;
    };

    QvHeaderBarController(MasterController& masterController, juce::UndoManager& instanceUndoManager,
                          QvControllerBubblingNode* parentNode);
    ~QvHeaderBarController() override;

    /// Call this only once. Both arguments must outlive the controller.
    void bind(QvHeaderBarView& headerView, QvSamplerModel& samplerModel);

    /// Call this at every refresh. To make the movement smooth, the displays reach new values only after three calls.
    void showReadings(const Readings& readings);

    void tuneAdjusted(double delta) override;
    void tempoAdjusted(double delta) override;

private:
    void bindWidgets();
    void bindModel();
    void onRefresh();
    void onMasterTuneValueChanged();
    void onMasterTempoValueChanged();
    void onSyncToHostValueChanged();
    void onMasterTuneChanged();
    void onMasterTempoChanged();
    void onSyncToHostChanged();
    void setMasterTempo(double bpm);

    QvHeaderBarView* view = nullptr;
    QvSamplerModel* model = nullptr;
    juce::SmoothedValue<double> cpuLoad, diskLoad;
    LevelSmoother leftLevel, rightLevel;
};

} // namespace Sampler
