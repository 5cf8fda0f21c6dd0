#include "QvFrontend/ArticulationMap/Items/PolyMapPresets/QvPolyMapPresetItemView.h"

#include "QvFrontend/ArticulationMap/Items/ChildItemComponent.h"

namespace Sampler
{
namespace
{

/// The component in the row of a preset. The title has a brown background, and is bold while the preset is selected.
class QvPolyMapPresetItemViewComponent : public ChildItemComponent
{
public:
    explicit QvPolyMapPresetItemViewComponent(const std::shared_ptr<QvPolyMapPresetItemState>& rowState)
        : ChildItemComponent(rowState, "PolyMapPresetTitle"), state(*rowState)
    {
        titleLabel.setTextLeftMargin(titleMargin);
        follow({&state.visible}, [this] { switchLabel.setVisible(state.visible.get()); });
    }

    void paint(juce::Graphics& graphics) override
    {
        const auto title = titleLabel.getBounds().toFloat();
        const float textWidth = titleLabel.getFont().getStringWidthFloat(titleLabel.getText());
        graphics.setColour(juce::Colour(state.visible.get() ? 0xff58402a : 0xff3e2d1e));
        graphics.fillRoundedRectangle(title.withWidth(std::min(textWidth + 16, title.getWidth())).withTrimmedBottom(2),
                                      title.getHeight() / 2);
        if (state.selected.get() && state.visible.get())
            embolden(graphics, title.withTrimmedLeft(titleMargin));
        ChildItemComponent::paint(graphics);
    }

private:
    static constexpr float titleMargin = 4;

    /// Makes the title look bold. The editor's font has no bold style, so this draws the text a second time with a
    /// small offset.
    void embolden(juce::Graphics& graphics, juce::Rectangle<float> textArea) const
    {
        graphics.setColour(getTextColour());
        graphics.setFont(titleLabel.getFont());
        graphics.drawText(titleLabel.getText(), textArea.translated(0.6f, 0), juce::Justification::centredLeft);
    }

    const QvPolyMapPresetItemState& state;
};

} // namespace

std::unique_ptr<juce::Component> QvPolyMapPresetItemView::createActiveComponent()
{
    return std::make_unique<QvPolyMapPresetItemViewComponent>(state);
}

} // namespace Sampler
