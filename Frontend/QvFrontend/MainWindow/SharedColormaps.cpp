#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include "QvFrontend/MainWindow/SharedColormaps.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <map>

namespace Sampler
{

/// JUCE calls Xlib through a table of function pointers. While this object exists, the table contains findOrCreate()
/// instead of XCreateColormap().
class SharedColormaps::Table
{
public:
    Table() { xlib.xCreateColormap = findOrCreate; }

    ~Table()
    {
        xlib.xCreateColormap = create;
        for (const auto& [visual, colormap] : byVisual)
            xlib.xFreeColormap(connection, colormap);
    }

private:
    static Colormap findOrCreate(Display* display, Window root, Visual* visual, int allocation)
    {
        const juce::SharedResourcePointer<Table> shared;
        auto& colormap = shared->byVisual[visual];
        if (colormap == None)
            colormap = shared->create(display, root, visual, allocation);
        return colormap;
    }

    // Must be the first member. It makes JUCE open the display and fill its table of Xlib functions, which the next
    // members use.
    Display* const connection = juce::XWindowSystem::getInstance()->getDisplay();
    juce::X11Symbols& xlib = *juce::X11Symbols::getInstance();
    const juce::X11Symbols::XCreateColormap create = xlib.xCreateColormap;
    std::map<Visual*, Colormap> byVisual;
};

SharedColormaps::SharedColormaps() = default;
SharedColormaps::~SharedColormaps() = default;

} // namespace Sampler
