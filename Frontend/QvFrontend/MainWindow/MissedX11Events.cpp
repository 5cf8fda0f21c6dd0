#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include "QvFrontend/MainWindow/MissedX11Events.h"

#include <juce_events/native/juce_linux_EventLoopInternal.h>
#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{
namespace
{

constexpr int intervalMs = 50;

} // namespace

MissedX11Events::MissedX11Events()
{
    startTimer(intervalMs);
}

MissedX11Events::~MissedX11Events()
{
    stopTimer();
}

void MissedX11Events::timerCallback()
{
    const auto* system = juce::XWindowSystem::getInstanceWithoutCreating();
    auto* display = system != nullptr ? system->getDisplay() : nullptr;
    if (display == nullptr)
        return;

    // invokeEventLoopCallbackForFd() may close the editor, which destroys this object. So don't access any members
    // after this call.
    const auto& xlib = *juce::X11Symbols::getInstance();
    if (xlib.xEventsQueued(display, QueuedAlready) > 0)
        juce::LinuxEventLoopInternal::invokeEventLoopCallbackForFd(xlib.xConnectionNumber(display));
}

} // namespace Sampler
