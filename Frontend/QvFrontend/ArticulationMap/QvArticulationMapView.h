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

    /// If `preset` is true, shows the options of a preset. Otherwise shows the options of an articulation if `visible`
    /// is true.
    void setArticulationOptionsVisible(bool visible, bool preset);
    /// Shows how the instruments were remapped last, for example "KS" for key switches.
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
