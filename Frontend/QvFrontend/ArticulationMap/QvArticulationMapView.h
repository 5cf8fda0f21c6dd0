// The column beside the pages that lists what is loaded, with the options of the selected entry below.

#pragma once

#include "QvFrontend/ArticulationMap/QvArticulationMapGearButton.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

class QvArticulationMapItemsView;
class QvArticulationOptionsView;
class QvPolyMapPresetOptionsView;

class QvArticulationMapView : public juce::Component
{
public:
    QvArticulationMapView();
    ~QvArticulationMapView() override;

    /// With `preset` the preset's page is shown, else the articulation's if `visible`, else none.
    void setArticulationOptionsVisible(bool visible, bool preset);
    /// Names the remapping that was chosen last.
    void setSelectedMapping(const juce::String& text);

    void resized() override;

    // Never null.
    const std::unique_ptr<QvArticulationOptionsView> articulationOptionsView;
    const std::unique_ptr<QvPolyMapPresetOptionsView> presetOptionsView;
    const std::unique_ptr<QvArticulationMapItemsView> itemsView;
    QvArticulationMapGearButton gearButton;

private:
    QvLabel mappingLabel{" ", " "}, titleLabel{"Articulation List", "Articulation List"};
};

} // namespace Sampler
