// The program's window, which makes itself a child of the editor's. Every X call on it is made here: in the player,
// one that came after this program's death would end the host.

#pragma once

#include "Protocol.h"

#include <gtk/gtk.h>

namespace browser
{

class EmbeddedWindow
{
public:
    /// Hidden at first.
    EmbeddedWindow(unsigned long editorWindow, GtkWidget* content);

    /// False once the editor's window has been destroyed, and with it this one and its content.
    bool exists() const { return window != nullptr; }

    /// Returns when the X server has done it.
    void place(const Place& place);
    /// Gives the keyboard to the editor, if this window has it.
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
