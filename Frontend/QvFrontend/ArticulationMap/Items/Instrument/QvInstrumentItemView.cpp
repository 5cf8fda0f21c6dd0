#include "QvFrontend/ArticulationMap/Items/Instrument/QvInstrumentItemView.h"

#include "QvFrontend/ArticulationMap/Items/MapItemComponent.h"
#include "QvFrontend/Toolkit/Images/ScreenScale.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"
#include "QvFrontend/Toolkit/Widgets/QvLabelDropdownBox.h"

namespace Sampler
{
namespace
{

/// The component in the row of an instrument. Shows the MIDI channel and the name.
class QvInstrumentItemViewComponent : public MapItemComponent
{
public:
    explicit QvInstrumentItemViewComponent(const std::shared_ptr<QvInstrumentItemState>& rowState)
        : MapItemComponent(rowState), state(*rowState)
    {
        channelBox.setName("Channel");
        channelBox.addItem("Omni", 1);
        for (int channel = 1; channel <= 16; ++channel)
            channelBox.addItem(juce::String(channel).paddedLeft('0', 2), channel + 1);
        channelBox.onChange = [this] { onChannelChosen(); };
        addBox(channelBox);

        nameLabel.setTextTopMargin(1);
        nameLabel.setTextLeftMargin(1);
        addLabel(nameLabel);

        follow({&state.midiChannel, &state.omni}, [this] { showChannel(); });
        follow({&state.title, &state.selected, &state.loading}, [this] { showName(); });
    }

    void resized() override
    {
        auto row = getLocalBounds();
        channelBox.setBounds(row.removeFromLeft(34));
        nameLabel.setBounds(row);
    }

private:
    void showChannel()
    {
        channelBox.setSelectedItemIndex(state.omni.get() ? 0 : state.midiChannel.get(), juce::dontSendNotification);
    }

    void onChannelChosen()
    {
        const int channel = channelBox.getSelectedItemIndex();
        if (channel > 0)
            state.midiChannel.set(channel);
        state.omni.set(channel == 0);
    }

    void showName()
    {
        const auto colour = state.selected.get() && !state.loading.get() ? brightText : dimText;
        channelBox.setTextColour(colour);
        nameLabel.setColour(juce::Label::textColourId, colour);
        nameLabel.setText(state.title.get(), juce::dontSendNotification);
    }

    juce::PopupMenu createContextMenu() const override
    {
        using enum QvInstrumentItemState::MenuItem;
        using enum QvArticulationSwitchType;
        const auto type = state.switchType.get();
        juce::PopupMenu items;
        items.addItem(useKeySwitches, "Use Key Switches", type != KEYSWITCH);
        items.addItem(useCCSwitches, "Use CC Switches", type != CC_SWITCH);
        items.addItem(useProgramChanges, "Use Program Change Switches", type != PC_SWITCH);
        items.addItem(transposeUp, "Transpose Up");
        items.addItem(transposeDown, "Transpose Down");
        items.addSeparator();
        items.addItem(remove, "Remove");
        return items;
    }

    juce::Image createDragImage() override { return createComponentSnapshot(getLocalBounds(), true, getScreenScale()); }

    QvInstrumentItemState& state;
    QvLabelDropdownBox channelBox;
    QvLabel nameLabel{"InstrumentName"};
};

} // namespace

QvInstrumentItemView::QvInstrumentItemView()
    : MapItemView({DragAndDropDataType::articulation, DragAndDropDataType::polyMapPreset,
                   DragAndDropDataType::libraryInstrument, DragAndDropDataType::libraryArticulations})
{
    setOpen(true);
}

void QvInstrumentItemView::setLoadingBarVisible(bool visible, double progress)
{
    if (!visible)
        loadingBar.reset();
    else if (!loadingBar)
        loadingBar.emplace([this] { repaintItem(); });

    if (loadingBar)
        loadingBar->setProgress(progress);
    if (state->loading.set(visible))
        repaintItem();
}

bool QvInstrumentItemView::isReplacedBy(const DragDetails& details) const
{
    const auto dragged = readDragDescription(details.description);
    return dragged && dragged->type == DragAndDropDataType::libraryInstrument;
}

std::unique_ptr<juce::Component> QvInstrumentItemView::createItemComponent()
{
    return std::make_unique<QvInstrumentItemViewComponent>(state);
}

void QvInstrumentItemView::paintItem(juce::Graphics& graphics, int width, int height)
{
    if (loadingBar)
        loadingBar->paint(graphics, static_cast<float>(width), static_cast<float>(height));
}

void QvInstrumentItemView::paintOpenCloseButton(juce::Graphics& graphics, const juce::Rectangle<float>& area,
                                                juce::Colour, bool)
{
    const auto colour = QvLookAndFeel::getPaletteColour(state->colour.get());
    graphics.setColour(loadingBar ? QvLookAndFeel::getQvColour(QvColours::silver)
                       : isOpen() ? colour.brighter(0.2f)
                                  : colour);
    graphics.fillRect(juce::BorderSize<float>(1, 5, 3, 7).subtractedFrom(area));
}

} // namespace Sampler
