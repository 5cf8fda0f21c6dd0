#include "QvFrontend/Shop/QvBrowserControllerHelper.h"

#include "Backend/Net/WebAddress.h"
#include "QvFrontend/Shop/Spawn.h"

#include <sys/wait.h>
#include <unistd.h>

#include <thread>

namespace Sampler::QvBrowserControllerHelper
{

// Doesn't use juce::URL::launchInDefaultBrowser(), because that function passes the address to a shell, which could
// execute a part of it.
void openBrowserWithURL(const std::string& address)
{
    if (!isWebAddress(address))
        return;

    // xdg-open may run until the user closes the web browser, so a separate thread waits for its end. The thread can be
    // detached, because the plug-in's library is never unloaded.
    if (const auto id = spawn({"xdg-open", address}))
        std::thread([id] { TEMP_FAILURE_RETRY(waitpid(*id, nullptr, 0)); }).detach();
}

} // namespace Sampler::QvBrowserControllerHelper
