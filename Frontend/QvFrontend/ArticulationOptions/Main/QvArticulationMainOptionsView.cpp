/*
 * Adds the controls and arranges them in two groups, one in each half of the page. Many positions
 * in resized() are derived from controls placed just before, so the order of the statements
 * matters.
 */
#include "QvFrontend/ArticulationOptions/Main/QvArticulationMainOptionsView.h"

namespace Sampler
{

QvArticulationMainOptionsView::QvArticulationMainOptionsView() : OptionPage("MainOptions", Halves::divided)
{
    purgeButton.setColour(juce::TextButton::buttonOnColourId, juce::Colours::red);
    releaseVolumeSlider.setRange(-180.0, 12.0);
    addAllVisible({&volumeKnob, &purgeButton, &legatoButton, &xfadeButton, &releasesButton, &releaseVolumeLabel,
                   &releaseVolumeSlider, &ccButton, &sustainPedalButton});
    // Starts hidden, because it covers the same area as the sustain pedal button. The controller
    // decides which one is visible.
    addChildComponent(autoSustainButton);
}

void QvArticulationMainOptionsView::resized()
{
    constexpr int gap = 3;
    const auto width = static_cast<float>(getWidth());
    const juce::Rectangle button(0, proportionOfHeight(0.1007752f), 57, 21);

    // Centres the pair of buttons roughly in the left half: at a width of 400, they cover 41 to 98
    // and 103 to 160.
    purgeButton.setBounds(button.withX(static_cast<int>(width * 0.25f - 58.5f)));
    releasesButton.setBounds(button.withX(purgeButton.getRight() + proportionOfWidth(0.011952192f)));
    volumeKnob.setBounds(juce::Rectangle(100, 100).withCentre({getWidth() / 4, proportionOfHeight(0.30658916f) + 48}));

    legatoButton.setBounds(button.withX(getWidth() / 2 + dividerWidth + static_cast<int>(width * 0.25f - 57.0f)));
    ccButton.setBounds(button.withX(legatoButton.getRight() + gap));
    xfadeButton.setBounds(ccButton.getBounds().withY(button.getBottom() + gap));
    // Spans both buttons above: 57 + 3 + 57 = 117 pixels.
    for (auto* sustainButton : {&sustainPedalButton, &autoSustainButton})
        sustainButton->setBounds(legatoButton.getBounds().withRight(ccButton.getRight()).withY(volumeKnob.getY() + 27));
}

} // namespace Sampler
