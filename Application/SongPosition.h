// Where an LV2 host is in its song, from the fields in which it tells it.

#pragma once

#include <limits>
#include <optional>

namespace Sampler
{

/// Hosts agree on the fields, but not on what a beat is where the time signature doesn't count quarter notes. So of
/// the ways to read them that one holds by which the song moves on as evenly as its frames do.
///
/// Audio thread: no locks, no allocation.
class SongPosition
{
public:
    static constexpr double untold = std::numeric_limits<double>::quiet_NaN();

    /// The fields of LV2's `time:Position`.
    struct Fields
    {
        double frame = untold, speed = untold;
        double bar = untold, barBeat = untold, beat = untold;
        double beatsPerBar = untold, beatUnit = untold, beatsPerMinute = untold;
    };

    explicit SongPosition(double hostSampleRate) : sampleRate(hostSampleRate) {}

    /// In quarter notes. Nothing when the host doesn't tell it.
    std::optional<double> read(const Fields& fields);

private:
    const double sampleRate;
    double lastFrame = 0.0, lastPosition = 0.0;
    std::size_t way = 0;
};

} // namespace Sampler
