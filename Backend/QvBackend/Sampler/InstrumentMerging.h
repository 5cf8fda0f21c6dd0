// Where a merge meets the models. Message thread.

#pragma once

#include "QvBackend/Processing/Merging/QvMicMerging.h"

namespace Sampler
{
class QvInstrumentModel;
class QvSamplerModel;
} // namespace Sampler

namespace Sampler::MicMerging
{

/// For findNameError(): the titles and ids of the instrument's positions, loaded or only in the library, and what lies
/// in its folder.
std::vector<std::string> listTakenNames(const QvSamplerModel& sampler, const QvInstrumentModel& instrument);

/// False when every position is off, muted or silenced by another's solo.
bool hasSources(const QvInstrumentModel& instrument);

/// The sources are the positions that are heard, as loud as they are; with none there is nothing to run. Takes line
/// breaks, tabs and outer blanks out of the instrument's title first.
///
/// `onComplete` enters the new position into the library and into every loaded copy of the instrument, and leaves it as
/// the only one that is on in this copy, without a solo, if that is still loaded. The sampler outlives the data; the
/// instrument needn't.
ProcessData makeProcessData(QvSamplerModel& sampler, QvInstrumentModel& instrument, const std::string& name);

} // namespace Sampler::MicMerging
