// Tests how the player reacts when a program deletes its MIDI port and creates it again, and when MIDI events arrive
// while the MIDI inputs are being closed.

#include "Standalone/MidiInputKeeper.h"

#include <atomic>
#include <chrono>
#include <deque>
#include <thread>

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
/// While this file is open, the thread of the MIDI inputs believes that events have arrived.
int eventFile = -1;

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
    return eventFile >= 0 ? 1 : 0;
}
extern "C" int snd_seq_poll_descriptors(snd_seq_t*, pollfd* descriptors, unsigned count, short)
{
    if (count > 0)
        *descriptors = {.fd = eventFile, .events = POLLIN, .revents = 0};
    return static_cast<int>(count);
}
extern "C" int snd_seq_event_input_pending(snd_seq_t*, int)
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

TEST(MidiInputs, AnEventMayArriveWhileTheDeviceManagerIsDeleted)
{
    struct SlowListener : juce::MidiInputCallback
    {
        void handleIncomingMidiMessage(juce::MidiInput*, const juce::MidiMessage&) override
        {
            isCalled = true;
            while (!isDeleting)
                std::this_thread::yield();
            // The destructor must wait for this function. If it doesn't, it deletes other members in the meantime.
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            meterUserCount = meter->getReferenceCount();
        }

        juce::AudioDeviceManager::LevelMeter::Ptr meter;
        std::atomic<bool> isCalled{false}, isDeleting{false};
        int meterUserCount = 0;
    };

    const juce::ScopedValueSetter<bool> sequencer(hasSequencer, true);
    const juce::ScopedValueSetter<int> file(eventFile, ::open("/dev/zero", O_RDONLY));
    const juce::ScopedJuceInitialiser_GUI juce;
    SlowListener listener;
    auto manager = std::make_unique<juce::AudioDeviceManager>();
    listener.meter = manager->getOutputLevelGetter();
    manager->addMidiInputDeviceCallback({}, &listener);
    announcements.emplace_back().type = SND_SEQ_EVENT_NOTEON;
    manager->setMidiInputDeviceEnabled(juce::MidiInput::getAvailableDevices().getFirst().identifier, true);
    while (!listener.isCalled)
        std::this_thread::yield();

    listener.isDeleting = true;
    manager.reset();
    EXPECT_EQ(listener.meterUserCount, 2) << "The manager has deleted its members too early.";
    ::close(eventFile);
}
