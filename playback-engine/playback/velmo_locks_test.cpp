/*
 * Checks that debug builds guard the engine's locks with assertions. Each case calls a function
 * without holding the lock that it needs, and the process has to die with a message that contains
 * the text of the row. Only the setup takes the proper lock.
 */
#include "mixer/velmo_mixer.h"
#include "music/velmo_place.h"
#include "streaming/velmo_audio_file_table.h"
#include "streaming/velmo_decoder_context.h"
#include "streaming/velmo_sample_store.h"
#include "testing/StreamingRig.h"

#include <gtest/gtest.h>

// This test needs assertions. Without them, the calls below would succeed.
#ifndef NDEBUG
TEST(EngineLocks, DebugBuildsAbortIfAFunctionIsCalledWithoutItsLock)
{
    test::StreamingRig rig;
    rig.add("missing.wav");
    velmo_audio_file* file = velmo_call_locked(rig, velmo_mixer_get_audio_file, 0);

    const struct
    {
        const char* lock;
        std::function<void()> call;
    } cases[] = {
        {"clear_lock_owner", [&] { velmo_mutex_unlock(&rig.mixer->archive_lock); }},
        {"mixer_lock", [&] { static_cast<void>(velmo_mixer_is_running(rig)); }},
        {"mixer_lock", [&] { velmo_mixer_find_generator_by_name(rig, "x"); }},
        {"mixer_lock", [&] { velmo_mixer_find_audio_file(rig, "x"); }},
        {"mixer_lock", [&] { static_cast<void>(velmo_mixer_get_buffer(rig)); }},
        {"mixer_lock",
         [&] { static_cast<void>(velmo_mixer_visit_places(rig, {}, false, [](auto&) { return true; })); }},
        {"store->lock",
         [&] {
             velmo_sample_store_touch_sample_page(rig.mixer->store, {file, 0});
         }},
        {"file->mutex",
         [&]
         {
             velmo_decoder_context* context = nullptr;
             static_cast<void>(velmo_mixer_open_decoder(file, nullptr, false, &context));
         }},
    };
    // Each call runs in a child process, so its death leaves the rig intact for the next case.
    // `lock` is a regular expression that is searched for in the error output of the child.
    for (const auto& [lock, call] : cases)
        EXPECT_DEATH(call(), lock);
}
#endif
