#include "OwnHome.h"

#include <gmock/gmock.h>

/// Read by the thread sanitizer. Boost.Lockfree's free list reads nodes that may have been reused, and then discards
/// what it read.
extern "C" __attribute__((visibility("default"))) const char* __tsan_default_suppressions()
{
    return "race:boost::lockfree::\n";
}

/// Read by the leak sanitizer. libvorbisenc forgets a table of its own when it encodes six channels, and lilv, which
/// JUCE's LV2 host calls, two of each world. fontconfig refers to parts of its configuration by offsets, which the
/// sanitizer can't follow.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions()
{
    return "leak:vorbis_encode_setup_init\n"
           "leak:lilv_plugin_class_new\n"
           "leak:lilv_world_set_option\n"
           "leak:libfontconfig.so\n";
}

int main(int argc, char** argv)
{
    test::useOwnHome();
    testing::InitGoogleMock(&argc, argv);
    return RUN_ALL_TESTS();
}
