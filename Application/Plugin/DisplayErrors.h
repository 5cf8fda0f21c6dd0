// Keeps the X errors of the plug-in's own requests from the host.

#pragma once

/// For JUCE's present connection to the X server, if it has one. A window may be gone by the time that JUCE asks about
/// it, and without a window manager JUCE uses atoms that don't exist. Xlib tells each error to one handler in the whole
/// process, and that of most hosts ends them. Errors of other connections still go there.
void dropDisplayErrors();
