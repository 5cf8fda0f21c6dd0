// Copies that take the places of their sources, when instruments are remapped or a child moves to another one. They
// keep what the user has set, also where a mere duplicate begins anew. Message thread.

#pragma once

#include <memory>
#include <string>

namespace Sampler
{

class QvArticulationModel;
class QvInstrumentModel;
class QvPolyMapPresetModel;
class QvSamplerModel;
class QvSharedSort;

/// Listed, with the source's settings and microphone positions, and without children.
std::shared_ptr<QvInstrumentModel> addSuccessor(QvSamplerModel& sampler, const QvInstrumentModel& source,
                                                const std::string& title, int midiChannel);

/// The copy is inactive, and keeps the switch that the instrument has given it.
std::shared_ptr<QvArticulationModel> addSuccessor(QvInstrumentModel& instrument, const QvArticulationModel& source);
std::shared_ptr<QvPolyMapPresetModel> addSuccessor(QvInstrumentModel& instrument, const QvPolyMapPresetModel& source);
std::shared_ptr<QvSharedSort> addSuccessor(QvInstrumentModel& instrument, const QvSharedSort& source);

/// Gives the instrument a child of another that plays the same content, ready to play. When its files can't be read,
/// that is thrown, and the instrument is as before.
std::shared_ptr<QvSharedSort> addPlayingSuccessor(QvInstrumentModel& instrument, const QvInstrumentModel& formerOwner,
                                                  const QvSharedSort& source);

/// Removes an instrument that couldn't be filled. An open editor doesn't answer by selecting, and so changing, another.
void takeBack(QvSamplerModel& sampler, const std::shared_ptr<QvInstrumentModel>& instrument);

} // namespace Sampler
