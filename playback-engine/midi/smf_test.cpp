/*
 * Checks the reader and the event lists with small MIDI files that are built in memory. The
 * fixture serves their bytes through the data callback and turns each track into plain byte lists,
 * which the tests compare with the expected events. Two tests read the same content, once with all
 * events and once with a filter. The others cover damaged files, whose memory must be released,
 * and the editing of lists by hand.
 */
#include "midi/smf.h"

#include "testing/CountingMemory.h"
#include "testing/MusicRig.h"

#include <gtest/gtest.h>

#include <cstring>

namespace
{

using Bytes = std::vector<uint8_t>;
using test::midiFileOf;

// `memory` is a member, so it is destroyed after the destructor body has called smf_free, which
// still needs it.
struct Smf : testing::Test
{
    Smf() { smf_initialize(&file, memory.table()); }
    ~Smf() override { smf_free(&file); }

    smf_result read(const std::string& content)
    {
        bytes = content;
        position = 0;
        // The lambda captures nothing, because it must convert to a plain function pointer. It
        // finds the fixture through the user data.
        const auto serve = [](smf_data_operation operation, uint64_t size, void* buffer, void* user)
        {
            auto* self = static_cast<Smf*>(user);
            // For a seek, `size` is the new position itself; for a read, it is the number of
            // bytes. Moving beyond the end fails in both cases, so cut-off content is noticed even
            // in skipped data.
            const uint64_t end = operation == smf_data_seek ? size : self->position + size;
            if (end > self->bytes.size())
                return false;
            if (operation == smf_data_read)
                std::memcpy(buffer, &self->bytes[self->position], size);
            self->position = end;
            return true;
        };
        smf_set_data_callback(&file, serve, this);
        return smf_read(&file);
    }

    /// Returns the delta time, the type and the data of each event.
    std::vector<Bytes> track(uint16_t index)
    {
        std::vector<Bytes> events;
        for (const smf_event* event = file.first_events[index]; event; event = event->next)
        {
            // The delta time is reduced to one byte, so expected times must be below 256.
            events.push_back({static_cast<uint8_t>(event->delta_time), event->type});
            events.back().insert(events.back().end(), event->data, event->data + event->length);
        }
        return events;
    }

    test::CountingMemory memory;
    smf_file file;
    std::string bytes;
    uint64_t position = 0;
};

// The first track repeats the status 93 for its second note and contains an SMPTE offset, which
// creates no event. The second track has the four forms of system-exclusive packets.
const std::string everyKind =
    midiFileOf({{1, 0x93, 60, 100, 2, 0xFF, 0x51, 3, 7, 0xA1, 0x20, 3,   60, 0,    4,    0xC3, 5, 5, 0xFF, 0x54, 5,
                 1, 2,    3,  4,   5, 6,    0xFF, 1, 3, 'a',  'b',  'c', 7,  0xFF, 0x58, 4,    6, 3, 24,   8},
                {1, 0xF0, 3, 1, 2, 0xF7, 2, 0xF0, 3, 1, 2, 3, 3, 0xF7, 2, 4, 0xF7, 4, 0xF7, 2, 5, 0xF7}});

TEST_F(Smf, EveryKindOfEventIsRead)
{
    ASSERT_EQ(read(everyKind), smf_success);
    // The tempo has four bytes in little-endian order. The time 11 of the text event is its own 6
    // plus 5 from the skipped SMPTE offset.
    EXPECT_EQ(track(0), (std::vector<Bytes>{{1, 9, 60, 100},
                                            {2, 0x51, 0x20, 0xA1, 7, 0},
                                            {3, 9, 60, 0},
                                            {4, 12, 5},
                                            {11, 1, 'a', 'b', 'c'},
                                            {7, 0x58, 6, 3, 24, 8}}));
    EXPECT_EQ(file.first_events[0]->channel, 3);
    // The events are a complete message, the first packet of a divided message, its last packet, and an escape packet.
    EXPECT_EQ(track(1), (std::vector<Bytes>{{1, 0, 1, 2}, {2, 0, 1, 2, 3}, {3, 0, 4}, {4, 0, 5, 0xF7}}));
    EXPECT_FALSE(file.first_events[1]->next->complete);
    EXPECT_TRUE(file.last_events[1]->complete);
}

TEST_F(Smf, TheDeltaTimeOfARejectedEventIsAddedToTheNextEvent)
{
    smf_set_event_filter_callback(
        &file, [](smf_event_kind kind, uint8_t, void*, uint32_t) { return kind == smf_channel_event; }, nullptr);
    ASSERT_EQ(read(everyKind), smf_success);
    // The second note has the time 5: its own 3 plus 2 from the rejected tempo.
    EXPECT_EQ(track(0), (std::vector<Bytes>{{1, 9, 60, 100}, {5, 9, 60, 0}, {4, 12, 5}}));
    EXPECT_TRUE(track(1).empty());
}

TEST_F(Smf, EachKindOfDamageHasItsOwnErrorAndLeavesNoEvents)
{
    // Each round adds 0x0FFFFFFF ticks and a meta event that isn't kept. Sixteen rounds give
    // 4294967280, which still fits into 32 bits; the seventeenth doesn't.
    Bytes longSilence;
    for (int count = 0; count < 17; ++count)
        longSilence.insert(longSilence.end(), {0xFF, 0xFF, 0xFF, 0x7F, 0xFF, 0x60, 0});
    // The header cases have no tracks, a division of 0, and 25 frames per second with 0 ticks
    // each. The invalid tracks have a data byte without a status, the status F1, and a delta time
    // of more than four bytes.
    const std::pair<std::string, smf_result> cases[] = {
        {midiFileOf({}), smf_error_invalid_header},
        {midiFileOf({{}}, 0), smf_error_invalid_header},
        {midiFileOf({{}}, 0xE700), smf_error_invalid_header},
        {midiFileOf({{0, 60, 100}}), smf_error_invalid_track},
        {midiFileOf({{0, 0xF1, 0, 0}}), smf_error_invalid_track},
        {midiFileOf({{0x80, 0x80, 0x80, 0x80, 0, 0x90, 1, 1}}), smf_error_invalid_track},
        {midiFileOf({longSilence}), smf_error_delta_time_overflow},
    };
    for (const auto& [content, expected] : cases)
        EXPECT_EQ(read(content), expected);
    // Whatever its length, a shortened file must fail because bytes are missing, not be taken for
    // another kind of damage.
    for (size_t size = 0; size < everyKind.size(); ++size)
        EXPECT_EQ(read(everyKind.substr(0, size)), smf_error_data_callback) << size;
    EXPECT_EQ(memory.liveBlocks(), 0u);
    EXPECT_EQ(read(midiFileOf({{}}, 0xE728)), smf_success);
}

TEST_F(Smf, EventsAreInsertedAndRemovedAnywhere)
{
    ASSERT_EQ(read(midiFileOf({{1, 0xC0, 1}, {}})), smf_success);
    smf_event* events[3];
    // The data bytes are 2, 3 and 4, which tells these events apart from the one with data 1 that
    // was read.
    for (uint8_t index = 0; index < 3; ++index)
        ASSERT_EQ(smf_event_create_channel_event(&file, 0, 12, index + 2, 0, &events[index]), smf_success);
    EXPECT_EQ(smf_remove_event_from_track(&file, 0, events[0]), smf_error_on_no_track);
    EXPECT_EQ(smf_add_event_to_beginning_of_track(&file, 0, events[0], 2), smf_success);
    EXPECT_EQ(smf_add_event(&file, 0, events[1], 3, events[0]), smf_success);
    EXPECT_EQ(smf_add_event_to_end_of_track(&file, 0, events[2], 4), smf_success);
    // The second track is empty but exists, so this call and the next one get past the check of
    // the track number.
    EXPECT_EQ(smf_add_event_to_end_of_track(&file, 1, events[2], 4), smf_error_already_on_track);
    EXPECT_EQ(smf_remove_event_from_track(&file, 1, events[0]), smf_error_on_another_track);
    EXPECT_EQ(smf_remove_event_from_track(&file, 0, events[0]), smf_success);
    EXPECT_EQ(track(0), (std::vector<Bytes>{{3, 12, 3}, {1, 12, 1}, {4, 12, 4}}));

    smf_event* event = nullptr;
    ASSERT_EQ(smf_get_last_event_on_track(&file, 0, &event), smf_success);
    // The order is now 3, 1, 4, so two steps back from the last event lead to `events[1]`.
    for (int step = 0; step < 2; ++step)
        ASSERT_EQ(smf_get_previous_event_on_track(&file, &event), smf_success);
    EXPECT_EQ(event, events[1]);
}

} // namespace
