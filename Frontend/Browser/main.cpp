#include "EmbeddedWindow.h"
#include "WebView.h"

#include <iostream>

namespace
{

using namespace browser;

struct Program
{
    void operator()(const Load& request) { view.load(request); }
    void operator()(const RunScript& script) { view.runScript(script.text); }
    void operator()(const ReleaseKeyboard&) { window.releaseKeyboard(); }

    void operator()(const Place& place)
    {
        view.setZoom(place.zoom);
        window.place(place);
        channel.send(Placed{});
    }

    const Channel& channel;
    WebView& view;
    EmbeddedWindow& window;
};

} // namespace

int main(int argc, char** argv)
{
    if (argc != 4)
    {
        std::cerr << "Usage: vesk-browser WINDOW FOLDER USER-AGENT\n\n"
                     "VESK Player uses this program to show the pages of the web shop. You don't have to start it "
                     "yourself.\n";
        return 2;
    }

    Channel channel;
    // Use X11 even on a Wayland desktop, because the editor's window is an X11 window.
    g_setenv("GDK_BACKEND", "x11", true);
    g_unsetenv("GDK_DPI_SCALE");
    gtk_init(nullptr, nullptr);
    // Ignore the scale of the desktop. The player has already included it in the zoom, and the page would otherwise be
    // enlarged twice.
    g_object_set(gtk_settings_get_default(), "gtk-xft-dpi", 96 * 1024, nullptr);

    WebView view(channel, argv[2], argv[3]);
    EmbeddedWindow window(std::strtoul(argv[1], nullptr, 10), view.getWidget());
    channel.listen(
        [&](const Command& command)
        {
            if (window.exists())
                std::visit(Program{channel, view, window}, command);
        });
    channel.send(Ready{});
    gtk_main();
}
