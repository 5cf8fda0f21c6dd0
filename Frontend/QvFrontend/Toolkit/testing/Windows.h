// Functions that the test class `Screen` uses to find the windows of this process, to paint them, and to give them the
// keyboard focus.

#pragma once

#include "QvFrontend/Toolkit/testing/Finding.h"

namespace test
{

/// Returns the visible windows of this process, sorted from back to front.
Components getVisibleWindows();
/// Like juce::Component::isShowing(), but doesn't have to ask the X server. Returns false if `component` is null.
bool isVisibleInWindow(const juce::Component* component);
juce::Component* findInnermostMenu();
bool isModalOpen();
bool isDragAndDropActive();

/// If no window has the keyboard focus, gives it to the dialog in front, or to `fallback` if there is no dialog. This
/// is necessary because menus close if no window has the focus.
void keepFocus(juce::ComponentPeer* fallback);
/// Call this before a click. Otherwise the window of a tooltip could receive the click.
void hideTooltips();

/// Handles all posted messages, including those that are posted in the meantime.
void runPostedMessages();
void paintWindows();

/// Returns an image of this area of the desktop, on which only these windows are visible.
juce::Image takeScreenshot(const Components& windows, juce::Rectangle<int> area);

} // namespace test
