// Prevents X11 errors in the plug-in's window from closing the host.

#pragma once

/// Ignores all errors on JUCE's current connection to the X server, if there is one. JUCE sometimes causes such errors,
/// for example when it asks about a window that has just been closed. Xlib would report them to the error handler of
/// the process, and in most hosts, this handler ends the process. Errors on other connections are still reported.
void ignoreDisplayErrors();
