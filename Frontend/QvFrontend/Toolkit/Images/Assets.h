// Every image of the user interface. All are drawn from shapes, so they are sharp at any scale.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// The comments give the size of each image in pixels. createDrawable() can replace the colour of black images.
enum class Asset
{
    // Black and tiny: 2.788 x 2.466 for the arrows up and down, and 2.466 x 2.788 for the others.
    triangle_arrow_up,
    triangle_arrow_down,
    triangle_arrow_left,
    triangle_arrow_right,

    logo,           ///< 159 x 56
    userSymbol,     ///< 17 x 19
    saveLoadButton, ///< 19 x 19
    panicButton,    ///< 18 x 18

    // The buttons in the title bar of the window, 39 x 27.
    minimizeOffWin,
    minimizeOnWin,
    maximiseOffWin,
    maximiseOnWin,
    backtonormalOff,
    backtonormalOn,
    closeOffWin,
    closeOnWin,

    // 13 x 13
    metronome_sync,
    metronome_syncOver,
    metronome_syncOn,

    majorTuningSymbal, ///< 4 x 20
    tempoSymbol,       ///< 12 x 15
    search_glass,      ///< 14 x 14
    settings_icon,     ///< 16 x 16, black
    arrowLeft,         ///< 61 x 39
    arrowRight,        ///< 61 x 39
    qv_addcollection,  ///< 145 x 28
    folder,            ///< 133 x 100, white
    microphone,        ///< 7 x 17

    // 52 x 52
    recheckButtonIconNormal,
    recheckButtonIconOver,
    recheckButtonIconOn,

    // Black, 12 x 9.
    keyboard_scroll_left_arrow,
    keyboard_scroll_right_arrow,

    wheel,           ///< 128 frames of 20 x 212, one below the other. Frame i shows the value 127 - i
    qv_wheeloverlay, ///< 10 x 79
    qv_background,   ///< 1380 x 840
};

namespace Assets
{

inline constexpr int count = static_cast<int>(Asset::qv_background) + 1;

/// Returns a drawable with the original size of the image. Prefer it to getImage(), because a drawable is sharp at any
/// scale.
std::unique_ptr<juce::Drawable> createDrawable(Asset asset);

/// Does the same, but replaces black with `colour`.
std::unique_ptr<juce::Drawable> createDrawable(Asset asset, juce::Colour colour);

/// Returns an image that is `scale` times as large as the original size. The image is shared, so don't draw into it.
juce::Image getImage(Asset asset, int scale = 1);

} // namespace Assets

} // namespace Sampler
