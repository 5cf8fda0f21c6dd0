/*
 * Supplies the colours and fonts that the views and JUCE's widgets ask for. The constructor gives
 * JUCE a colour scheme and then overrides single widget colours from a table. Named colours and
 * text sizes are looked up by their enum number, with a fallback for numbers outside the table.
 * The font functions for the widgets go through getQvFont() and getFontOfPoints(), so they share
 * one typeface and one conversion from points to JUCE's font height.
 */
#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

#include "QvBackend/QvColorPalette.h"
#include "QvFrontend/Toolkit/Images/Hind.h"

namespace Sampler
{
namespace
{

// The position of an entry is its number in QvColours, so keep both in the same order:
// QvColours::row is 10 and selects 0xff242424. The first byte is the opacity.
constexpr std::array<std::uint32_t, 16> palette{
    0xffeeeeee, 0xff9b9b9b, 0xff0d0d0d, 0xff151515, 0xff181818, 0xff1c1c1c, 0xff2d2d2d, 0xff404040,
    0xff4d4d4d, 0xff000000, 0xff242424, 0xff1c1919, 0xffdbdbdb, 0x00000000, 0xff0c0c0c, 0xff5d5d5d,
};

// Ordered by the numbers of QvStyleSheetColors.
constexpr std::array<std::uint32_t, 14> accents{
    0xffecaf23, 0xff0073d7, 0xff0061b2, 0xffca2226, 0xffad1e22, 0xffc0955c, 0xff6d954a,
    0xff3f8a58, 0xff3e8976, 0xff49707a, 0xff4c597c, 0xff6e527a, 0xff984d6a, 0xff9d4b40,
};

constexpr std::array pointSizes{20.0f, 17.5f, 16.0f, 14.5f, 13.5f, 12.0f};

/// The height of the Hind typeface (ascent plus descent) at a size of one point.
constexpr float heightPerPoint = 1.601f;

// Reads a table by an enum or an integer. A negative index turns into a huge unsigned number, so
// the single comparison catches it too: -1 returns the fallback.
template <typename Table, typename Index>
constexpr auto entryOr(const Table& table, Index index, typename Table::value_type fallback)
{
    const auto position = static_cast<std::size_t>(index);
    return position < table.size() ? table[position] : fallback;
}

constexpr std::uint32_t argb(QvColours colour)
{
    return entryOr(palette, colour, 0);
}

/// The colour IDs of juce::MidiKeyboardComponent. They are repeated here, so that the toolkit doesn't have to include
/// JUCE's audio modules.
constexpr int keyboardWhiteNoteColourId = 0x1005000, keyboardBlackNoteColourId = 0x1005001;

// Pairs of a JUCE colour ID and its ARGB value. IDs that aren't listed keep the colour that JUCE
// derives from the scheme below.
constexpr std::pair<int, std::uint32_t> colourSettings[] = {
    {juce::TreeView::dragAndDropIndicatorColourId, argb(QvColours::light)},
    {juce::ResizableWindow::backgroundColourId, argb(QvColours::transparent)},
    {juce::ScrollBar::thumbColourId, 0xffaeaeae},
    {juce::ScrollBar::trackColourId, argb(QvColours::transparent)},
    {juce::ScrollBar::backgroundColourId, argb(QvColours::transparent)},
    {juce::PopupMenu::backgroundColourId, argb(QvColours::light)},
    {juce::PopupMenu::headerTextColourId, argb(QvColours::black)},
    {juce::PopupMenu::highlightedBackgroundColourId, 0xff161615},
    {juce::PopupMenu::textColourId, argb(QvColours::black)},
    {juce::PopupMenu::highlightedTextColourId, argb(QvColours::light)},
    {juce::AlertWindow::backgroundColourId, argb(QvColours::light)},
    {juce::AlertWindow::textColourId, argb(QvColours::black)},
    {juce::FileBrowserComponent::currentPathBoxTextColourId, argb(QvColours::black)},
    {juce::FileBrowserComponent::currentPathBoxArrowColourId, argb(QvColours::black)},
    {juce::FileBrowserComponent::filenameBoxTextColourId, argb(QvColours::black)},
    {juce::ProgressBar::backgroundColourId, 0xff808080},
    {juce::ProgressBar::foregroundColourId, 0xff1f1f1f},
    {juce::ListBox::textColourId, argb(QvColours::light)},
    {juce::TextButton::buttonOnColourId, argb(QvColours::light)},
    {juce::TextButton::buttonColourId, argb(QvColours::transparent)},
    {juce::TextButton::textColourOffId, argb(QvColours::light)},
    {juce::TextButton::textColourOnId, argb(QvColours::black)},
    {keyboardBlackNoteColourId, static_cast<std::uint32_t>(QvKeyboardKeyColor::ordinary)},
    {keyboardWhiteNoteColourId, static_cast<std::uint32_t>(QvKeyboardKeyColor::ordinary)},
    {juce::TooltipWindow::backgroundColourId, argb(QvColours::light)},
    {juce::TooltipWindow::outlineColourId, argb(QvColours::black)},
    {juce::TooltipWindow::textColourId, argb(QvColours::black)},
};

// JUCE identifies these colours by their position alone, so the order must stay as it is.
juce::LookAndFeel_V4::ColourScheme makeColourScheme()
{
    return {
        argb(QvColours::window),  // window background
        argb(QvColours::widget),  // widget background
        argb(QvColours::light),   // menu background
        argb(QvColours::outline), // outline
        argb(QvColours::text),    // default text
        argb(QvColours::outline), // default fill
        argb(QvColours::light),   // highlighted text
        argb(QvColours::outline), // highlighted fill
        argb(QvColours::light),   // menu text
    };
}

} // namespace

QvLookAndFeel::QvLookAndFeel() : LookAndFeel_V4(makeColourScheme())
{
    // The base class has already set its colours from the scheme. This has to run afterwards, so
    // that the table wins.
    for (const auto& [id, colour] : colourSettings)
        setColour(id, juce::Colour(colour));
}

juce::Colour QvLookAndFeel::getQvColour(QvColours colour)
{
    return juce::Colour(argb(colour));
}

juce::Colour QvLookAndFeel::getQvStyleSheetColour(QvStyleSheetColors colour)
{
    // An unknown number gives a fully transparent colour, so whatever is drawn with it is
    // invisible.
    return juce::Colour(entryOr(accents, colour, 0));
}

// Unlike the functions above, this one falls back to the first colour of the palette, so an index
// that is out of range still gives a colour from the palette.
juce::Colour QvLookAndFeel::getPaletteColour(int index)
{
    return juce::Colour(entryOr(QvColorPalette::colours, index, QvColorPalette::colours.front()));
}

juce::Font QvLookAndFeel::getQvFont(QvFont size)
{
    return getFontOfPoints(entryOr(pointSizes, size, 14.0f));
}

// JUCE measures a font by ascent plus descent and not by points. So 14.5 points become a height of
// 14.5 * 1.601, which is about 23.2.
juce::Font QvLookAndFeel::getFontOfPoints(float points)
{
    return juce::Font(Hind::getInstance()->regular).withHeight(points * heightPerPoint);
}

// The name and the style of the requested font are ignored, so a font that is made bold gets the
// regular typeface as well.
juce::Typeface::Ptr QvLookAndFeel::getTypefaceForFont(const juce::Font&)
{
    return Hind::getInstance()->regular;
}

// The text size follows the height of the button in steps: 17.5 points from 20 pixels, 16 from 15,
// 14.5 from 12, and 13.5 below that. A button of 19 pixels gets 16 points.
juce::Font QvLookAndFeel::getTextButtonFont(juce::TextButton&, int buttonHeight)
{
    if (buttonHeight >= 20)
        return getQvFont(QvFont::heading);
    if (buttonHeight >= 15)
        return getQvFont(QvFont::large);
    return getQvFont(buttonHeight >= 12 ? QvFont::normal : QvFont::small);
}

juce::Font QvLookAndFeel::getAlertWindowTitleFont()
{
    return getQvFont(QvFont::heading);
}

juce::Font QvLookAndFeel::getAlertWindowMessageFont()
{
    return getQvFont(QvFont::large);
}

juce::Font QvLookAndFeel::getAlertWindowFont()
{
    return getQvFont(QvFont::large);
}

juce::Font QvLookAndFeel::getPopupMenuFont()
{
    // The explicit height replaces the one from getQvFont(), which would be about 25.6. The result
    // is about 12.5 points.
    return getQvFont(QvFont::large).withHeight(20);
}

juce::Font QvLookAndFeel::getComboBoxFont(juce::ComboBox&)
{
    return getQvFont(QvFont::small);
}

// Ignores the font that is set on the label itself. The text is 16 points, or a height of about
// 25.6, but no higher than the label: a label of 20 pixels gets a font height of 20.
juce::Font QvLookAndFeel::getLabelFont(juce::Label& label)
{
    const auto font = getQvFont(QvFont::large);
    return font.withHeight(std::min(font.getHeight(), static_cast<float>(label.getHeight())));
}

juce::Font QvLookAndFeel::getSliderPopupFont(juce::Slider&)
{
    return getQvFont(QvFont::normal);
}

juce::Font QvLookAndFeel::getTabButtonFont(juce::TabBarButton&, float)
{
    return getQvFont(QvFont::heading);
}

} // namespace Sampler
