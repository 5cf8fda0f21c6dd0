// JACK's library with one card. The function that HANGING_JACK names never returns, as with a lock that a killed
// program has left. What is missing here answers 0, so each port is connected, but doesn't know it yet, as PipeWire's.

#include <cstdlib>
#include <string_view>

#include <unistd.h>

namespace
{

void call(std::string_view function)
{
    const char* const hanging = std::getenv("HANGING_JACK");
    while (hanging != nullptr && function == hanging)
        ::pause();
}

void (*clientCallback)(const char* name, int isThere, void* argument);
void* clientCallbackArgument;

} // namespace

extern "C" int jack_set_client_registration_callback(void*, decltype(clientCallback) callback, void* argument)
{
    clientCallback = callback;
    clientCallbackArgument = argument;
    return 0;
}

/// For tests.
extern "C" void endJackClient(const char* name)
{
    clientCallback(name, 0, clientCallbackArgument);
}

extern "C" void* jack_client_open()
{
    static int client;
    call("jack_client_open");
    return &client;
}

extern "C" int jack_client_close()
{
    call("jack_client_close");
    return 0;
}

extern "C" const char** jack_get_ports()
{
    static const char* ports[] = {"card:1", "card:2", "card:3", "card:4", nullptr};
    return ports;
}
