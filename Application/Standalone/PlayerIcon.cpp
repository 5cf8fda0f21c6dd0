#include "Standalone/PlayerIcon.h"

#include "PlayerIconFile.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

juce::Image drawPlayerIcon()
{
    constexpr int size = 128;
    juce::Image icon(juce::Image::ARGB, size, size, true);
    juce::Graphics graphics(icon);
    juce::Drawable::createFromImageData(PlayerIconFile::veskplayer_svg, PlayerIconFile::veskplayer_svgSize)
        ->drawWithin(graphics, icon.getBounds().toFloat(), juce::RectanglePlacement::centred, 1.0f);
    return icon;
}

} // namespace Sampler
