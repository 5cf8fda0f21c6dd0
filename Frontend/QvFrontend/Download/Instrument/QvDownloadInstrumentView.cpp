/*
 * Paints the row by hand around two child components, a cancel button and a progress bar. paint()
 * draws the title, the icon and the microphone positions beneath them, and paintOverChildren()
 * adds the status text and the cross on top, where the children can't cover them. The text setters
 * store their values and request a repaint, so the drawing code reads nothing but members.
 */
#include "QvFrontend/Download/Instrument/QvDownloadInstrumentView.h"

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{
namespace
{

// Also the left edge of the progress bar. The microphone icon starts at the same x, but with
// literal coordinates, so it doesn't follow a change here.
constexpr int titleWidth = 221;

void drawMicrophone(juce::Graphics& graphics)
{
    juce::Path icon;
    icon.addRoundedRectangle(223, 8, 4, 8, 2.5f);
    icon.startNewSubPath(221, 16);
    icon.quadraticTo(225, 21, 229, 16);
    icon.startNewSubPath(225, 18);
    icon.lineTo(225, 22);
    icon.startNewSubPath(221, 22);
    icon.lineTo(229, 22);
    graphics.strokePath(icon, juce::PathStrokeType(1));
}

void drawCross(juce::Graphics& graphics, juce::Rectangle<float> box)
{
    // The proportions scale with the box. The button's 12 pixels give a unit of about 0.41, and so
    // a cross about 4.6 pixels wide.
    const float unit = box.getWidth() / 29;
    graphics.setColour(QvLookAndFeel::getQvColour(QvColours::light));
    graphics.fillRoundedRectangle(box, 5.5f * unit);

    const auto cross = box.reduced(9 * unit);
    graphics.setColour(QvLookAndFeel::getQvColour(QvColours::warmPanel));
    graphics.drawLine({cross.getTopLeft(), cross.getBottomRight()}, 2);
    graphics.drawLine({cross.getBottomLeft(), cross.getTopRight()}, 2);
}

} // namespace

QvDownloadInstrumentView::QvDownloadInstrumentView() : Component("QvDownloadInstrumentView")
{
    cancelButton.setButtonText({});
    cancelButton.setColour(juce::TextButton::buttonColourId, juce::Colour(0x05000000));
    addAndMakeVisible(cancelButton);

    progressBar.setColour(juce::ProgressBar::backgroundColourId, juce::Colours::black);
    progressBar.setColour(juce::ProgressBar::foregroundColourId, juce::Colour(0xff58402a));
    // Unlike the button, the bar starts hidden.
    addChildComponent(progressBar);
}

void QvDownloadInstrumentView::setTitles(const juce::String& instrument, const juce::StringArray& micPositions)
{
    if (title == instrument && micPositionTitles == micPositions)
        return;
    title = instrument;
    micPositionTitles = micPositions;
    repaint();
}

void QvDownloadInstrumentView::setStatusText(const juce::String& text)
{
    if (std::exchange(statusText, text) != text)
        repaint();
}

void QvDownloadInstrumentView::resized()
{
    cancelButton.setBounds(getWidth() - 41, 30, 12, 12);
    // The bar ends 56 pixels before the right edge, which leaves a gap of 15 pixels to the button.
    progressBar.setBounds(titleWidth, 31, getWidth() - 277, 11);
}

void QvDownloadInstrumentView::paint(juce::Graphics& graphics)
{
    graphics.setFont(QvLookAndFeel::getQvFont(QvFont::normal));
    graphics.setColour(QvLookAndFeel::getQvColour(QvColours::light));
    drawTitle(graphics);

    graphics.setColour(juce::Colour(0xff646464));
    drawMicrophone(graphics);
    drawMicPositionTitles(graphics);

    graphics.setColour(juce::Colour(0xff282828));
    graphics.fillRect(0, getHeight() - 1, getWidth(), 1);
}

void QvDownloadInstrumentView::drawTitle(juce::Graphics& graphics) const
{
    // A short title sits on one line, level with the bar. A longer one is wrapped, and starts
    // higher to make room.
    if (graphics.getCurrentFont().getStringWidth(title) < titleWidth)
        graphics.drawText(title, 0, 30, titleWidth, 12, juce::Justification::centredLeft);
    else
        graphics.drawMultiLineText(title, 0, 20, titleWidth);
}

void QvDownloadInstrumentView::drawMicPositionTitles(juce::Graphics& graphics) const
{
    int x = 240;
    for (const auto& entry : micPositionTitles)
    {
        // A text is up to 70 pixels wide, so it ends at least 10 pixels before the right edge. The
        // first one that would start too far right becomes an ellipsis and ends the list.
        const bool fits = x <= getWidth() - 80;
        graphics.drawText(fits ? entry : ". . .", x, 15, 70, 6, juce::Justification::centredLeft);
        if (!fits)
            return;
        x += graphics.getCurrentFont().getStringWidth(entry) + 20;
    }
}

void QvDownloadInstrumentView::paintOverChildren(juce::Graphics& graphics)
{
    graphics.setFont(QvLookAndFeel::getQvFont(QvFont::tiny));
    graphics.setColour(QvLookAndFeel::getQvColour(QvColours::light));
    graphics.drawText(statusText, progressBar.getBounds().translated(0, progressBar.isVisible() ? 7 : 0),
                      juce::Justification::centred, true);
    drawCross(graphics, cancelButton.getBounds().toFloat());
}

} // namespace Sampler
