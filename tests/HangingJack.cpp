// JACK's library with a lock that a killed program has left: the function that HANGING_JACK names never returns.

#include <cstdlib>
#include <string_view>

#include <unistd.h>

namespace
{

void call(std::string_view function)
{
    while (function == std::getenv("HANGING_JACK"))
        ::pause();
}

} // namespace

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
