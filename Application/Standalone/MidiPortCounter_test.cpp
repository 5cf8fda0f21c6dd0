// Tests how the player reacts when a program deletes its MIDI port and creates it again.

#include "Standalone/MidiInputKeeper.h"

#include <deque>

#include <alsa/asoundlib.h>
#include <gtest/gtest.h>

#include <fcntl.h>
#include <unistd.h>

namespace
{

constexpr snd_seq_addr_t rosegarden{129, 2};
bool hasSequencer = false;
int connectionCount = 0;
std::deque<snd_seq_event_t> announcements;

void announceNewPort(snd_seq_addr_t port)
{
    announcements.emplace_back().type = SND_SEQ_EVENT_PORT_START;
    announcements.back().data.addr = port;
}

} // namespace

// These functions replace those of the system and of the ALSA library, and imitate a computer on which only Rosegarden
// is running. For the other tests of this test program, the computer has no MIDI inputs.

extern "C" int access(const char* path, int mode) noexcept
{
    if (std::string_view(path) == "/dev/snd/seq")
        return hasSequencer ? 0 : -1;
    return faccessat(AT_FDCWD, path, mode, 0);
}

extern "C" int snd_seq_open(snd_seq_t** sequencer, const char*, int, int)
{
    *sequencer = hasSequencer ? reinterpret_cast<snd_seq_t*>(&announcements) : nullptr;
    return hasSequencer ? 0 : -ENOENT;
}

extern "C" int snd_seq_close(snd_seq_t*)
{
    return 0;
}
extern "C" int snd_seq_nonblock(snd_seq_t*, int)
{
    return 0;
}
extern "C" int snd_seq_set_client_name(snd_seq_t*, const char*)
{
    return 0;
}
extern "C" int snd_seq_client_id(snd_seq_t*)
{
    return 128;
}
extern "C" int snd_seq_create_simple_port(snd_seq_t*, const char*, unsigned, unsigned)
{
    return 0;
}
extern "C" int snd_seq_delete_simple_port(snd_seq_t*, int)
{
    return 0;
}
extern "C" int snd_seq_poll_descriptors_count(snd_seq_t*, short)
{
    return 0;
}
extern "C" int snd_seq_poll_descriptors(snd_seq_t*, pollfd*, unsigned, short)
{
    return 0;
}
extern "C" int snd_seq_system_info(snd_seq_t*, snd_seq_system_info_t*)
{
    return 0;
}
extern "C" int snd_seq_system_info_get_cur_clients(const snd_seq_system_info_t*)
{
    return 1;
}
extern "C" int snd_seq_client_info_get_num_ports(const snd_seq_client_info_t*)
{
    return 1;
}

extern "C" int snd_seq_query_next_client(snd_seq_t*, snd_seq_client_info_t* client)
{
    snd_seq_client_info_set_client(client, rosegarden.client);
    return 0;
}

extern "C" int snd_seq_query_next_port(snd_seq_t*, snd_seq_port_info_t* port)
{
    snd_seq_port_info_set_port(port, rosegarden.port);
    snd_seq_port_info_set_capability(port, SND_SEQ_PORT_CAP_SUBS_READ);
    return 0;
}

extern "C" int snd_seq_connect_from(snd_seq_t*, int, int client, int port)
{
    connectionCount += client == rosegarden.client && port == rosegarden.port;
    return 0;
}

extern "C" int snd_seq_event_input(snd_seq_t*, snd_seq_event_t** event)
{
    static snd_seq_event_t received;
    if (announcements.empty())
        return -EAGAIN;
    received = announcements.front();
    announcements.pop_front();
    *event = &received;
    return 1;
}

TEST(MidiPortCounter, AnInputIsOpenedAgainIfItsPortHasBeenCreatedAgain)
{
    const juce::ScopedValueSetter<bool> sequencer(hasSequencer, true);
    const juce::ScopedJuceInitialiser_GUI juce;
    juce::AudioDeviceManager manager;
    Sampler::MidiInputKeeper keeper(manager);
    keeper.start({});
    EXPECT_EQ(connectionCount, 1);

    announceNewPort({rosegarden.client, 3});
    announceNewPort({130, rosegarden.port});
    keeper.look();
    EXPECT_EQ(connectionCount, 1);
    announceNewPort(rosegarden);
    keeper.look();
    keeper.look();
    EXPECT_EQ(connectionCount, 2);
}
