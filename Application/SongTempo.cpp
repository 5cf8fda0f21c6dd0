#include "SongTempo.h"

#include <cmath>
#include <utility>

namespace Sampler
{
namespace
{

/// In seconds: long enough for hosts that count in ticks of 1/1920, short enough for a steep ramp.
constexpr double measuringTime = 0.1;
/// In quarter notes per minute.
constexpr double clearDifference = 1.0;
/// In seconds, less than a frame.
constexpr double jump = 1e-6;

} // namespace

double SongTempo::follow(double time, double quarterNotes, double toldTempo, double blockLength)
{
    const bool hasJumped = std::abs(time - std::exchange(expectedTime, time + blockLength)) > jump;
    if (hasJumped || toldTempo != std::exchange(lastToldTempo, toldTempo))
    {
        measured = trend = 0.0;
        restart(time, quarterNotes);
    }
    else if (const double passed = time - startTime; passed >= measuringTime)
    {
        const double tempo = (quarterNotes - startPosition) / passed * 60.0;
        trend = measured > 0.0 ? tempo - measured : 0.0;
        measured = tempo;
        restart(time, quarterNotes);
    }
    // Until the next measurement is done, the song goes on as it has slowed down or sped up.
    return measured > 0.0 && std::abs(measured - toldTempo) > clearDifference ? measured + trend : toldTempo;
}

void SongTempo::restart(double time, double quarterNotes)
{
    startTime = time;
    startPosition = quarterNotes;
}

} // namespace Sampler
