/*
 * Draws the faders, the balance sliders and the output boxes of the strips, and prepares the looks
 * and arrow images that they share. The slider methods receive the thumb's position in pixels and
 * paint in layers, so the order of the calls decides what stays visible. Colours set on a look are
 * defaults: a widget with a colour of its own, such as a switch silenced by another strip's solo,
 * overrides them.
 */
#include "QvFrontend/Mixer/Strips/StripLooks.h"

#include "QvFrontend/Toolkit/Images/Assets.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{
namespace
{

/// The labels of a fader's scale, from top to bottom. drawScale() calculates the position of each label from the number
/// that follows it.
///
/// The labels differ from the volume in the model. For example, -180 in the model stands for -100 dB, see
/// getFaderDecibels().
constexpr std::pair<const char*, int> scaleMarks[] = {
    {"6", 17}, {"3", 49}, {"0", 78}, {"-5", 120}, {"-10", 151}, {"-15", 175}, {"-20", 193}, {"-30", 213}, {"-60", 229}};

// The offset determines both the top and the height of a label's box, and the text is centred in
// it, so it ends up at about 1.5 times the offset. With a track height of 202, the mark "0" has
// the offset 78 / 1.6 = 48.75; its box starts at 46, is 52 high and centres the text at 72.
void drawScale(juce::Graphics& graphics, int left, int trackHeight)
{
    graphics.setFont(QvLookAndFeel::getFontOfPoints(9).withHorizontalScale(0.85f));
    for (const auto& [label, place] : scaleMarks)
    {
        const double offset = std::trunc(trackHeight * (place / 202.0)) / 1.6;
        graphics.drawFittedText(label, left, juce::roundToInt(offset - 3), 10, juce::roundToInt(offset + 3),
                                juce::Justification::centredRight, 1);
    }
}

const juce::Colour arrowColour(0xffcfcfcf);

} // namespace

void QvMixerVolumeSliderLF::drawLinearSlider(juce::Graphics& graphics, int x, int y, int width, int height,
                                             float position, float, float, juce::Slider::SliderStyle,
                                             juce::Slider& slider)
{
    const auto area = juce::Rectangle(x, y, width, height).toFloat();
    // Shifted to the left to make room for the scale. In an area 45 wide that starts at 0, the
    // track begins at 22.5 - 4.5 - 4 = 14 and the labels fill 35 to 45.
    const auto track = area.withSizeKeepingCentre(9, area.getHeight() + 2).translated(-4, 0);
    const float left = track.getX();
    const juce::Line edge(track.getTopLeft(), track.getBottomLeft());

    graphics.setColour(getQvColour(QvColours::window));
    // The ticks are 21 wide and are drawn before the track, which covers 9 of that. This leaves 7
    // pixels on its left and 5 on its right.
    for (float tick = track.getY(); tick < track.getBottom(); tick += 5)
        graphics.fillRect(left - 7, tick - 1, 21.0f, 2.0f);
    graphics.setColour(getQvColour(QvColours::widget));
    graphics.fillRect(track);
    graphics.setColour(slider.findColour(juce::Slider::trackColourId));
    // Fills the part from the thumb down to the bottom, as higher values are further up.
    graphics.fillRect(track.withTop(position));

    // Projects the position onto the left edge of the track. The result can't lie beyond the ends
    // of the edge.
    const auto thumb = edge.findNearestPointTo({0, position});
    graphics.setColour(getQvColour(QvColours::light));
    graphics.drawLine(edge, 2);
    graphics.drawLine({thumb, thumb.translated(17, 0)}, 1);
    graphics.setColour(getQvColour(QvColours::text));
    graphics.drawLine(edge, 1);
    drawScale(graphics, juce::roundToInt(left + 21), height);
}

void QvMixerBalanceSliderLF::drawLinearSlider(juce::Graphics& graphics, int x, int y, int width, int height,
                                              float position, float, float, juce::Slider::SliderStyle,
                                              juce::Slider& slider)
{
    const auto area = juce::Rectangle(x, y, width, height).toFloat();
    graphics.setColour(getQvColour(QvColours::light));
    graphics.drawLine(position, area.getCentreY(), position, area.getBottom(), 2);
    // The slider's track colour is used only if it is the mark colour. With any other colour, the
    // base line keeps the light colour of the thumb.
    if (const auto track = slider.findColour(juce::Slider::trackColourId); track == getMarkColour(true))
        graphics.setColour(track);
    graphics.drawLine({area.getBottomLeft(), area.getBottomRight()}, 2);

    graphics.setColour(getQvColour(QvColours::outline));
    graphics.setFont(getFontOfPoints(0.3f * area.getHeight()));
    // The numbers are fractions of the area: "L" takes the first tenth of the width and "R" the
    // last, both from 10 to 40 percent of the height. The font size is the same 30 percent.
    for (const auto& [side, start] : {std::pair("L", 0.0f), std::pair("R", 0.9f)})
        graphics.drawFittedText(side, area.getProportion<float>({start, 0.1f, 0.1f, 0.3f}).toNearestInt(),
                                juce::Justification::centred, 1);
    graphics.drawLine({area.getRelativePoint(0.5f, 0.2f), area.getCentre()}, 2);
}

QvComboBoxOutputMixerLF::QvComboBoxOutputMixerLF()
{
    setColour(juce::ComboBox::backgroundColourId, getQvColour(QvColours::transparent));
    setColour(juce::ComboBox::outlineColourId, getQvColour(QvColours::transparent));
    setColour(juce::ComboBox::textColourId, getQvColour(QvColours::text));
}

juce::Label* QvComboBoxOutputMixerLF::createComboBoxTextBox(juce::ComboBox&)
{
    // The ComboBox takes ownership of the label and deletes it.
    return new QvLabel("style");
}

void QvComboBoxOutputMixerLF::positionComboBoxText(juce::ComboBox& box, juce::Label& label)
{
    // The label covers the whole box, with no space kept for an arrow, so that the text is centred
    // on the strip.
    label.setBounds(box.getLocalBounds());
    label.setFont(getComboBoxFont(box));
    label.setJustificationType(juce::Justification::centred);
}

StripLooks::StripLooks()
    : unwrapArrowRight(Assets::createDrawable(Asset::triangle_arrow_right, arrowColour)),
      unwrapArrowLeft(Assets::createDrawable(Asset::triangle_arrow_left, arrowColour))
{
    using Button = juce::TextButton;
    switchButton.setColour(Button::buttonColourId, QvLookAndFeel::getQvColour(QvColours::divider));
    switchButton.setColour(Button::textColourOffId, getSwitchTextColour(false));
    mergeButton.setColour(Button::buttonColourId, QvLookAndFeel::getQvColour(QvColours::widget));
    // Keeps the text in the lower part of the button, because QvMixerItem draws its icon in the
    // upper part.
    mergeButton.setTextJustification(juce::Justification::centredBottom);
}

} // namespace Sampler
