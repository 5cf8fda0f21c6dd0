// What a mic-position file says about the position itself. Faults throw as in ApplyValue.h.

#pragma once

namespace Sampler
{

class QvInstrumentModel;
class QvMicPositionFile;
class QvMicPositionModel;

/// Id, title, sort index and the file's path.
void applyMicPositionIdentity(const QvMicPositionFile& file, QvMicPositionModel& position);
void applyMicPositionMixerSettings(const QvMicPositionFile& file, QvMicPositionModel& position);
void applyAdaptiveLegato(const QvMicPositionFile& file, QvMicPositionModel& position);

enum class KnownBuses
{
    overwrite,
    keep
};

/// The buses belong to the instrument: files that name the same one configure it in turn.
void applyMicEffects(const QvMicPositionFile& file, KnownBuses knownBuses, QvInstrumentModel& instrument);

} // namespace Sampler
