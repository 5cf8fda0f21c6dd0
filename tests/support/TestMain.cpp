#include "OwnHome.h"

#include <gmock/gmock.h>

/// The thread sanitizer calls this function to ask which errors it should ignore. Boost.Lockfree may read a list
/// element that another thread has already reused, but it then discards the result.
extern "C" __attribute__((visibility("default"))) const char* __tsan_default_suppressions()
{
    return "race:boost::lockfree::\n";
}

/// The leak sanitizer calls this function to ask which leaks it should ignore. libvorbisenc and lilv, which JUCE uses
/// to load LV2 plug-ins, never free some of their memory. fontconfig doesn't leak memory, but refers to some of it by
/// offsets. The sanitizer can only follow pointers.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions()
{
    return "leak:vorbis_encode_setup_init\n"
           "leak:lilv_plugin_class_new\n"
           "leak:lilv_world_set_option\n"
           "leak:libfontconfig.so\n";
}

/// The address sanitizer calls this function to ask for its settings. If a test requests too much memory, the request
/// must fail as usual. By default, the sanitizer would end the process.
extern "C" __attribute__((visibility("default"))) const char* __asan_default_options()
{
    return "allocator_may_return_null=1";
}

int main(int argc, char** argv)
{
    test::useOwnHome();
    testing::InitGoogleMock(&argc, argv);
    return RUN_ALL_TESTS();
}
