#include "Stretching/Stretcher.h"

#include <rubberband/RubberBandStretcher.h>

#include <algorithm>
#include <cmath>

namespace Sampler
{
namespace
{

using Kit = RubberBand::RubberBandStretcher;

/// Rubber Band answers in hops of uneven length, and doesn't stretch an attack. Staying this far ahead, and further
/// by as much as the sound is slowed down, fills every request.
constexpr double reserveSeconds = 0.025;

/// A note's attack gives less than its input promises. Asking for this much more at the start makes up for that in the
/// first call, which live is made on another thread, and not in the next ones.
constexpr std::uint32_t attackFrames = 1024;

/// Fed in small pieces, Rubber Band never has to grow its input buffer.
constexpr std::uint32_t feedFrames = 256;

Kit::Options optionsFor(Stretcher::Mode mode)
{
    constexpr Kit::Options always =
        Kit::OptionProcessRealTime | Kit::OptionThreadingNever | Kit::OptionChannelsTogether;
    switch (mode)
    {
    case Stretcher::Mode::finest: return always | Kit::OptionEngineFiner;
    case Stretcher::Mode::faster: return always | Kit::OptionEngineFaster;
    case Stretcher::Mode::cheapest: break;
    }
    return always | Kit::OptionEngineFaster | Kit::OptionWindowShort;
}

/// Rubber Band would otherwise write to standard error from the audio thread.
struct SilentLogger : Kit::Logger
{
    void log(const char*) override {}
    void log(const char*, double) override {}
    void log(const char*, double, double) override {}
};

/// At extreme factors Rubber Band can give out what isn't a number, which would stay in every filter behind it.
float finiteOrZero(float sample)
{
    return std::isfinite(sample) ? sample : 0.0f;
}

bool isWithin(float value, float low, float high)
{
    return value >= low && value <= high;
}

} // namespace

Stretcher::Mode Stretcher::modeFor(float quality)
{
    if (quality < 0.5f)
        return Mode::cheapest;
    return quality < 1.0f ? Mode::faster : Mode::finest;
}

Stretcher::Stretcher(const Format& format)
    : format(format),
      kit(std::make_unique<Kit>(format.sampleRate, format.channels, std::make_shared<SilentLogger>(),
                                optionsFor(format.mode))),
      planeSamples(std::size_t{maxOutputFrames} * format.channels)
{
    for (std::size_t channel = 0; channel < format.channels; ++channel)
        planes.push_back(&planeSamples[channel * maxOutputFrames]);
}

Stretcher::~Stretcher() = default;

void Stretcher::warmUp()
{
    for (const float stretch : {0.25f, 0.5f, 1.1f, 2.0f, 4.0f})
    {
        setFactors(stretch, 1.0f);
        feed(nullptr, std::max<std::size_t>(kit->getSamplesRequired(), feedFrames));
        while (getFramesBuffered() > 0)
            retrieve(nullptr, maxOutputFrames);
    }
    setFactors(1.0f, 1.0f);
    kit->reset();
}

bool Stretcher::setFactors(float stretch, float pitch)
{
    if (!isWithin(stretch, 0.01f, 100.0f) || !isWithin(pitch, 0.01f, 100.0f) ||
        !isWithin(stretch * pitch, 0.1f, 100.0f))
        return false;

    stretchFactor = stretch;
    pitchFactor = pitch;
    kit->setTimeRatio(stretch);
    kit->setPitchScale(pitch);
    return true;
}

std::uint32_t Stretcher::getFramesNeeded(std::uint32_t outputFrames)
{
    if (state == State::fresh)
        begin();
    requestedOutputFrames = std::min(outputFrames, maxOutputFrames);
    requiredInputFrames = 0;

    const double reserve = reserveSeconds * format.sampleRate * std::max(stretchFactor, 1.0f);
    const double missing = startDelay + requestedOutputFrames + reserve - getFramesBuffered();
    if (state == State::processing && missing > 0)
    {
        const double needed =
            kit->getSamplesRequired() + std::ceil(missing / stretchFactor) + (startDelay > 0 ? attackFrames : 0);
        requiredInputFrames = static_cast<std::uint32_t>(std::min<double>(needed, maxInputFrames));
    }
    return requiredInputFrames;
}

std::uint32_t Stretcher::process(const float* input, std::uint32_t inputFrames, float* output)
{
    if (state == State::processing)
    {
        const std::uint32_t taken = std::min(inputFrames, requiredInputFrames);
        feed(input, taken);
        setTransients(Kit::OptionTransientsMixed);
        framesOwed += double{stretchFactor} * taken;
        if (taken < requiredInputFrames)
            state = State::flushing;
    }
    if (state == State::flushing)
        return drain(output);

    // Only extreme factors need more input than one call may bring; the sound then starts that much later.
    const std::uint32_t silence = requestedOutputFrames - std::min(requestedOutputFrames, getFramesBuffered());
    float* const sound = std::fill_n(output, silence * format.channels, 0.0f);
    framesOwed -= retrieve(sound, requestedOutputFrames - silence);
    return requestedOutputFrames;
}

std::uint32_t Stretcher::getLatency() const
{
    return getFramesBuffered() + static_cast<std::uint32_t>(kit->getStartDelay());
}

std::uint32_t Stretcher::getFramesBuffered() const
{
    return static_cast<std::uint32_t>(std::max(kit->available(), 0));
}

void Stretcher::reset()
{
    if (state != State::fresh)
        kit->reset();
    state = State::fresh;
    requiredInputFrames = 0;
    framesOwed = 0.0;
}

void Stretcher::begin()
{
    state = State::processing;
    setTransients(Kit::OptionTransientsCrisp);
    startDelay = static_cast<std::uint32_t>(kit->getStartDelay());
    feed(nullptr, static_cast<std::uint32_t>(kit->getPreferredStartPad()));
}

/// The faster engine needs a full phase reset at a note's start, or the note loses level. Later it mistakes steady
/// tones for attacks, and a full reset would tick and detune them.
void Stretcher::setTransients(int option)
{
    if (format.mode != Mode::finest)
        kit->setTransientsOption(option);
}

void Stretcher::feed(const float* input, std::uint32_t frames)
{
    for (std::uint32_t done = 0; done < frames; done += feedFrames)
    {
        const std::uint32_t count = std::min(feedFrames, frames - done);
        for (std::size_t channel = 0; channel < format.channels; ++channel)
            for (std::size_t i = 0; i < count; ++i)
                planes[channel][i] = input != nullptr ? input[(done + i) * format.channels + channel] : 0.0f;
        kit->process(planes.data(), count, false);
        dropStartDelay();
    }
}

void Stretcher::dropStartDelay()
{
    while (startDelay > 0 && getFramesBuffered() > 0)
        startDelay -= retrieve(nullptr, startDelay);
}

std::uint32_t Stretcher::retrieve(float* output, std::uint32_t frames)
{
    const std::size_t count = kit->retrieve(planes.data(), std::min({frames, maxOutputFrames, getFramesBuffered()}));
    if (output != nullptr)
        for (std::size_t channel = 0; channel < format.channels; ++channel)
            for (std::size_t i = 0; i < count; ++i)
                output[i * format.channels + channel] = finiteOrZero(planes[channel][i]);
    return static_cast<std::uint32_t>(count);
}

std::uint32_t Stretcher::drain(float* output)
{
    const auto wanted = static_cast<std::uint32_t>(std::clamp<double>(framesOwed, 0, requestedOutputFrames));
    for (std::uint32_t fed = 0; getFramesBuffered() < wanted && fed < maxInputFrames; fed += feedFrames)
        feed(nullptr, feedFrames);

    const std::uint32_t written = retrieve(output, wanted);
    framesOwed -= written;
    if (written == 0)
        reset();
    return written;
}

} // namespace Sampler
