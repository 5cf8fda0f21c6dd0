/*
 * Gives the mixer a table of callbacks and writes down in a ProbeEffect how they are called. Each
 * instance holds just its format and gain, while the recordings go to the one probe that
 * registerWith() passes as user data, so several instances add to the same members. The callbacks
 * take no lock for this, so tests should read the members between renders.
 */
#include "testing/ProbeEffect.h"

#include "runtime/velmo_memory.h"
#include "testing/TestMixer.h"

namespace test
{
namespace
{

struct Instance
{
    uint32_t sampleRate;
    uint8_t channels;
    double gain;
};

// Both user data pointers in the table are the same ProbeEffect, so this cast fits whichever of
// them a callback receives.
ProbeEffect& probeOf(void* userData)
{
    return *static_cast<ProbeEffect*>(userData);
}

void* create(uint32_t, uint32_t sampleRate, uint8_t channels, const velmo_memory_functions* memory, void*)
{
    Instance* instance = velmo_allocate<Instance>(memory);
    // If the allocation fails, null is returned and nothing is written. A new instance has gain 1,
    // so it passes input 0 on unchanged.
    if (instance)
        *instance = {sampleRate, channels, 1.0};
    return instance;
}

bool getGain(void* instance, uint8_t, velmo_effect_parameter* gain, void*)
{
    *gain = velmo_double_parameter(static_cast<Instance*>(instance)->gain);
    return true;
}

bool setGain(void* instance, uint8_t, velmo_effect_parameter gain, void*)
{
    // `as_double` holds the value only if the type says so. Any other type is refused, and the old
    // gain stays.
    if (gain.type != velmo_parameter_type_double)
        return false;
    static_cast<Instance*>(instance)->gain = gain.value.as_double;
    return true;
}

void process(void* opaque, const float* const* inputs, uint16_t frames, float* output, void* userData)
{
    const Instance& instance = *static_cast<Instance*>(opaque);
    // One entry per call, not per block: 512 frames that are processed in two parts, split at
    // frame 200, give spans of 200 and 312 frames.
    probeOf(userData).spans.push_back({frames, instance.gain});
    probeOf(userData).processedSampleRate = instance.sampleRate;
    // Samples are interleaved, so the loop covers frames * channels. The gain applies only to
    // input 0: with gain 1, the inputs 0.5 and 0.25 give 0.5 + 25 = 25.5, which shows the share of
    // each input.
    for (int i = 0; i < frames * instance.channels; ++i)
        output[i] = inputs[0][i] * static_cast<float>(instance.gain) + inputs[1][i] * ProbeEffect::sideChainWeight;
}

// Overwrites the previous values, so after several changes only the last one can be seen.
void setTempo(void*, uint16_t frame, double bpm, void* userData)
{
    probeOf(userData).bpm = bpm;
    probeOf(userData).tempoFrame = frame;
}

void setTimeSignature(void*, uint16_t numerator, uint16_t denominator, uint16_t, void* userData)
{
    probeOf(userData).numerator = numerator;
    probeOf(userData).denominator = denominator;
}

} // namespace

void ProbeEffect::registerWith(velmo_mixer* mixer)
{
    const auto noText = [](uint8_t, char* text) { *text = '\0'; };
    // The lambdas capture nothing, as the table needs plain function pointers, and reach the probe
    // through their user data. `hasTail` and `highestSampleRate` are read at each call, so a test
    // can still change them after the registration.
    const velmo_custom_effect effect{
        .info = {.name = "Probe",
                 .version = 2,
                 .versions_compatible = [](uint32_t version, void*) { return version <= 2; },
                 .parameter_count = 1,
                 .get_parameter_descriptive_name = noText,
                 .get_parameter_value_unit_label = noText,
                 .get_parameter_type = [](uint8_t) { return velmo_parameter_type_double; },
                 .get_double_parameter_range = [](uint8_t, double*, double*) {},
                 .get_int32_parameter_range = [](uint8_t, int32_t*, int32_t*) {},
                 .get_int32_option_parameter_descriptive_name = [](uint8_t, int32_t, char*) {},
                 .input_count = 2,
                 .get_input_descriptive_name = noText,
                 .supports_sample_rate = [](uint32_t rate, void* probe)
                 { return rate <= probeOf(probe).highestSampleRate; },
                 .supports_channels = [](uint8_t, void*) { return true; },
                 .user_data = this},
        .create_instance = create,
        .get_parameter = getGain,
        .set_parameter = setGain,
        .process = process,
        .is_silent = [](void*, void* probe) { return !probeOf(probe).hasTail; },
        .reset_processing_state = [](void*, void* probe) { ++probeOf(probe).resets; },
        .set_tempo = setTempo,
        .set_time_signature = setTimeSignature,
        .get_latency = [](void*, void*) { return uint32_t{0}; },
        .free_instance = [](void* instance, const velmo_memory_functions* memory, void*)
        { velmo_deallocate(memory, instance); },
        .instance_user_data = this,
    };
    require(velmo_register_custom_effect(mixer, &effect));
}

} // namespace test
