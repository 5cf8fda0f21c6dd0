// The editor's one look: its colours, its typeface, and how it draws JUCE's widgets.

#pragma once

#include "QvFrontend/Toolkit/Look/Palette.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// Dark and flat, with light menus, alerts and tooltips. Message thread only.
class QvLookAndFeel : public juce::LookAndFeel_V4
{
public:
    QvLookAndFeel();

    /// Transparent for a number that has no name.
    static juce::Colour getQvColour(QvColours colour);
    static juce::Colour getQvStyleSheetColour(QvStyleSheetColors colour);

    /// An entry of QvColorPalette, such as an instrument's colour. An index outside it gives entry 0.
    static juce::Colour getPaletteColour(int index);

    static juce::Font getQvFont(QvFont size);

    /// Use this in place of juce::Font::withPointHeight, which on Linux makes Hind 5 % too small.
    static juce::Font getFontOfPoints(float points);

    /// A soft shadow that is `shadowWidth` wide around `area` moved by (`dx`, `dy`), which is filled too.
    static void shadowFrame(juce::Graphics&, const juce::Colour&, juce::Rectangle<int> area, int shadowWidth, int dx,
                            int dy);

    /// The regular face of Hind, whatever family or style is asked for.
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
    /// The text colour that the button has for its toggle state.
    static juce::Colour getButtonTextColour(const juce::TextButton&);

    /// What drawButtonText draws, in the given colour.
    void drawCentredButtonText(juce::Graphics&, juce::TextButton&, juce::Colour);
};

} // namespace Sampler
