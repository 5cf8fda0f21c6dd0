// Tests how tracks, track groups and sources are added, copied and removed.
#include "mixer/velmo_mixer.h"
#include "music/velmo_place.h"
#include "testing/MusicRig.h"

#include <gtest/gtest.h>

#include <cmath>

namespace
{

using test::require;

// Each test starts with the theme "t" of 8 bars. Its loop track "a" has the source 2.2 with one
// segment on bars 1 to 4, and its stinger track "hit" has the source 1.1. Both sources use the
// same file.
struct Sources : testing::Test, test::MusicRig
{
    Sources() : MusicRig({.bars = 8})
    {
        addSegment({"t", "a", 2, 2}, file, 1, 4);
        addStinger({"t", "hit", 1, 1}, file);
    }

    // Without a `path`, the shared file is used.
    velmo_result tryToAdd(const velmo_source_filter& source, uint16_t bar, uint16_t bars, const char* path = nullptr)
    {
        return velmo_add_loop_source_segment(mixer, &source, path ? path : file.c_str(), bar, bars);
    }

    velmo_result copy(const velmo_source_filter& from, const velmo_source_filter& to)
    {
        return velmo_copy_sources(mixer, &from, &to, true);
    }

    velmo_result remove(const velmo_source_filter& filter) { return velmo_remove_sources(mixer, &filter); }

    /// Returns the level, the variation and the number of segments of each source, such as "2.1:3 ".
    std::string list(const velmo_source_filter& filter)
    {
        std::string text;
        velmo_source_info info;
        for (uint32_t index = 0; index < velmo_get_source_count(mixer, &filter); ++index)
        {
            require(velmo_get_source_info(mixer, &filter, index, &info));
            text += std::to_string(info.level) + "." + std::to_string(info.variation) + ":" +
                    std::to_string(info.segment_count) + " ";
        }
        return text;
    }

    double volume(const velmo_source_filter& filter)
    {
        double decibels = 0;
        require(velmo_get_source_volume(mixer, &filter, &decibels));
        return decibels;
    }

    // Counts the files that some source still needs. It first discards the others, so calling it
    // changes the mixer.
    uint32_t referencedFiles()
    {
        velmo_remove_unreferenced_audio_files(mixer);
        return velmo_get_audio_file_count(mixer);
    }

    // Members are initialized before the body of the constructor runs, so the file exists when the
    // constructor adds it to the sources.
    const std::string file = writeConstant(0.5f, 100);
};

TEST_F(Sources, SegmentsMayTouchButNeitherOverlapNorLeaveTheTheme)
{
    // Bars 7 and 8, up to the very end of the theme.
    EXPECT_EQ(tryToAdd({"t", "a", 2, 2}, 7, 2), velmo_success);
    // Bars 4 and 5 collide with the first segment, which ends on bar 4.
    EXPECT_EQ(tryToAdd({"t", "a", 2, 2}, 4, 2), velmo_error_overlap);
    // Bars 5 to 7 collide with the segment that starts on bar 7.
    EXPECT_EQ(tryToAdd({"t", "a", 2, 2}, 5, 3), velmo_error_overlap);
    // Bars 5 and 6 exactly fill the gap between the two segments.
    EXPECT_EQ(tryToAdd({"t", "a", 2, 2}, 5, 2), velmo_success);
    EXPECT_EQ(tryToAdd({"t", "a", 3, 1}, 8, 2), velmo_error_segmentoutofrange);
    // The last bar would be 65535 + 2 - 1 = 65536, which doesn't fit in 16 bits. A check that
    // wrapped around to 0 would accept it.
    EXPECT_EQ(tryToAdd({"t", "a", 2, 1}, 65535, 2), velmo_error_segmentoutofrange);
    EXPECT_EQ(tryToAdd({"t", "a", 0, 1}, 1, 1), velmo_error_invalidinput);
    EXPECT_EQ(tryToAdd({"t", "hit", 1, 1}, 1, 1), velmo_error_invalidfortracktype);
    // The refused segments for 3.1 and 2.1 must not leave empty sources behind.
    EXPECT_EQ(list({"t", "a"}), "2.2:3 ");
    // Bar 8 is in use, so the theme can't be shortened to 7 bars.
    EXPECT_EQ(velmo_set_theme_basic_info(mixer, "t", 4, 4, 7, 120), velmo_error_segmentoutofrange);
    start();
    EXPECT_EQ(tryToAdd({"t", "a", 3, 1}, 1, 1), velmo_error_running);
}

TEST_F(Sources, ASourceIsFoundByItsNumbersOrByItsIndices)
{
    const velmo_source_filter filter{"t", "a", 2, 2};
    const velmo_track_type otherType[] = {velmo_track_type_audio_stinger};
    // The functions called here expect their caller to hold the lock.
    const velmo_lock_guard lock(&mixer->mixer_lock);
    velmo_place named;
    EXPECT_EQ(velmo_mixer_get_source_from_filter(mixer, &filter, otherType, &named), velmo_error_invalidfortracktype);
    require(velmo_mixer_get_source_from_filter(mixer, &filter, {}, &named));

    velmo_place indexed;
    // Indices count from 0 in each list, so the only level of the first track has index 0,
    // although its number is 2.
    EXPECT_EQ(velmo_mixer_get_variation(mixer, 0, 0, 0, 0, &indexed), named.variation);
    EXPECT_EQ(indexed, named);
    // Level number 2 exists, but level index 2 doesn't.
    EXPECT_EQ(velmo_mixer_get_variation(mixer, 0, 0, 2, 0, nullptr), nullptr);
}

TEST_F(Sources, AFileThatCannotBeOpenedChangesNothing)
{
    const velmo_source_filter stinger{"t", "hit", 1, 1};
    // Level 1 is new, so this failure has to remove both the level and its variation again.
    EXPECT_EQ(tryToAdd({"t", "a", 1, 1}, 1, 1, "missing.wav"), velmo_error_filenotfound);
    // The stinger already has a file, and must keep it.
    EXPECT_EQ(velmo_add_stinger_source(mixer, &stinger, "missing.wav"), velmo_error_filenotfound);
    EXPECT_EQ(list({}), "2.2:1 1.1:1 ");
    // Both sources share one file, and the missing file must not be counted.
    EXPECT_EQ(velmo_get_audio_file_count(mixer), 1u);
}

TEST_F(Sources, AStingerHasOneFileAndIsRemovedWithIt)
{
    const velmo_source_filter stinger{"t", "hit", 1, 1};
    const std::string other = writeConstant(0.25f, 100);
    // Adding to an existing stinger replaces its file.
    addStinger(stinger, other);
    velmo_source_info info;
    require(velmo_get_source_info(mixer, &stinger, 0, &info));
    EXPECT_EQ(info.segment_count, 1u);
    EXPECT_EQ(info.segments[0].file, other);

    EXPECT_EQ(velmo_remove_segment(mixer, &stinger, 1), velmo_error_invalidinput);
    require(velmo_remove_segment(mixer, &stinger, 0));
    // With its only segment gone, the source and its level are gone too, and 0 means that the
    // track has no levels.
    EXPECT_EQ(velmo_get_greatest_level_on_track(mixer, "t", "hit"), 0);
    // Only the file of the loop source is still needed.
    EXPECT_EQ(referencedFiles(), 1u);
}

TEST_F(Sources, CopyingWithinATrackWorksIfTheOriginalMovesInMemory)
{
    const velmo_source_filter original{"t", "a", 2, 2};
    require(velmo_set_source_volume(mixer, &original, -6));
    setOption(original, velmo_option_pickup, 1.0);
    // 2.1 is inserted in front of 2.2, which moves the original within its level.
    require(copy(original, {"t", "a", 2, 1}));
    // Level 1 is inserted in front of level 2, which moves the level being copied. It brings along
    // 2.1 and 2.2 as 1.1 and 1.2.
    require(copy({"t", "a", 2}, {"t", "a", 1}));
    // This replaces the existing 1.1 instead of adding a source.
    require(copy(original, {"t", "a", 1, 1}));
    EXPECT_EQ(list({"t", "a"}), "1.1:1 1.2:1 2.1:1 2.2:1 ");
    EXPECT_EQ(volume(original), -6);
    // 1.2 was copied from 2.2, whose volume is -6, so volumes aren't copied.
    EXPECT_EQ(volume({"t", "a", 1, 2}), 0);
    const velmo_source_filter track{"t", "a"};
    // The options are copied: one for each of the four variations.
    EXPECT_EQ(velmo_get_transition_option_count(mixer, &track, nullptr, false), 4u);

    EXPECT_EQ(copy(original, original), velmo_error_invalidinput);
    EXPECT_EQ(copy(original, {"t", "a", 3}), velmo_error_invalidinput);
    EXPECT_EQ(copy(original, {"t", "a", 0, 1}), velmo_error_invalidinput);
    EXPECT_EQ(copy({"t", "a", 9}, {"t", "a", 3}), velmo_error_levelnotfound);
    EXPECT_EQ(copy(original, {"t", "hit", 1, 1}), velmo_error_invalidfortracktype);
    EXPECT_EQ(list({"t", "hit"}), "1.1:1 ");

    // Each copy has its own reference to the file, so the file is needed until the last copy is removed.
    require(remove({"t", "hit"}));
    // An empty track name matches any track, so this removes level 2 of "a".
    require(remove({"t", "", 2}));
    // 1.1 and 1.2 still use the file.
    EXPECT_EQ(referencedFiles(), 1u);
    EXPECT_EQ(remove({"t", "a", 2}), velmo_error_levelnotfound);
    require(remove({}));
    EXPECT_EQ(referencedFiles(), 0u);
}

TEST_F(Sources, AFilterWithoutAThemeSetsTheVolumeOfMatchingTracks)
{
    require(velmo_add_theme(mixer, "u", 4, 4, 1, 120));
    const velmo_source_filter everywhere{"", "a"}, missing{"u", "a"}, nothing;
    // The theme "u" has no track "a", but one match in another theme is enough.
    require(velmo_set_source_volume(mixer, &everywhere, 3));
    EXPECT_EQ(volume({"t", "a"}), 3);
    // The volume belongs to the track itself and isn't written into its levels.
    EXPECT_EQ(volume({"t", "a", 2}), 0);
    // Here the theme is named, so a missing track is an error.
    EXPECT_EQ(velmo_set_source_volume(mixer, &missing, 3), velmo_error_tracknotfound);
    EXPECT_EQ(velmo_set_source_volume(mixer, &nothing, 3), velmo_error_invalidinput);
    for (const double refused : {48.5, -80.5, double{NAN}})
        EXPECT_EQ(velmo_set_source_volume(mixer, &everywhere, refused), velmo_error_invalidinput);
}

TEST_F(Sources, ADuplicatedTrackHasTheSameSourcesAndItsOwnBus)
{
    require(velmo_duplicate_track(mixer, "t", "a", "b", false));
    EXPECT_EQ(velmo_duplicate_track(mixer, "t", "a", "b", false), velmo_error_duplicate);
    // Even a track's own current name counts as taken.
    EXPECT_EQ(velmo_set_track_name(mixer, "t", "b", "b"), velmo_error_duplicate);
    // A missing track is reported before the name that is already in use.
    EXPECT_EQ(velmo_set_track_name(mixer, "t", "none", "b"), velmo_error_tracknotfound);
    require(velmo_set_track_name(mixer, "t", "b", "c"));
    EXPECT_EQ(list({"t", "c"}), "2.2:1 ");

    uint32_t bus = 0;
    EXPECT_EQ(velmo_get_bus_index(mixer, "t/c", &bus), velmo_success);
    // The buses of "a" and "hit" come before it, after one bus that belongs to no track.
    EXPECT_EQ(bus, 3u);
    // In turn: the name before the renaming, no theme, no track, and a very long theme name.
    for (const char* unknown : {"t/b", "/c", "t/", "ttttttttttttttttttttttttttttttttt/c"})
        EXPECT_EQ(velmo_get_bus_index(mixer, unknown, &bus), velmo_error_busnotfound);
    start();
    EXPECT_EQ(velmo_mixer_get_allocated_buffers(mixer), 4 * 2 + 2u);
}

TEST_F(Sources, RemovingATrackOrAThemeAlsoUpdatesTrackGroupsAndBuses)
{
    require(velmo_add_theme(mixer, "u", 4, 4, 1, 120));
    require(velmo_add_track_group(mixer, "first", "t"));
    require(velmo_add_track_group(mixer, "g", "u"));
    for (const char* track : {"x", "y", "z"})
    {
        require(velmo_add_audio_loop_track(mixer, "u", track));
        require(velmo_add_track_to_track_group(mixer, "g", track));
    }
    EXPECT_EQ(velmo_add_track_to_track_group(mixer, "g", "z"), velmo_error_duplicate);
    // "y" is in the middle, so "z" must move up in the group and among the buses.
    require(velmo_remove_track(mixer, "u", "y"));
    // "t" is the first theme, so the index of "u" changes from 1 to 0, and whatever refers to "u"
    // has to follow.
    require(velmo_remove_theme(mixer, "t"));

    char name[velmo_bus_name_capacity];
    // The group "first" belonged to "t" and disappeared with it.
    EXPECT_EQ(velmo_get_track_group_count(mixer), 1u);
    EXPECT_EQ(velmo_get_track_count_in_track_group(mixer, "g"), 2u);
    require(velmo_get_track_in_track_group(mixer, "g", 1, name));
    EXPECT_STREQ(name, "z");
    EXPECT_EQ(velmo_get_bus_count(mixer), 3u);
    require(velmo_get_bus_name(mixer, 2, name));
    // The name is right only if the bus now refers to the new index of "u".
    EXPECT_STREQ(name, "u/z");
    EXPECT_EQ(referencedFiles(), 0u);
}

} // namespace
