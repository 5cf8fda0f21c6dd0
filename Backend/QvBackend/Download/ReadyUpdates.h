// Finds updates that can be installed within moments. An update can't be installed while its instrument is loaded. So
// the stand-alone player waits for such updates before it restores the last session.

#pragma once

namespace Sampler
{

class QvLibraryModel;

/// Returns true if there is a downloaded update that can be installed right now. Doesn't count updates that have to be
/// copied to another disk, or that wait for a missing disk or another program. Message thread only.
bool isUpdateReady(const QvLibraryModel& library);

} // namespace Sampler
