// The part of ModelingEngine that sends MIDI, tempo and position events to an SFZ player.

#include "ModelingEngine.h"

#include "velmo_sfz_player.h"

#include <algorithm>

namespace Sampler
{

void ModelingEngine::sfzPlayerGeneratorSendMIDIChannelEvent(const std::string& generator, std::uint16_t frameOffset,
                                                            std::uint16_t port, std::uint8_t channel, std::uint8_t type,
                                                            std::uint8_t data1, std::uint8_t data2)
{
    call("An error occurred when trying to send a MIDI channel event.",
         velmo_mixer_sfz_player_generator_send_midi_channel_event, generator, frameOffset, port, channel, type, data1,
         data2);
}

void ModelingEngine::sfzPlayerGeneratorSendMIDIChannelEventToPatch(const std::string& generator, std::uint32_t patch,
                                                                   std::uint16_t frameOffset, std::uint16_t port,
                                                                   std::uint8_t channel, std::uint8_t type,
                                                                   std::uint8_t data1, std::uint8_t data2)
{
    call("An error occurred when trying to send a MIDI channel event to a patch.",
         velmo_mixer_sfz_player_generator_send_midi_channel_event_to_single_patch, generator, patch, frameOffset, port,
         channel, type, data1, data2);
}

std::uint8_t ModelingEngine::sfzPlayerGeneratorGetInputController(const std::string& generator, std::uint16_t port,
                                                                  std::uint8_t channel, std::uint8_t controller) const
{
    return get<std::uint8_t>("Error getting a controller of a MIDI input.",
                             velmo_sfz_player_generator_get_input_controller, generator, port, channel, controller);
}

std::int16_t ModelingEngine::sfzPlayerGeneratorGetInputBend(const std::string& generator, std::uint16_t port,
                                                            std::uint8_t channel) const
{
    return get<std::int16_t>("Error getting the pitch bend of a MIDI input.", velmo_sfz_player_generator_get_input_bend,
                             generator, port, channel);
}

void ModelingEngine::sfzPlayerGeneratorSendTempoChangeEvent(const std::string& generator, std::uint16_t frameOffset,
                                                            double beatsPerMinute)
{
    call("Error sending tempo change event.", velmo_mixer_sfz_player_generator_send_tempo_change_event, generator,
         frameOffset, beatsPerMinute);
}

void ModelingEngine::sfzPlayerGeneratorSendTimesigChangeEvent(const std::string& generator, std::uint16_t frameOffset,
                                                              std::uint16_t numerator, std::uint16_t denominator)
{
    call("Error sending timesig change event.", velmo_mixer_sfz_player_generator_send_timesig_change_event, generator,
         frameOffset, numerator, denominator);
}

void ModelingEngine::sfzPlayerGeneratorSendAbsoluteQuarterNoteEvent(const std::string& generator,
                                                                    std::uint16_t frameOffset, double quarterNotes)
{
    call("Error sending absolute quarter note change event.",
         velmo_mixer_sfz_player_generator_send_absolute_quarter_note_event, generator, frameOffset,
         std::max(quarterNotes, 0.0));
}

void ModelingEngine::sfzPlayerGeneratorSkipFrames(const std::string& generator, std::uint64_t frameCount)
{
    call("Error when skipping frames.", velmo_mixer_sfz_player_generator_skip_frames, generator, frameCount);
}

void ModelingEngine::sfzPlayerGeneratorSetMIDIEventFilterCallback(const std::string& generator, MidiEventFilter filter,
                                                                  void* userData)
{
    call("An error occurred when trying to set MIDI event filter callback.",
         velmo_sfz_player_generator_set_midi_event_filter_callback, generator, filter, userData);
}

} // namespace Sampler
