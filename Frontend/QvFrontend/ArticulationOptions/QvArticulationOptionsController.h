// Connects the five option pages to the selected articulation.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"

namespace Sampler
{

class QvArticulationModel;
class QvArticulationOptionsView;
class QvInstrumentModel;
class QvSamplerModel;

class QvArticulationOptionsController : public Controller, public Undoable
{
public:
    QvArticulationOptionsController(MasterController& masterController, juce::UndoManager& instanceUndoManager);
    ~QvArticulationOptionsController() override;

    /// `optionsView` must outlive the controller.
    void bindFrontend(QvArticulationOptionsView& optionsView);
    /// Keeps the articulation alive until another one is bound, or until unbindBackend() is called.
    void bindBackend(QvArticulationModel& articulation, QvInstrumentModel& instrument, QvSamplerModel& samplerModel);
    void unbindBackend();

private:
    struct Pages;

    void onRefresh();

    QvSamplerModel* sampler = nullptr;
    /// Declared before `pages`, so that the articulation is destroyed after the pages that use it.
    std::shared_ptr<QvArticulationModel> boundArticulation;
    const std::unique_ptr<Pages> pages;
};

} // namespace Sampler
