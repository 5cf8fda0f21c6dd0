// The column that lists the loaded instruments. Below the list, it shows the options of the selected articulation or
// preset.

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

    /// Shows the options of a preset if `preset` is true, or the options of an articulation if only `visible` is true.
    /// If both are false, hides the options.
    void setArticulationOptionsVisible(bool visible, bool preset);
    /// Shows which kind of switches the user last chose for all instruments, for example "KS" for key switches.
    void setSelectedMapping(const juce::String& text);

    void resized() override;

    // These pointers are never null.
    const std::unique_ptr<QvArticulationOptionsView> articulationOptionsView;
    const std::unique_ptr<QvPolyMapPresetOptionsView> presetOptionsView;
    const std::unique_ptr<QvArticulationMapItemsView> itemsView;
    QvArticulationMapGearButton gearButton;

private:
    QvLabel mappingLabel{" ", " "}, titleLabel{"Articulation List", "Articulation List"};
};

} // namespace Sampler
