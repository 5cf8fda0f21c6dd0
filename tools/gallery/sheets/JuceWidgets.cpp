/*
 * Fills the sheet "juce-widgets" with standard JUCE widgets in the player's style. Sliders and
 * progress bars are real widgets, and alerts are real windows placed as children. Tooltips, tree
 * triangles, the frame and the resizer are painted by calling the drawing methods of the sheet,
 * which is a LookAndFeel itself.
 */
#include "QvFrontend/Toolkit/Look/SliderLooks.h"
#include "Sheet.h"

namespace Sampler::gallery
{
namespace
{

void addSliders(Sheet& sheet, const char* caption, juce::LookAndFeel& look, juce::Slider::SliderStyle style, int width,
                int height)
{
    // A JUCE slider ranges from 0 to 10 by default, so these values show both ends and a point
    // between them.
    for (const double value : {0, 4, 10})
    {
        auto& slider = sheet.add<juce::Slider>(caption, width, height, style, juce::Slider::NoTextBox);
        slider.setLookAndFeel(&look);
        slider.setValue(value, juce::dontSendNotification);
    }
}

void addTooltip(Sheet& sheet, const juce::String& text)
{
    // Only the size of the result is used. The position and the area of 1000 by 1000 pixels just
    // satisfy the method, which normally places a tooltip on a screen.
    const auto bounds = sheet.getTooltipBounds(text, {}, {1000, 1000});
    // Capturing the sheet by reference works because the sheet owns the painting, which therefore
    // can't outlive it.
    sheet.addPainting("tooltip", bounds.getWidth(), bounds.getHeight(),
                      [=, &sheet](juce::Graphics& graphics)
                      { sheet.drawTooltip(graphics, text, bounds.getWidth(), bounds.getHeight()); });
}

void addAlert(Sheet& sheet, const juce::String& message, juce::MessageBoxIconType icon, int buttons)
{
    using Alert = std::unique_ptr<juce::AlertWindow>;
    // createAlertWindow() returns a plain pointer that the caller has to delete. Keeping it in a
    // unique_ptr hands this task to the sheet.
    auto& alert = *sheet.keep<Alert>(
        sheet.createAlertWindow("Save the project?", message, "Save", "Discard", "Cancel", icon, buttons, nullptr));
    // The alert has already calculated its own size from its text and buttons, so it is placed
    // with that size instead of a fixed one.
    sheet.place(alert, "alert", alert.getWidth(), alert.getHeight());
}

void fill(Sheet& sheet)
{
    sheet.section("Sliders");
    addSliders(sheet, "QvLinearSliderLF", sheet.keep<QvLinearSliderLF>(), juce::Slider::LinearHorizontal, 120, 16);
    addSliders(sheet, "QvRotarySlider", sheet.keep<QvRotarySlider>(), juce::Slider::RotaryVerticalDrag, 34, 34);
    sheet.add<juce::Slider>("with buttons", 120, 24, juce::Slider::IncDecButtons, juce::Slider::TextBoxLeft)
        .setColour(juce::Slider::backgroundColourId, Sheet::getQvColour(QvColours::light));

    sheet.section("Progress, tooltips and frames");
    // A ProgressBar refers to a variable instead of copying its value, so the number must live as
    // long as the bar. A value outside 0 to 1, such as -1, shows the animation for unknown
    // progress.
    for (const double progress : {-1.0, 0.4})
        sheet.add<juce::ProgressBar>(juce::String(progress), 100, 20, sheet.keep<double>(progress));
    addTooltip(sheet, "Panic");
    addTooltip(sheet, "A tooltip that is too long for one line is broken into lines of about the same length.");
    sheet.addPainting("tree triangles, resizer, frame", 160, 40,
                      [&sheet](juce::Graphics& graphics)
                      {
                          graphics.fillAll(Sheet::getQvColour(QvColours::outline));
                          sheet.drawTreeviewPlusMinusBox(graphics, {30, 10, 20, 20}, {}, false, false);
                          sheet.drawTreeviewPlusMinusBox(graphics, {50, 10, 20, 20}, {}, true, false);
                          sheet.drawResizableFrame(graphics, 160, 40, juce::BorderSize(5));
                          // The resizer comes last, because the reduced clip region also applies
                          // to whatever is drawn after it.
                          graphics.reduceClipRegion(0, 0, 16, 16);
                          sheet.drawCornerResizer(graphics, 16, 16, false, false);
                      });

    sheet.section("Alerts");
    addAlert(sheet, "It has been changed.", juce::MessageBoxIconType::NoIcon, 1);
    addAlert(sheet, "It has been changed.", juce::MessageBoxIconType::QuestionIcon, 3);
    // The sentence has 40 characters including its blank, so the two long messages have 120 and
    // 360 characters, which shows how the alert grows with its text.
    addAlert(sheet, juce::String::repeatedString("It has been changed since it was saved. ", 3),
             juce::MessageBoxIconType::WarningIcon, 2);
    addAlert(sheet, juce::String::repeatedString("It has been changed since it was saved. ", 9),
             juce::MessageBoxIconType::InfoIcon, 2);
}

const SheetEntry entry("juce-widgets", fill);

} // namespace
} // namespace Sampler::gallery
