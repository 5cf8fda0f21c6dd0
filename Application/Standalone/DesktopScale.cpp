#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include "Standalone/DesktopScale.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

float getDesktopScale()
{
    constexpr float ordinaryResolution = 96.0f;
    const auto* const screen = juce::Desktop::getInstance().getDisplays().getPrimaryDisplay();
    if (screen == nullptr || screen->scale > 1.0)
        return 1.0f;

    // Desktops store their scale in the X server, as the DPI value for text. For example, "Xft.dpi: 144" means 150 %.
    using namespace juce::XWindowSystemUtilities;
    auto* const display = juce::XWindowSystem::getInstance()->getDisplay();
    const ScopedXLock lock;
    const GetXProperty property(display, DefaultRootWindow(display), XA_RESOURCE_MANAGER, 0, 100'000, false, XA_STRING);
    const auto resources =
        juce::String::fromUTF8(reinterpret_cast<const char*>(property.data), static_cast<int>(property.numItems));
    const float resolution = resources.fromFirstOccurrenceOf("Xft.dpi:", false, false).getFloatValue();
    return std::max(1.0f, resolution / ordinaryResolution);
}

} // namespace Sampler
