#include "QvFrontend/ArticulationMap/Items/Articulation/QvArticulationItemView.h"

#include "QvFrontend/ArticulationMap/Items/ChildItemComponent.h"
#include "QvFrontend/Toolkit/Widgets/QvLabelDropdownBox.h"

namespace Sampler
{
namespace
{

/// Shows the title of an articulation, and the key, controller value, program number or MIDI channel that activates it.
/// The user can choose another key or controller value from a list.
class QvArticulationItemViewComponent : public ChildItemComponent
{
public:
    explicit QvArticulationItemViewComponent(const std::shared_ptr<QvArticulationItemState>& rowState)
        : ChildItemComponent(rowState, "ArticulationTitle"), state(*rowState)
    {
        switchDropdown.setName("Switch");
        switchDropdown.onMouseDown = [this] { disableTakenValues(); };
        switchDropdown.onChange = [this] { onValueChosen(); };
        addBox(switchDropdown);
        follow({&state.switchType}, [this] { fillDropdown(); });
        follow({&state.switchValue, &state.active, &state.visible}, [this] { refreshSwitchDisplay(); });
    }

    void resized() override
    {
        ChildItemComponent::resized();
        switchDropdown.setBounds(switchLabel.getBounds());
    }

private:
    bool hasDropdown() const
    {
        return state.switchType.equals(QvArticulationSwitchType::KEYSWITCH) ||
               state.switchType.equals(QvArticulationSwitchType::CC_SWITCH);
    }

    void fillDropdown()
    {
        switchDropdown.clear(juce::dontSendNotification);
        for (int value = 0; value < numberOfKeys && hasDropdown(); ++value)
            switchDropdown.addItem(getSwitchText(state.switchType.get(), value), value + 1);
        refreshSwitchDisplay();
    }

    void refreshSwitchDisplay()
    {
        switchLabel.setVisible(state.visible.get() && !hasDropdown());
        switchDropdown.setVisible(state.visible.get() && hasDropdown());
        switchDropdown.setTextColour(getTextColour());
        switchDropdown.setSelectedItemIndex(state.switchValue.get(), juce::dontSendNotification);
    }

    void disableTakenValues()
    {
        state.beforePopupEvents.notify();
        for (int value = 0; value < numberOfKeys; ++value)
            switchDropdown.setItemEnabled(value + 1, !state.takenSwitchValues[value]);
    }

    void onValueChosen()
    {
        if (const int value = switchDropdown.getSelectedItemIndex(); value >= 0)
            state.switchValue.set(value);
    }

    QvArticulationItemState& state;
    QvLabelDropdownBox switchDropdown;
};

} // namespace

std::unique_ptr<juce::Component> QvArticulationItemView::createActiveComponent()
{
    return std::make_unique<QvArticulationItemViewComponent>(state);
}

} // namespace Sampler
