// The common look of all pages: the colours, the typeface, and the way JUCE's widgets are drawn.

#pragma once

#include "QvFrontend/Toolkit/Look/Palette.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// A dark, flat design with light menus, alerts and tooltips. Message thread only.
class QvLookAndFeel : public juce::LookAndFeel_V4
{
public:
    QvLookAndFeel();

    /// These two functions return a transparent colour if `colour` isn't one of the named values.
    static juce::Colour getQvColour(QvColours colour);
    static juce::Colour getQvStyleSheetColour(QvStyleSheetColors colour);

    /// Returns a colour from QvColorPalette, such as the colour of an instrument. If the index is out of range, returns
    /// the first colour.
    static juce::Colour getPaletteColour(int index);

    static juce::Font getQvFont(QvFont size);

    /// Use this function instead of juce::Font::withPointHeight(), which makes the Hind typeface 5 % too small on
    /// Linux.
    static juce::Font getFontOfPoints(float points);

    /// Moves `area` by (`dx`, `dy`), fills it, and draws a soft shadow of the width `shadowWidth` around it.
    static void shadowFrame(juce::Graphics&, const juce::Colour&, juce::Rectangle<int> area, int shadowWidth, int dx,
                            int dy);

    /// Always returns the regular style of the Hind typeface, which is embedded in the program. The family and the
    /// style of the font are ignored.
    juce::Typeface::Ptr getTypefaceForFont(const juce::Font&) override;

    juce::Font getTextButtonFont(juce::TextButton&, int buttonHeight) override;
    juce::Font getAlertWindowTitleFont() override;
    juce::Font getAlertWindowMessageFont() override;
    juce::Font getAlertWindowFont() override;
    juce::Font getPopupMenuFont() override;
    juce::Font getComboBoxFont(juce::ComboBox&) override;
    juce::Font getLabelFont(juce::Label&) override;
    juce::Font getSliderPopupFont(juce::Slider&) override;
    juce::Font getTabButtonFont(juce::TabBarButton&, float height) override;

    void drawButtonBackground(juce::Graphics&, juce::Button&, const juce::Colour&, bool isHighlighted,
                              bool isDown) override;
    void drawButtonText(juce::Graphics&, juce::TextButton&, bool isHighlighted, bool isDown) override;
    juce::Button* createSliderButton(juce::Slider&, bool isIncrement) override;

    juce::AlertWindow* createAlertWindow(const juce::String& title, const juce::String& message,
                                         const juce::String& button1, const juce::String& button2,
                                         const juce::String& button3, juce::MessageBoxIconType, int numButtons,
                                         juce::Component* associatedComponent) override;
    void drawAlertBox(juce::Graphics&, juce::AlertWindow&, const juce::Rectangle<int>& textArea,
                      juce::TextLayout&) override;
    int getAlertWindowButtonHeight() override;

    void drawProgressBar(juce::Graphics&, juce::ProgressBar&, int width, int height, double progress,
                         const juce::String& text) override;
    void drawTreeviewPlusMinusBox(juce::Graphics&, const juce::Rectangle<float>& area, juce::Colour background,
                                  bool isOpen, bool isMouseOver) override;

    void drawPopupMenuBackground(juce::Graphics&, int width, int height) override;
    void drawPopupMenuSectionHeader(juce::Graphics&, const juce::Rectangle<int>& area,
                                    const juce::String& name) override;
    int getPopupMenuBorderSize() override;

    juce::Rectangle<int> getTooltipBounds(const juce::String& text, juce::Point<int> screenPosition,
                                          juce::Rectangle<int> parentArea) override;
    void drawTooltip(juce::Graphics&, const juce::String& text, int width, int height) override;

    void drawCornerResizer(juce::Graphics&, int width, int height, bool isMouseOver, bool isMouseDragging) override;
    void drawResizableFrame(juce::Graphics&, int width, int height, const juce::BorderSize<int>&) override;
    void fillResizableWindowBackground(juce::Graphics&, int width, int height, const juce::BorderSize<int>&,
                                       juce::ResizableWindow&) override;
    void drawCallOutBoxBackground(juce::CallOutBox&, juce::Graphics&, const juce::Path&, juce::Image&) override;

protected:
    /// Returns the text colour for the button's current toggle state.
    static juce::Colour getButtonTextColour(const juce::TextButton&);

    /// Does the same as drawButtonText(), but with the given colour.
    void drawCentredButtonText(juce::Graphics&, juce::TextButton&, juce::Colour);
};

} // namespace Sampler
