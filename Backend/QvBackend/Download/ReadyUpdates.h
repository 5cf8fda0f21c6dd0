// Whoever loads instruments by himself lets an update go first that has been waiting for them to be free.

#pragma once

namespace Sampler
{

class QvLibraryModel;

/// Message thread. A finished update takes its place in a moment, unless this program loads the instrument before: it
/// waits for no copy, no missing disk and no other program.
bool isUpdateReady(const QvLibraryModel& library);

} // namespace Sampler
