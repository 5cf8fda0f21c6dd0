#include "Standalone/MidiPortCounter.h"

#include <alsa/asoundlib.h>

namespace Sampler
{
namespace
{

std::shared_ptr<snd_seq_t> subscribeToAnnouncements()
{
    snd_seq_t* opened = nullptr;
    if (snd_seq_open(&opened, "default", SND_SEQ_OPEN_INPUT, SND_SEQ_NONBLOCK) < 0)
        return nullptr;
    std::shared_ptr<snd_seq_t> sequencer(opened, snd_seq_close);
    // Hide this port from other programs, so that users don't connect anything to it.
    const int port = snd_seq_create_simple_port(
        opened, "Announcements", SND_SEQ_PORT_CAP_WRITE | SND_SEQ_PORT_CAP_NO_EXPORT, SND_SEQ_PORT_TYPE_APPLICATION);
    snd_seq_connect_from(opened, port, SND_SEQ_CLIENT_SYSTEM, SND_SEQ_PORT_SYSTEM_ANNOUNCE);
    return sequencer;
}

} // namespace

int MidiPortCounter::count(const std::string& identifier)
{
    if (sequencer == nullptr)
        sequencer = subscribeToAnnouncements();
    snd_seq_event_t* event = nullptr;
    while (sequencer != nullptr && snd_seq_event_input(sequencer.get(), &event) >= 0)
        if (const auto& port = event->data.addr; event->type == SND_SEQ_EVENT_PORT_START)
            ++counts[std::to_string(port.client) + "-" + std::to_string(port.port)];
    return counts[identifier];
}

} // namespace Sampler
