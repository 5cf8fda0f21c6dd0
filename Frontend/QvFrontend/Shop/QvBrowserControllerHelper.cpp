#include "QvFrontend/Shop/QvBrowserControllerHelper.h"

#include "Backend/Net/WebAddress.h"
#include "QvFrontend/Shop/Spawn.h"

#include <sys/wait.h>
#include <unistd.h>

#include <thread>

namespace Sampler::QvBrowserControllerHelper
{

// Not juce::URL::launchInDefaultBrowser, which hands the address to a shell.
void openBrowserWithURL(const std::string& address)
{
    if (!isWebAddress(address))
        return;

    // It may run as long as the browser does. The thread's code stays: the plug-in's library is never unloaded.
    if (const auto id = spawn({"xdg-open", address}))
        std::thread([id] { TEMP_FAILURE_RETRY(waitpid(*id, nullptr, 0)); }).detach();
}

} // namespace Sampler::QvBrowserControllerHelper
