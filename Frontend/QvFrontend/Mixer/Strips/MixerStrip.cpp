/*
 * Sets up the widgets that the strips share, stacks them in a column and draws the name and the
 * unwrap arrow by hand. A derived class adds its own buttons and boxes through addSwitch() and
 * addChoice(), then calls layOut() from its resized(), passing in the parts that differ. The full
 * colour stays in itemColour, while showColour() passes either that or a dimmed copy to the
 * widgets. The arrow is painted behind the child widgets and the name in front of them.
 */
#include "QvFrontend/Mixer/Strips/MixerStrip.h"

#include "QvFrontend/Toolkit/Values/LevelSmoother.h"

namespace Sampler
{
namespace
{

const juce::Colour separatorColour(0xff2f2f2f);

// Halves each channel with integer division, so 255 becomes 127, then cuts the saturation to 30
// percent. Alpha is kept, so a dimmed strip is no more transparent than a normal one.
juce::Colour dimmed(juce::Colour colour)
{
    const auto half = [](juce::uint8 level) { return static_cast<juce::uint8>(level / 2); };
    return juce::Colour(half(colour.getRed()), half(colour.getGreen()), half(colour.getBlue()), colour.getAlpha())
        .withMultipliedSaturation(0.3f);
}

juce::FlexItem margin(float width)
{
    return juce::FlexItem().withWidth(width);
}

} // namespace

MixerStrip::MixerStrip(const juce::String& name, juce::Colour colour)
    : Component(name),
      levelMeter(true, LevelSmoother::meterBottom, 0),
      nameLabel("ItemName", name),
      verticalSeparator(separatorColour),
      horizontalSeparator(separatorColour)
{
    balanceSlider.setLookAndFeel(&looks->balanceSlider);
    volumeSlider.setLookAndFeel(&looks->volumeSlider);
    levelMeter.setValue(LevelSmoother::meterBottom);

    unwrapButton.setClickingTogglesState(true);
    // Both button colours are transparent because paint() draws the arrow underneath the button.
    // An opaque button would cover it.
    for (const int id : {juce::TextButton::buttonColourId, juce::TextButton::buttonOnColourId})
        unwrapButton.setColour(id, QvLookAndFeel::getQvColour(QvColours::transparent));

    nameLabel.setJustificationType(juce::Justification::centred);
    nameLabel.setTextLeftMargin(2);
    nameLabel.setQvFont(QvFont::tiny);
    nameLabel.setColour(juce::Label::textColourId, QvLookAndFeel::getQvColour(QvColours::light));
    setItemColour(colour);

    addSwitch(soloButton);
    for (auto* child : std::initializer_list<Component*>{&balanceSlider, &levelMeter, &volumeSlider, &unwrapButton,
                                                         &nameLabel, &verticalSeparator, &horizontalSeparator})
        addAndMakeVisible(child);
    addChoice(outputComboBox);
}

void MixerStrip::addSwitch(juce::TextButton& button)
{
    button.setClickingTogglesState(true);
    button.setLookAndFeel(&looks->switchButton);
    addAndMakeVisible(button);
}

void MixerStrip::addChoice(QvComboBox& box)
{
    box.setLookAndFeel(&looks->comboBox);
    addAndMakeVisible(box);
}

void MixerStrip::setItemName(const juce::String& name)
{
    itemName = name;
    setName(name);
    // The label stays empty because paintOverChildren() draws itemName in its place; a text here
    // would show up twice. The explicit repaint is needed because setting an already empty text
    // changes nothing on the screen.
    nameLabel.setText({}, juce::dontSendNotification);
    nameLabel.repaint();
}

void MixerStrip::setItemColour(juce::Colour colour)
{
    itemColour = colour;
    showColour(colour);
}

void MixerStrip::setItemColourState(bool on)
{
    // Dimming starts from the stored colour, not from the one on show, so repeated calls with
    // false don't darken the strip further.
    showColour(on ? itemColour : dimmed(itemColour));
}

void MixerStrip::showColour(juce::Colour colour)
{
    nameLabel.setColour(juce::Label::backgroundColourId, colour);
    volumeSlider.setColour(juce::Slider::trackColourId, colour);
}

juce::FlexItem MixerStrip::centred(juce::Component& widget, float width, float height)
{
    return juce::FlexItem(widget).withWidth(width).withHeight(height).withAlignSelf(juce::FlexItem::AlignSelf::center);
}

void MixerStrip::layOut(const Items& head, juce::Component& secondSwitch, const Items& fader)
{
    using juce::FlexItem;
    // The items of the column point to the nested boxes `switches` and `name`, so these must live
    // until performLayout() has run.
    juce::FlexBox switches, name, column;
    switches.items = {margin(5), centred(soloButton, 24, 15),   margin(7), FlexItem(verticalSeparator).withWidth(2),
                      margin(7), centred(secondSwitch, 24, 15), margin(5)};
    name.items = {margin(3), FlexItem(nameLabel).withFlex(1), margin(3)};

    column.flexDirection = juce::FlexBox::Direction::column;
    column.items = head;
    // This block takes 4 + 31 + 6 + 28 + 2 + 12 = 83 pixels. QvMixerFXItem relies on the last four
    // numbers when it places its fader below the balance slider.
    column.items.addArray({gap(4), centred(balanceSlider, 66, 31), gap(6), FlexItem(switches).withHeight(28),
                           centred(horizontalSeparator, 68, 2), gap(12)});
    column.items.addArray(fader);
    column.items.addArray({FlexItem(name).withHeight(35), FlexItem(outputComboBox).withFlex(1)});
    // The leftmost pixel column stays free for the separating line that paint() draws.
    column.performLayout(getLocalBounds().withTrimmedLeft(1));
}

void MixerStrip::paint(juce::Graphics& graphics)
{
    // A strip without an unwrap button gets neither the line at its left edge nor the arrow.
    if (!unwrapButton.isVisible())
        return;
    graphics.setColour(juce::Colour(0xff222222));
    graphics.fillRect(0, 0, 1, getHeight());

    const auto& arrow = unwrapButton.getToggleState() ? looks->unwrapArrowLeft : looks->unwrapArrowRight;
    const auto square = juce::Rectangle(6, 6) + unwrapButton.getBounds().getCentre().translated(-2, -2);
    arrow->drawWithin(graphics, square.toFloat(), juce::RectanglePlacement::fillDestination, 1);
}

void MixerStrip::paintOverChildren(juce::Graphics& graphics)
{
    graphics.setColour(QvLookAndFeel::getQvColour(QvColours::light));
    graphics.setFont(QvLookAndFeel::getQvFont(QvFont::tiny));
    // Drawn after the children, so that the name lies on top of the label's background. The text
    // may be squeezed to 80 percent of its width to fit.
    graphics.drawFittedText(itemName, nameLabel.getBounds().reduced(1), juce::Justification::centred, 2, 0.8f);
}

} // namespace Sampler
