#include "sfz/velmo_sfz_opcode_table.h"

#include "mixer/velmo_mixer.h"
#include "velmo_sfz_editing.h"

#include <algorithm>
#include <limits>
#include <string_view>

namespace
{

constexpr velmo_sfz_datatype real = velmo_sfz_datatype_real;
constexpr velmo_sfz_datatype integer = velmo_sfz_datatype_integer;
constexpr velmo_sfz_datatype keyword = velmo_sfz_datatype_keyword;
constexpr velmo_sfz_datatype note = velmo_sfz_datatype_note;

constexpr double unset = -1;
constexpr double max_frames = 4294967296.0;
constexpr double infinity = std::numeric_limits<double>::infinity();

// Files in the wild go well beyond the published ranges. These refuse only what is absurd; the voice limits the sums.
constexpr double max_cents = 24000;
constexpr double min_decibels = -1000;
constexpr double max_decibels = 144;
constexpr double max_percent = 1000;

constexpr uint32_t longest_name = 63;

} // namespace

// Name, type, minimum, maximum, default, alias.
constexpr velmo_sfz_opcode_token velmo_sfz_opcode_tokens[velmo_sfz_opcode_count] = {
    {"lochan", integer, 1, 16, 1},
    {"hichan", integer, 1, 16, 16},
    {"lokey", note, -1, 127, 0},
    {"hikey", note, -1, 127, 127},
    {"key", note, -1, 127, -128},
    {"lovel", integer, 0, 127, 0},
    {"hivel", integer, 0, 127, 127},
    {"lobend", integer, -8192, 8192, -8192},
    {"hibend", integer, -8192, 8192, 8192},
    {"lochanaft", integer, 0, 127, 0},
    {"hichanaft", integer, 0, 127, 127},
    {"lopolyaft", integer, 0, 127, 0},
    {"hipolyaft", integer, 0, 127, 127},
    {"lorand", real, 0, 1, 0},
    {"hirand", real, 0, 1, 1},
    {"lobpm", real, 0, 500, 0},
    {"hibpm", real, 0, 500, 500},
    {"bpmcenter", real, 1, 500, unset},
    {"bpmscaler", real, 0, 1, 1},
    {"seq_length", integer, 1, 100, 1},
    {"seq_position", integer, 1, 100, 1},
    {"chain_position", integer, 0, 65535, 0},
    {"sw_lokey", note, 0, 127, 0},
    {"sw_hikey", note, 0, 127, 127},
    {"sw_last", note, 0, 127, unset},
    {"sw_down", note, 0, 127, unset},
    {"sw_up", note, 0, 127, unset},
    {"sw_previous", note, 0, 127, unset},
    {"sw_vel", keyword, 0, 1, 0},
    {"trigger", keyword, 0, 4, 0},
    {"group", integer, INT32_MIN, max_frames, 0},
    {"off_by", integer, INT32_MIN, max_frames, 0, "offby"},
    {"off_mode", keyword, 0, 1, 0, "offmode"},
    {"off_release", real, 0, 100, unset},
    {"on_locc", integer, -1, 127, 0},
    {"on_hicc", integer, -1, 127, 127},
    {"last_note_interval", integer, -127, 127, -128},
    {"last_note_lotime", real, 0, 3600, 0},
    {"last_note_hitime", real, 0, 3600, infinity},
    {"last_same_note_lotime", real, 0, 3600, 0},
    {"last_same_note_hitime", real, 0, 3600, infinity},
    {"last_same_note_fade_out_lotime", real, 0, 3600, 0},
    {"last_same_note_fade_out_hitime", real, 0, 3600, infinity},
    {"last_same_note_fade_out", real, 0, 100, unset},
    {"one_shot_after", real, 0, 3600, unset},
    {"minimum_interactive_voices", integer, 0, 65535, 0},
    {"sample", integer, 0, UINT32_MAX, unset},
    {"delay", real, 0, 100, 0},
    {"delay_random", real, 0, 100, 0},
    {"delay_cc", real, -100, 100, 0},
    {"offset", integer, 0, max_frames, 0},
    {"offset_random", integer, 0, max_frames, 0},
    {"offset_cc", integer, 0, max_frames, 0},
    {"offset_last_note_mod", integer, -max_frames, max_frames, 0},
    {"end", integer, -max_frames, max_frames, max_frames},
    {"count", integer, 0, max_frames, 0},
    {"loop_mode", keyword, 0, 3, 0, "loopmode"},
    {"loop_start", integer, 0, max_frames, 0, "loopstart"},
    {"loop_end", integer, 0, max_frames, max_frames, "loopend"},
    {"sync_beats", real, 0, 32, 0},
    {"sync_offset", real, 0, 32, 0},
    {"transpose", integer, -127, 127, 0},
    {"tune", integer, -max_cents, max_cents, 0},
    {"pitch_keycenter", note, -127, 127, 60},
    {"pitch_keytrack", integer, -4800, 4800, 100},
    {"pitch_veltrack", integer, -max_cents, max_cents, 0},
    {"pitch_random", integer, -max_cents, max_cents, 0},
    {"bend_up", integer, -max_cents, max_cents, 200, "bendup"},
    {"bend_down", integer, -max_cents, max_cents, -200, "benddown"},
    {"bend_step", integer, 1, 1200, 1, "bendstep"},
    {"pitcheg_delay", real, 0, 100, 0, "pitch_delay"},
    {"pitcheg_start", real, 0, 100, 0, "pitch_start"},
    {"pitcheg_attack", real, 0, 100, 0, "pitch_attack"},
    {"pitcheg_attack_slope", real, 0, 1, unset, "pitch_attack_slope"},
    {"pitcheg_hold", real, 0, 100, 0, "pitch_hold"},
    {"pitcheg_decay", real, 0, 100, 0, "pitch_decay"},
    {"pitcheg_decay_slope", real, 0, 1, unset, "pitch_decay_slope"},
    {"pitcheg_sustain", real, 0, 100, 100, "pitch_sustain"},
    {"pitcheg_release", real, 0, 100, 0, "pitch_release"},
    {"pitcheg_release_slope", real, 0, 1, unset, "pitch_release_slope"},
    {"pitcheg_depth", integer, -max_cents, max_cents, 0, "pitch_depth"},
    {"pitcheg_vel2delay", real, -100, 100, 0, "pitch_vel2delay"},
    {"pitcheg_vel2attack", real, -100, 100, 0, "pitch_vel2attack"},
    {"pitcheg_vel2hold", real, -100, 100, 0, "pitch_vel2hold"},
    {"pitcheg_vel2decay", real, -100, 100, 0, "pitch_vel2decay"},
    {"pitcheg_vel2sustain", real, -100, 100, 0, "pitch_vel2sustain"},
    {"pitcheg_vel2release", real, -100, 100, 0, "pitch_vel2release"},
    {"pitcheg_vel2depth", integer, -max_cents, max_cents, 0, "pitch_vel2depth"},
    {"pitchlfo_delay", real, 0, 100, 0},
    {"pitchlfo_fade", real, 0, 100, 0},
    {"pitchlfo_freq", real, 0, 200, 0},
    {"pitchlfo_depth", integer, -max_cents, max_cents, 0},
    {"pitchlfo_depthcc", integer, -max_cents, max_cents, 0},
    {"pitchlfo_depthchanaft", integer, -max_cents, max_cents, 0},
    {"pitchlfo_depthpolyaft", integer, -max_cents, max_cents, 0},
    {"pitchlfo_freqcc", real, -200, 200, 0},
    {"pitchlfo_freqchanaft", real, -200, 200, 0},
    {"pitchlfo_freqpolyaft", real, -200, 200, 0},
    {"fil_type", keyword, 0, 5, velmo_sfz_fil_type_lpf_2p, "filtype"},
    {"cutoff", real, 0, 96000, unset},
    {"cutoff_cc", integer, -max_cents, max_cents, 0},
    {"cutoff_chanaft", integer, -max_cents, max_cents, 0},
    {"cutoff_polyaft", integer, -max_cents, max_cents, 0},
    {"resonance", real, -96, 96, 0},
    {"fil_keytrack", integer, -4800, 4800, 0},
    {"fil_keycenter", integer, 0, 127, 60},
    {"fil_veltrack", integer, -max_cents, max_cents, 0},
    {"fil_random", integer, -max_cents, max_cents, 0},
    {"fileg_delay", real, 0, 100, 0, "fil_delay"},
    {"fileg_start", real, 0, 100, 0, "fil_start"},
    {"fileg_attack", real, 0, 100, 0, "fil_attack"},
    {"fileg_attack_slope", real, 0, 1, unset, "fil_attack_slope"},
    {"fileg_hold", real, 0, 100, 0, "fil_hold"},
    {"fileg_decay", real, 0, 100, 0, "fil_decay"},
    {"fileg_decay_slope", real, 0, 1, unset, "fil_decay_slope"},
    {"fileg_sustain", real, 0, 100, 100, "fil_sustain"},
    {"fileg_release", real, 0, 100, 0, "fil_release"},
    {"fileg_release_slope", real, 0, 1, unset, "fil_release_slope"},
    {"fileg_depth", integer, -max_cents, max_cents, 0, "fil_depth"},
    {"fileg_vel2delay", real, -100, 100, 0, "fil_vel2delay"},
    {"fileg_vel2attack", real, -100, 100, 0, "fil_vel2attack"},
    {"fileg_vel2hold", real, -100, 100, 0, "fil_vel2hold"},
    {"fileg_vel2decay", real, -100, 100, 0, "fil_vel2decay"},
    {"fileg_vel2sustain", real, -100, 100, 0, "fil_vel2sustain"},
    {"fileg_vel2release", real, -100, 100, 0, "fil_vel2release"},
    {"fileg_vel2depth", integer, -max_cents, max_cents, 0, "fil_vel2depth"},
    {"fillfo_delay", real, 0, 100, 0},
    {"fillfo_fade", real, 0, 100, 0},
    {"fillfo_freq", real, 0, 200, 0},
    {"fillfo_depth", integer, -max_cents, max_cents, 0},
    {"fillfo_depthcc", integer, -max_cents, max_cents, 0},
    {"fillfo_depthchanaft", integer, -max_cents, max_cents, 0},
    {"fillfo_depthpolyaft", integer, -max_cents, max_cents, 0},
    {"fillfo_freqcc", real, -200, 200, 0},
    {"fillfo_freqchanaft", real, -200, 200, 0},
    {"fillfo_freqpolyaft", real, -200, 200, 0},
    {"volume", real, min_decibels, max_decibels, 0},
    {"volume_last_note_mod", real, min_decibels, max_decibels, 0},
    {"volume_audible_scaling", real, 0, 1, 0},
    {"volume_audible_scaling_attack_hitime", real, 0, 3600, 0},
    {"volume_audible_scaling_attack", real, 0, 1, unset},
    {"volume_audible_scaling_analysis_attack", real, 0, 100, 0.01},
    {"volume_audible_scaling_analysis_release", real, 0, 100, 0.1},
    {"dynamic_layer", integer, 0, 127, unset},
    {"pan", real, -max_percent, max_percent, 0},
    {"width", real, -max_percent, max_percent, 100},
    {"position", real, -max_percent, max_percent, 0},
    {"amp_keytrack", real, min_decibels, max_decibels, 0},
    {"amp_keycenter", integer, 0, 127, 60},
    {"amp_veltrack", real, -max_percent, max_percent, 100},
    {"amp_velcurve_", real, 0, 1, unset},
    {"amp_random", real, min_decibels, max_decibels, 0},
    {"rt_decay", real, 0, 200, 0, "rtdecay"},
    {"output", integer, 0, 1024, 0},
    {"gain_cc", real, min_decibels, max_decibels, 0},
    {"xfin_lokey", note, 0, 127, 0},
    {"xfin_hikey", note, 0, 127, 0},
    {"xfout_lokey", note, 0, 127, 127},
    {"xfout_hikey", note, 0, 127, 127},
    {"xf_keycurve", real, 0.01, 100, 0.5},
    {"xf_keycurve_smoothness", real, 0, 1, 0},
    {"xfin_lovel", integer, 0, 127, 0},
    {"xfin_hivel", integer, 0, 127, 0},
    {"xfout_lovel", integer, 0, 127, 127},
    {"xfout_hivel", integer, 0, 127, 127},
    {"xf_velcurve", real, 0.01, 100, 0.5},
    {"xf_velcurve_smoothness", real, 0, 1, 0},
    {"xfin_locc", integer, 0, 127, 0},
    {"xfin_hicc", integer, 0, 127, 0},
    {"xfout_locc", integer, 0, 127, 127},
    {"xfout_hicc", integer, 0, 127, 127},
    {"xf_cccurve", real, 0.01, 100, 0.5},
    {"xf_cccurve_smoothness", real, 0, 1, 0},
    {"ampeg_delay", real, 0, 100, 0, "amp_delay"},
    {"ampeg_start", real, 0, 100, 0, "amp_start"},
    {"ampeg_attack", real, 0, 100, 0, "amp_attack"},
    {"ampeg_attack_slope", real, 0, 1, unset, "amp_attack_slope"},
    {"ampeg_attack_last_note_mod", real, -100, 100, 0},
    {"ampeg_hold", real, 0, 100, 0, "amp_hold"},
    {"ampeg_decay", real, 0, 100, 0, "amp_decay"},
    {"ampeg_decay_slope", real, 0, 1, unset, "amp_decay_slope"},
    {"ampeg_sustain", real, 0, 100, 100, "amp_sustain"},
    {"ampeg_release", real, 0, 100, 0, "amp_release"},
    {"ampeg_release_slope", real, 0, 1, unset, "amp_release_slope"},
    {"ampeg_release_last_note_mod", real, -100, 100, 0},
    {"ampeg_vel2delay", real, -100, 100, 0, "amp_vel2delay"},
    {"ampeg_vel2attack", real, -100, 100, 0, "amp_vel2attack"},
    {"ampeg_vel2hold", real, -100, 100, 0, "amp_vel2hold"},
    {"ampeg_vel2decay", real, -100, 100, 0, "amp_vel2decay"},
    {"ampeg_vel2sustain", real, -100, 100, 0, "amp_vel2sustain"},
    {"ampeg_vel2release", real, -100, 100, 0, "amp_vel2release"},
    {"ampeg_delaycc", real, -100, 100, 0, "amp_delaycc"},
    {"ampeg_startcc", real, -100, 100, 0, "amp_startcc"},
    {"ampeg_attackcc", real, -100, 100, 0, "amp_attackcc"},
    {"ampeg_holdcc", real, -100, 100, 0, "amp_holdcc"},
    {"ampeg_decaycc", real, -100, 100, 0, "amp_decaycc"},
    {"ampeg_sustaincc", real, -100, 100, 0, "amp_sustaincc"},
    {"ampeg_releasecc", real, -100, 100, 0, "amp_releasecc"},
    {"amplfo_delay", real, 0, 100, 0},
    {"amplfo_fade", real, 0, 100, 0},
    {"amplfo_freq", real, 0, 200, 0},
    {"amplfo_depth", real, min_decibels, max_decibels, 0},
    {"amplfo_depthcc", real, min_decibels, max_decibels, 0},
    {"amplfo_depthchanaft", real, min_decibels, max_decibels, 0},
    {"amplfo_depthpolyaft", real, min_decibels, max_decibels, 0},
    {"amplfo_freqcc", real, -200, 200, 0},
    {"amplfo_freqchanaft", real, -200, 200, 0},
    {"amplfo_freqpolyaft", real, -200, 200, 0},
    {"amp_fade_in", real, 0, 100, 0},
    {"amp_fade_in_slope", real, 0, 1, 0.5},
    {"amp_fade_out", real, 0, 100, 0},
    {"amp_fade_out_slope", real, 0, 1, 0.5},
    {"amp_fade_out_start", real, 0, 3600, unset},
    {"eq1_freq", real, 0, 30000, 50},
    {"eq2_freq", real, 0, 30000, 500},
    {"eq3_freq", real, 0, 30000, 5000},
    {"eq1_freqcc", real, -30000, 30000, 0},
    {"eq2_freqcc", real, -30000, 30000, 0},
    {"eq3_freqcc", real, -30000, 30000, 0},
    {"eq1_vel2freq", real, -30000, 30000, 0},
    {"eq2_vel2freq", real, -30000, 30000, 0},
    {"eq3_vel2freq", real, -30000, 30000, 0},
    {"eq1_bw", real, 0, 32, 1},
    {"eq2_bw", real, 0, 32, 1},
    {"eq3_bw", real, 0, 32, 1},
    {"eq1_bwcc", real, -32, 32, 0},
    {"eq2_bwcc", real, -32, 32, 0},
    {"eq3_bwcc", real, -32, 32, 0},
    {"eq1_gain", real, min_decibels, max_decibels, 0},
    {"eq2_gain", real, min_decibels, max_decibels, 0},
    {"eq3_gain", real, min_decibels, max_decibels, 0},
    {"eq1_gaincc", real, min_decibels, max_decibels, 0},
    {"eq2_gaincc", real, min_decibels, max_decibels, 0},
    {"eq3_gaincc", real, min_decibels, max_decibels, 0},
    {"eq1_vel2gain", real, min_decibels, max_decibels, 0},
    {"eq2_vel2gain", real, min_decibels, max_decibels, 0},
    {"eq3_vel2gain", real, min_decibels, max_decibels, 0},
    {"effect1", real, 0, 100, 0},
    {"effect2", real, 0, 100, 0},
};

constexpr std::array<double, velmo_sfz_opcode_count> velmo_sfz_opcode_defaults = []
{
    std::array<double, velmo_sfz_opcode_count> defaults{};
    std::ranges::transform(velmo_sfz_opcode_tokens, defaults.begin(), &velmo_sfz_opcode_token::default_value);
    return defaults;
}();

namespace
{

bool enter_names(HashTable* table, uint32_t index)
{
    const velmo_sfz_opcode_token& token = velmo_sfz_opcode_tokens[index];
    const char* without_prefix = std::string_view(token.name).starts_with("on_") ? token.name + 3 : nullptr;
    for (const char* name : {token.name, token.alias, without_prefix})
        if (name && HashTablePut(table, name, HashTableValueFromNumber(index + 1)) != 0)
            return false;
    return true;
}

uint16_t look_up(const velmo_mixer* mixer, std::string_view name)
{
    char lowered[longest_name + 1];
    *std::ranges::transform(name, lowered, velmo_sfz_to_lower).out = 0;
    return static_cast<uint16_t>(HashTableNumberFromValue(HashTableGet(&mixer->sfz_opcodes, lowered)));
}

} // namespace

bool velmo_sfz_opcode_takes_suffix(velmo_sfz_opcode_index opcode)
{
    const std::string_view name = velmo_sfz_opcode_tokens[opcode].name;
    return name.ends_with("cc") || name.ends_with('_');
}

velmo_result velmo_sfz_get_opcode_datatype(uint16_t opcode, velmo_sfz_datatype* datatype)
{
    if (opcode >= velmo_sfz_opcode_count || !datatype)
        return velmo_error_invalidinput;
    *datatype = velmo_sfz_opcode_tokens[opcode].type;
    return velmo_success;
}

velmo_result velmo_mixer_populate_sfz_opcode_table(velmo_mixer* mixer)
{
    if (!HashTableIsEmpty(&mixer->sfz_opcodes))
        return velmo_success;

    for (uint32_t index = 0; index < velmo_sfz_opcode_count; ++index)
    {
        if (!enter_names(&mixer->sfz_opcodes, index))
        {
            HashTableRemoveAll(&mixer->sfz_opcodes);
            return velmo_error_outofmemory;
        }
    }
    return velmo_success;
}

uint16_t velmo_mixer_find_sfz_opcode(const velmo_mixer* mixer, const char* text, uint32_t suffix_position,
                                     uint32_t length)
{
    if (length > longest_name)
        return 0;

    const std::string_view name(text, length);
    if (suffix_position != 0)
        if (const uint16_t stem = look_up(mixer, name.substr(0, suffix_position)))
            return stem;
    return look_up(mixer, name);
}
