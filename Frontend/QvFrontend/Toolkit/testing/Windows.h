// For tests: what a Screen does with all windows of the process. Part of it is a window manager's work.

#pragma once

#include "QvFrontend/Toolkit/testing/Finding.h"

namespace test
{

/// From the back to the front.
Components getVisibleWindows();
/// Component::isShowing() without its question to the X server.
bool isVisibleInWindow(const juce::Component* component);
juce::Component* findInnermostMenu();
bool isModalOpen();
bool isDragAndDropActive();

/// When no window has the focus, the foremost dialog gets it, or else the fallback. Menus close without it.
void keepFocus(juce::ComponentPeer* fallback);
/// A tooltip's window would take the click that is meant for what it covers.
void hideTooltips();

/// Also those that they post in turn.
void runPostedMessages();
void paintWindows();

/// An area of the desktop with these windows on it.
juce::Image photograph(const Components& windows, juce::Rectangle<int> area);

} // namespace test
