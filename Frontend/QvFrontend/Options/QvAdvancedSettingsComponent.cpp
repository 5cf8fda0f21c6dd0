/*
 * Lays out the advanced settings as one column of painted captions and one of child controls.
 * paint() draws the captions and resized() places the controls, each with its own start positions
 * but the same rowHeight, so a new row has to be added to both at the same place. Whether the shop
 * section is shown is not stored separately: initialise() changes the visibility of the address
 * fields, and both methods read it back through showsShopSettings(). Nothing here reads or writes
 * a setting; the controls are public members that other code connects.
 */
#include "QvFrontend/Options/QvAdvancedSettingsComponent.h"

#include "QvFrontend/Toolkit/Look/TextLine.h"

namespace Sampler
{

namespace
{

constexpr int rowHeight = 20;

} // namespace

QvAdvancedSettingsComponent::QvAdvancedSettingsComponent()
{
    addAndMakeVisible(closeButton);
    addLabel(versionLabel, QvColours::text);
    for (auto* address : {&startPageURLEdit, &webServiceBaseURLEdit, &approvedJavascriptBaseURLEdit})
    {
        addLabel(*address, QvColours::black);
        address->setEditable(true, true);
    }

    disableExpressionCCToggle.setLookAndFeel(&getOwnLook());
    disableExpressionCCToggle.setColour(juce::ToggleButton::textColourId, juce::Colours::black);
    getOwnLook().setColour(juce::ToggleButton::tickColourId, juce::Colours::black);
    addAndMakeVisible(disableExpressionCCToggle);

    addSpinbox(prefetchSpinbox, " pages", 0, 500, 1);
    addSpinbox(latencySpinbox, " buffers", 0, 10, 1);
    // Values snap to multiples of 256, so 400 becomes 512.
    addSpinbox(sampleCachePageCountSpinbox, " pages", 256, 32768, 256);
    addSpinbox(readerCachePageCountSpinbox, " pages", 256, 32768, 256);
    // The exponent allows pages from 2^8 = 256 to 2^16 = 65536 bytes.
    addSpinbox(readerCachePageSizeSpinbox, " pow2", 8, 16, 1);
    addLabel(readerCachePageSizeValueLabel, QvColours::black);
    readerCachePageSizeValueLabel.setJustificationType(juce::Justification::centred);
    setSize(380, 500);
}

void QvAdvancedSettingsComponent::addLabel(QvLabel& label, QvColours colour)
{
    label.setQvFont(QvFont::small);
    label.setColour(juce::Label::textColourId, getQvColour(colour));
    addAndMakeVisible(label);
}

void QvAdvancedSettingsComponent::addSpinbox(juce::Slider& box, const juce::String& suffix, double minimum,
                                             double maximum, double step)
{
    box.setLookAndFeel(&getOwnLook());
    box.setSliderStyle(juce::Slider::IncDecButtons);
    // The text box is read-only: users step through the range with the buttons instead of typing.
    box.setTextBoxStyle(juce::Slider::TextBoxLeft, true, 120, 18);
    box.setTextValueSuffix(suffix);
    box.setRange(minimum, maximum, step);
    box.setNumDecimalPlacesToDisplay(0);
    // Prevents users from changing these values by accident. A change can restart the render thread or reload all
    // patches.
    box.setScrollWheelEnabled(false);
    box.setColour(juce::Slider::textBoxTextColourId, juce::Colours::black);
    box.setColour(juce::Slider::backgroundColourId, juce::Colours::black);
    box.setColour(juce::Slider::textBoxOutlineColourId, juce::Colours::transparentBlack);
    box.setColour(juce::Slider::textBoxBackgroundColourId, getQvColour(QvColours::text));
    addAndMakeVisible(box);
}

void QvAdvancedSettingsComponent::initialise(int width, int height, bool showShopSettings)
{
    for (auto* address : {&startPageURLEdit, &webServiceBaseURLEdit, &approvedJavascriptBaseURLEdit})
        address->setVisible(showShopSettings);
    setSize(width, height);
    // setSize() calls resized() only if the size changes, but a change of visibility alone also
    // moves the toggle.
    resized();
}

void QvAdvancedSettingsComponent::paint(juce::Graphics& g)
{
    const auto drawHeading = [&](const char* text, int y) {
        drawTextLine(g, text, QvFont::large, juce::Colours::black, {20, y, 317, 15});
    };
    const auto drawCaptions = [&](std::initializer_list<const char*> texts, QvColours colour, int y)
    {
        g.setColour(getQvColour(colour));
        g.setFont(getQvFont(QvFont::normal));
        // std::exchange() returns the current y and moves it on by one row, so five captions from
        // 100 end at 180.
        for (const auto* text : texts)
            g.drawText(text, 20, std::exchange(y, y + rowHeight), 340, 13, juce::Justification::centredLeft);
    };

    g.fillAll(getQvColour(QvColours::light));
    drawHeading("Advanced Sampler Settings", 18);
    drawCaptions({"Sampler Version:"}, QvColours::text, 40);
    drawHeading("Performance Settings:", 78);
    // These captions must stay in the order of the spinboxes in resized().
    drawCaptions({"Prefetch Pages:", "Latency Buffers:", "Sample Cache Pages:", "Reader Cache Pages:",
                  "Reader Cache Page Size E20p:"},
                 QvColours::black, 100);
    if (showsShopSettings())
    {
        drawHeading("Shop Settings:", 218);
        drawCaptions({"Start Page URL:", "Web Service Base URL:", "Approved Javascript Base URL:"}, QvColours::text,
                     239);
    }
    drawHeading("Misc Settings:", showsShopSettings() ? 348 : 248);
}

void QvAdvancedSettingsComponent::resized()
{
    const auto stack =
        [x = proportionOfWidth(0.45f)](std::initializer_list<juce::Component*> rows, int y, int width, int height)
    {
        for (auto* row : rows)
            row->setBounds(x, std::exchange(y, y + rowHeight), width, height);
    };
    // Together with the 45% left margin in stack, this fills the width: 600 pixels give x = 270
    // and a width of 330.
    const int textWidth = proportionOfWidth(0.55f);
    stack({&versionLabel}, 40, textWidth, 13);
    // The sixth row, at y = 198, shows the page size in bytes and has no caption of its own.
    stack({&prefetchSpinbox, &latencySpinbox, &sampleCachePageCountSpinbox, &readerCachePageCountSpinbox,
           &readerCachePageSizeSpinbox, &readerCachePageSizeValueLabel},
          98, 150, 18);
    stack({&startPageURLEdit, &webServiceBaseURLEdit, &approvedJavascriptBaseURLEdit}, 238, textWidth, 15);
    disableExpressionCCToggle.setBounds(20, showsShopSettings() ? 370 : 268, 180, 15);
    // Leaves a margin of 20 pixels to the right of and below the button.
    closeButton.setBounds(getWidth() - 89, getHeight() - 40, 69, 20);
}

} // namespace Sampler
