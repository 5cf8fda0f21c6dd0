// The window of `vesk-browser`, which is embedded in the editor's window. The player itself makes no X11 calls for this
// window. Otherwise, a crash of `vesk-browser` could cause an X11 error in the player, which would end the host.

#pragma once

#include "Protocol.h"

#include <gtk/gtk.h>

namespace browser
{

class EmbeddedWindow
{
public:
    /// The window is hidden at first.
    EmbeddedWindow(unsigned long editorWindow, GtkWidget* content);

    /// Returns false if the editor's window has been closed, because this also destroys the embedded window and its
    /// content.
    bool exists() const { return window != nullptr; }

    /// Moves, shows or hides the window. Returns when the X server has done this.
    void place(const Place& place);
    /// If this window has the keyboard focus, gives the focus to the editor.
    void releaseKeyboard();

private:
    void cutHoles(const Place& place);
    bool hasKeyboard() const;

    gboolean onButtonPress(GdkEventButton* event);
    gboolean onKey(GdkEventKey* event);
    void onDestroy() { window = nullptr; }

    const unsigned long parent;
    GtkWidget* window;
};

} // namespace browser
