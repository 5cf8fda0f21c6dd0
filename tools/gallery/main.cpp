// Shows all widgets in all states, and all images. "vesk-gallery" opens a window, and "vesk-gallery FOLDER" writes PNG
// files to this folder.

#include "QvFrontend/Toolkit/Look/DefaultLook.h"
#include "Sheet.h"

#include <iostream>
#include <optional>

namespace Sampler::gallery
{
namespace
{

std::unique_ptr<Sheet> makeSheet(SheetFiller fill)
{
    auto sheet = std::make_unique<Sheet>();
    fill(*sheet);
    return sheet;
}

// Encodes the image in memory first, so a failed encoding doesn't touch the file. create() also
// makes missing parent folders.
bool writePng(juce::Component& sheet, const juce::File& file)
{
    juce::MemoryOutputStream png;
    return juce::PNGImageFormat().writeImageToStream(sheet.createComponentSnapshot(sheet.getLocalBounds()), png) &&
           file.create().wasOk() && file.replaceWithData(png.getData(), png.getDataSize());
}

// Returns the exit status, so that a caller can report an error and return in one statement.
int fail(const juce::String& reason)
{
    std::cerr << "vesk-gallery: " << reason << '\n';
    return 1;
}

int writeSheets(const juce::File& folder)
{
    for (const auto& [name, fill] : getSheets())
    {
        const auto file = folder.getChildFile(name + ".png");
        // The sheet is a temporary that is destroyed after this statement, so only one sheet
        // exists at a time. The first failure ends the loop, and images that were written before
        // it remain.
        if (!writePng(*makeSheet(fill), file))
            return fail("cannot write " + file.getFullPathName());
        std::cout << file.getFullPathName() << '\n';
    }
    return 0;
}

class GalleryWindow : public juce::DocumentWindow
{
public:
    GalleryWindow() : DocumentWindow("VESK Player gallery", QvLookAndFeel::getQvColour(QvColours::window), closeButton)
    {
        for (const auto& [name, fill] : getSheets())
        {
            auto viewport = std::make_unique<juce::Viewport>();
            // The viewport takes ownership of the sheet, and the tab takes ownership of the
            // viewport through the last argument of addTab().
            viewport->setViewedComponent(makeSheet(fill).release());
            tabs.addTab(name, QvLookAndFeel::getQvColour(QvColours::widget), viewport.release(), true);
        }
        setUsingNativeTitleBar(true);
        // The tabs are a member, so the window must not delete them. `false` keeps the window from
        // adopting their size, which centreWithSize() sets indirectly.
        setContentNonOwned(&tabs, false);
        centreWithSize(1020, 760);
        setVisible(true);
    }

    void paint(juce::Graphics& graphics) override { graphics.fillAll(getBackgroundColour()); }
    void closeButtonPressed() override { juce::JUCEApplicationBase::quit(); }

private:
    juce::TabbedComponent tabs{juce::TabbedButtonBar::TabsAtTop};
};

class GalleryApplication : public juce::JUCEApplication
{
public:
    const juce::String getApplicationName() override { return "vesk-gallery"; }
    const juce::String getApplicationVersion() override { return {}; }

    void initialise(const juce::String&) override
    {
        const auto arguments = getCommandLineParameterArray();
        // Reading element 0 of an empty StringArray yields an empty string, so a call without
        // arguments passes this check.
        if (arguments.size() > 1 || arguments[0].startsWithChar('-'))
            return end(fail(
                "usage: vesk-gallery [FOLDER]\nShows all widgets in a window, or saves them as images in FOLDER."));
        if (juce::Desktop::getInstance().isHeadless())
            return end(fail("there is no display. Start this program with xvfb-run."));

        // The look has to exist before a sheet is created, in the window as well as for the
        // images.
        look.emplace();
        if (arguments.isEmpty())
            window.emplace();
        else
            end(writeSheets(juce::File::getCurrentWorkingDirectory().getChildFile(arguments[0])));
    }

    void shutdown() override
    {
        // The window goes first, because its widgets may still use the look while they are
        // destroyed.
        window.reset();
        look.reset();
    }

private:
    void end(int status)
    {
        // quit() only asks the message loop to stop and then returns. Callers must therefore not
        // go on to open a window after end().
        setApplicationReturnValue(status);
        quit();
    }

    // Optional, so that both objects are created in initialise() and destroyed in shutdown(),
    // while JUCE is running, and not together with the application object.
    std::optional<DefaultLook> look;
    std::optional<GalleryWindow> window;
};

} // namespace
} // namespace Sampler::gallery

START_JUCE_APPLICATION(Sampler::gallery::GalleryApplication)
