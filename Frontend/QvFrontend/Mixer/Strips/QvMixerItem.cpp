/*
 * Extends the shared strip with load, mute and merge buttons. resized() arranges them and then
 * derives the merge icon from the button's new bounds; paintOverChildren() draws that icon on top
 * of the button. If the name plate acts as a remote control, its clicks arrive in mouseDown() and
 * are passed on to the load button.
 */
#include "QvFrontend/Mixer/Strips/QvMixerItem.h"

namespace Sampler
{

QvMixerItem::QvMixerItem(const juce::String& name, juce::Colour colour) : MixerStrip(name, colour)
{
    addSwitch(loadButton);
    addSwitch(muteButton);
    mergeButton.setLookAndFeel(&looks->mergeButton);
    addAndMakeVisible(mergeButton);
}

// A click on the button changes only its toggle state. The text and the dimming follow when this
// method is called.
void QvMixerItem::setLoaded(bool loaded)
{
    loadButton.setToggleState(loaded, juce::dontSendNotification);
    loadButton.setButtonText(loaded ? "ON" : "OFF");
    setItemColourState(loaded);
}

void QvMixerItem::setItemRemoteControlsOnOff(bool on)
{
    // The strip listens to the label's children too, since a click may land on one of them.
    if (on)
        nameLabel.addMouseListener(this, true);
    else
        nameLabel.removeMouseListener(this);
}

void QvMixerItem::mouseDown(const juce::MouseEvent& event)
{
    // The strip also receives clicks on its own background here, which must not toggle anything.
    // The notification makes the button's listeners react as they do to a real click.
    if (event.originalComponent == &nameLabel || nameLabel.isParentOf(event.originalComponent))
        loadButton.setToggleState(!loadButton.getToggleState(), juce::sendNotification);
}

void QvMixerItem::resized()
{
    using juce::FlexItem;
    juce::FlexBox meter, fader, unwrap;
    meter.flexDirection = juce::FlexBox::Direction::column;
    meter.items = {gap(11), FlexItem(levelMeter).withWidth(5).withHeight(206), gap(11)};
    fader.items = {FlexItem(volumeSlider).withWidth(45).withFlex(1), FlexItem(meter).withFlex(1)};
    unwrap.items = {FlexItem().withFlex(1), FlexItem(unwrapButton).withWidth(20).withHeight(20),
                    FlexItem().withWidth(4)};

    // The fader part takes 226 + 10 + 9 = 245 pixels and the head 124, the same as in
    // QvMixerFXItem, so that the shared widgets line up across both kinds of strip.
    layOut({gap(15), centred(loadButton, 45, 19), gap(16), centred(mergeButton, 61, 38), gap(4), gap(32)}, muteButton,
           {FlexItem(fader).withHeight(226), FlexItem(unwrap).withHeight(10), gap(9)});
    buildMergeIcon();
}

void QvMixerItem::buildMergeIcon()
{
    // For a button of 61 x 38 at the origin, the centre is (30, 19) and the corner (23, 5). The
    // icon is 14 wide and 10 high, so it ends at y = 15, above the text at the bottom.
    const auto corner = mergeButton.getBounds().getCentre().translated(-7, -mergeButton.getHeight() / 4 - 5).toFloat();
    const auto at = [corner](float x, float y) { return corner.translated(x, y); };

    mergeIconLines.clear();
    mergeIconLines.startNewSubPath(corner);
    // Two branches start at the left and meet at (7, 5), where the shaft of the arrow begins.
    for (const auto point : {at(3, 0), at(7, 5), at(3, 10), at(0, 10)})
        mergeIconLines.lineTo(point);
    mergeIconLines.startNewSubPath(at(7, 5));
    mergeIconLines.lineTo(at(11, 5));

    mergeIconHead.clear();
    mergeIconHead.addTriangle(at(12, 2), at(12, 8), at(14, 5));
}

void QvMixerItem::paintOverChildren(juce::Graphics& graphics)
{
    MixerStrip::paintOverChildren(graphics);
    // The strip draws the icon itself, so hiding the button doesn't hide it.
    if (!mergeButton.isVisible())
        return;
    graphics.setColour(QvLookAndFeel::getQvColour(mergeButton.getToggleState() ? QvColours::black : QvColours::light));
    graphics.strokePath(mergeIconLines, juce::PathStrokeType(2));
    graphics.fillPath(mergeIconHead);
}

} // namespace Sampler
