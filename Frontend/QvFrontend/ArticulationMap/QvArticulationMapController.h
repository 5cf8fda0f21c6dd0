// Controls the articulation map: the list of loaded instruments, the options of the selected articulation or preset,
// and the menu.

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

/// Shows the options of the selected articulation or preset. While an option page is hidden, it isn't connected to any
/// articulation or preset.
class QvArticulationMapController : public Controller,
                                    public Undoable,
                                    public QvControllerBubblingNode,
                                    private juce::AsyncUpdater
{
public:
    QvArticulationMapController(MasterController& masterController, juce::UndoManager& instanceUndoManager,
                                QvControllerBubblingNode* parentNode);
    ~QvArticulationMapController() override;

    /// `mapView` and `samplerModel` must outlive the controller.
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
