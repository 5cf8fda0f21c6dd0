// The entry of the stand-alone application.

#include "Backend/IAudioDeviceManagerHolder.h"
#include "Backend/Utilities/DiskWriter.h"
#include "EditorSize.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvFrontend/Commander/QvCommanderServer.h"
#include "QvFrontend/Toolkit/Dialogs/Asking.h"
#include "Standalone/DesktopScale.h"
#include "Standalone/ProgramArguments.h"
#include "Standalone/StandalonePlayer.h"
#include "Standalone/StandaloneWindow.h"

#include <csignal>
#include <iostream>

namespace Sampler
{
namespace
{

std::atomic<bool> isAskedToEnd{false};

class StandaloneApplication : public juce::JUCEApplication, public IAudioDeviceManagerHolder, private juce::Timer
{
public:
    const juce::String getApplicationName() override { return JucePlugin_Name; }
    const juce::String getApplicationVersion() override { return JucePlugin_VersionString; }
    juce::AudioDeviceManager* getAudioDeviceManager() override
    {
        return player ? &player->getDeviceManager() : nullptr;
    }

    void initialise(const juce::String&) override
    {
        if (const auto status = answerArguments(getCommandLineParameterArray(), std::cout, std::cerr))
        {
            setApplicationReturnValue(*status);
            return quit();
        }

        // A client that leaves in the middle of an answer must not end the program.
        std::signal(SIGPIPE, SIG_IGN);
        for (const int signal : {SIGINT, SIGTERM})
            std::signal(signal, [](int) { isAskedToEnd = true; });
        startTimer(50);

        player.emplace().openDevices();
        // An editor brings its own command server.
        if (juce::Desktop::getInstance().isHeadless())
            commandServer = startCommanderServer(nullptr, player->getProcessor().getSamplerModel());
        else
            openWindow();
    }

    /// The user closes the window. A signal doesn't come this way.
    void systemRequestedQuit() override
    {
        // A failure has a message, which the window shows until it is closed once more.
        if (!DiskWriter::finish() && window)
            return;

        // What a read-only library shows as being installed is another process's work.
        const juce::SharedResourcePointer<QvLibraryModel> library;
        if (!window || library->isReadonly() || !library->installationIsInProgress())
            return quit();

        downloadsNotice = askQuestion(
            {.title = "Attention!",
             .message = "Please note that you have downloads that will be stopped and resumed next time you open VESK.",
             .answers = {"OK"},
             .associatedComponent = window->getContentComponent()},
            [](int) { quit(); });
    }

    void shutdown() override
    {
        stopTimer();
        downloadsNotice.close();
        commandServer.reset();
        window.reset();
        player.reset();
    }

private:
    void openWindow()
    {
        // The desktop may scale a window beyond the screen. Dialogs and menus have to shrink with it.
        juce::Desktop::getInstance().setGlobalScaleFactor(chooseEditorSize(getScreenSpace(), getDesktopScale()).scale);
        window.emplace(player->getProcessor(), [this] { systemRequestedQuit(); });
    }

    void timerCallback() override
    {
        if (isAskedToEnd)
            quit();
    }

    std::optional<StandalonePlayer> player;
    std::optional<StandaloneWindow> window;
    std::unique_ptr<QvCommanderServer> commandServer;
    Asking downloadsNotice;
};

} // namespace
} // namespace Sampler

juce::JUCEApplicationBase* juce_CreateApplication()
{
    return new Sampler::StandaloneApplication();
}
