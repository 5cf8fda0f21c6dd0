// Connects the articulation map to the instance: the list, the option page of what is selected, and the options menu.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"
#include "QvFrontend/QvControllerBubblingNode.h"
#include "QvFrontend/Toolkit/Dialogs/Asking.h"

namespace Sampler
{

class QvArticulationMapItemsController;
class QvArticulationMapView;
class QvArticulationOptionsController;
class QvPolyMapPresetOptionsController;
class QvSamplerModel;

/// An option page is bound only while it is shown.
class QvArticulationMapController : public Controller,
                                    public Undoable,
                                    public QvControllerBubblingNode,
                                    private juce::AsyncUpdater
{
public:
    QvArticulationMapController(MasterController& masterController, juce::UndoManager& instanceUndoManager,
                                QvControllerBubblingNode* parentNode);
    ~QvArticulationMapController() override;

    /// Both outlive the controller. It changes nothing that is saved.
    void bind(QvArticulationMapView& mapView, QvSamplerModel& samplerModel);

private:
    void onSelectedEntryChanged();
    void adaptSwitchModeToSelection();
    void showOptionPage();
    void hideOptionPages();
    void handleAsyncUpdate() override;

    void onOptionsButton();
    void onOptionsPopupMenuClicked(int itemId);

    QvArticulationMapView* view = nullptr;
    QvSamplerModel* sampler = nullptr;
    const std::unique_ptr<QvArticulationMapItemsController> itemsController;
    const std::unique_ptr<QvArticulationOptionsController> articulationOptionsController;
    const std::unique_ptr<QvPolyMapPresetOptionsController> presetOptionsController;
    Asking optionsMenu;
};

} // namespace Sampler
