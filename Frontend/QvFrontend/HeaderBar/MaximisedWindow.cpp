#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include "QvFrontend/HeaderBar/MaximisedWindow.h"

#include <span>

namespace Sampler
{
namespace
{

Window getHandle(const juce::ComponentPeer& window)
{
    return reinterpret_cast<Window>(window.getNativeHandle());
}

} // namespace

void setMaximised(const juce::ComponentPeer& window, bool shouldBeMaximised)
{
    juce::XWindowSystem::getInstance()->setMaximised(getHandle(window), shouldBeMaximised);
}

bool isMaximised(const juce::ComponentPeer& window)
{
    using namespace juce::XWindowSystemUtilities;
    const auto& system = *juce::XWindowSystem::getInstance();
    const ScopedXLock lock;
    const GetXProperty states(system.getDisplay(), getHandle(window), system.getAtoms().windowState, 0, 64, false,
                              XA_ATOM);
    if (!states.success || states.actualFormat != 32)
        return false;
    const std::span atoms(reinterpret_cast<const Atom*>(states.data), states.numItems);
    return std::ranges::count(atoms, Atoms::getCreating(system.getDisplay(), "_NET_WM_STATE_MAXIMIZED_VERT")) > 0;
}

} // namespace Sampler
