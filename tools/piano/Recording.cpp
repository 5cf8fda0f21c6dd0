#include "Recording.h"

#include <juce_audio_formats/juce_audio_formats.h>

#include <numbers>
#include <numeric>
#include <span>

namespace piano
{
namespace
{

using Signal = std::span<const float>;

constexpr float silentPeak = 0.001f;
/// The note begins where the recording exceeds this part of its peak level. Before a very soft note, the noises of the
/// key reach about half of this threshold.
constexpr float attackThreshold = 0.12f;
constexpr double secondsBeforeAttack = 0.004;
constexpr double judgedSeconds = 0.3;
/// In cents. Recordings can be too high or too low by up to this value. It is large because the highest strings can be
/// a semitone too high.
constexpr int widestDetuning = 150;

Signal getJudgedPart(const Recording& recording, Signal signal, int start)
{
    const Signal rest = signal.subspan(std::min<std::size_t>(start, signal.size()));
    return rest.first(std::min<std::size_t>(recording.toFrames(judgedSeconds), rest.size()));
}

double correlate(Signal a, Signal b)
{
    return std::transform_reduce(a.begin(), a.begin() + std::min(a.size(), b.size()), b.begin(), 0.0);
}

double correlate(const Recording& a, int startOfA, const Recording& b, int startOfB)
{
    return correlate(getJudgedPart(a, a.mid, startOfA), getJudgedPart(b, b.mid, startOfB)) +
           correlate(getJudgedPart(a, a.side, startOfA), getJudgedPart(b, b.side, startOfB));
}

/// Uses Goertzel's algorithm to calculate the power of the signal at this frequency.
double measurePower(Signal signal, double cyclesPerFrame)
{
    const double coefficient = 2 * std::cos(2 * std::numbers::pi * cyclesPerFrame);
    double last = 0, beforeLast = 0;
    for (const float value : signal)
        beforeLast = std::exchange(last, value + coefficient * last - beforeLast);
    return last * last + beforeLast * beforeLast - coefficient * last * beforeLast;
}

/// Returns the number from `first` to `last` for which `score` returns the highest value.
template <typename Score>
int findBest(int first, int last, Score score)
{
    std::vector<double> scores;
    for (int argument = first; argument <= last; ++argument)
        scores.push_back(score(argument));
    return first + static_cast<int>(std::ranges::max_element(scores) - scores.begin());
}

} // namespace

Recording readRecording(const std::filesystem::path& file, std::optional<double> seconds)
{
    juce::AudioFormatManager formats;
    formats.registerBasicFormats();
    const std::unique_ptr<juce::AudioFormatReader> reader(
        formats.createReaderFor(juce::File(juce::String::fromUTF8(std::filesystem::absolute(file).c_str()))));
    if (!reader)
        throw std::runtime_error("Can't read " + file.string() + ".");

    Recording recording{.sampleRate = reader->sampleRate};
    juce::AudioBuffer<float> audio(2,
                                   seconds ? recording.toFrames(*seconds) : static_cast<int>(reader->lengthInSamples));
    audio.clear();
    const auto frames = std::min<juce::int64>(audio.getNumSamples(), reader->lengthInSamples);
    if (!reader->read(&audio, 0, static_cast<int>(frames), 0, true, true))
        throw std::runtime_error("Can't read " + file.string() + ".");
    if (audio.getMagnitude(0, audio.getNumSamples()) < silentPeak)
        throw std::runtime_error(file.string() + " is silent.");

    for (int frame = 0; frame < audio.getNumSamples(); ++frame)
    {
        const float left = audio.getSample(0, frame), right = audio.getSample(1, frame);
        recording.mid.push_back((left + right) / 2);
        recording.side.push_back((left - right) / 2);
    }
    return recording;
}

void setWidth(Recording& recording, double width)
{
    for (float& value : recording.side)
        value *= static_cast<float>(width);
}

int findStart(const Recording& recording)
{
    std::vector<float> louderChannel(recording.mid.size());
    std::ranges::transform(recording.mid, recording.side, louderChannel.begin(),
                           [](float mid, float side) { return std::abs(mid) + std::abs(side); });

    const float threshold = attackThreshold * std::ranges::max(louderChannel);
    const auto attack = std::ranges::find_if(louderChannel, [&](float value) { return value >= threshold; });
    return std::max(0, static_cast<int>(attack - louderChannel.begin()) - recording.toFrames(secondsBeforeAttack));
}

int alignStart(const Recording& recording, int start, int reach, const Recording& model, int modelStart)
{
    return findBest(std::max(0, start - reach), start + reach,
                    [&](int frame) { return correlate(recording, frame, model, modelStart); });
}

double measureLevel(const Recording& recording, int start)
{
    return 10 * std::log10(correlate(recording, start, recording, start) / recording.toFrames(judgedSeconds));
}

int measureDetuning(const Recording& recording, int start, double frequency)
{
    return findBest(-widestDetuning, widestDetuning,
                    [&](int cents)
                    {
                        const double cyclesPerFrame = frequency * std::exp2(cents / 1200.0) / recording.sampleRate;
                        return measurePower(getJudgedPart(recording, recording.mid, start), cyclesPerFrame) +
                               measurePower(getJudgedPart(recording, recording.side, start), cyclesPerFrame);
                    });
}

} // namespace piano
