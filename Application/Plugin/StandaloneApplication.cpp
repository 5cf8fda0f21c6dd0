// The entry of the stand-alone application.

#include "Backend/IAudioDeviceManagerHolder.h"
#include "QvFrontend/Commander/QvCommanderServer.h"
#include "Standalone/StandalonePlayer.h"
#include "Standalone/StandaloneWindow.h"

#include <csignal>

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
            window.emplace(player->getProcessor(), [this] { systemRequestedQuit(); });
    }

    void shutdown() override
    {
        stopTimer();
        commandServer.reset();
        window.reset();
        player.reset();
    }

private:
    void timerCallback() override
    {
        if (isAskedToEnd)
            quit();
    }

    std::optional<StandalonePlayer> player;
    std::optional<StandaloneWindow> window;
    std::unique_ptr<QvCommanderServer> commandServer;
};

} // namespace
} // namespace Sampler

juce::JUCEApplicationBase* juce_CreateApplication()
{
    return new Sampler::StandaloneApplication();
}
