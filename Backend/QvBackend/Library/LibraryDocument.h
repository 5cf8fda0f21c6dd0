// What "Library.json" says of the library. One description of each node serves both reading and writing.

#pragma once

namespace Sampler
{

class JSONNode;
class QvLibraryMicPositionModel;
class QvLibraryModel;

/// What is read goes into the nodes that are there, so that whoever holds one keeps it. Throws at the first fault, and
/// keeps what came before it.
void readLibrary(const JSONNode& file, QvLibraryModel& library);
void writeLibrary(QvLibraryModel& library, JSONNode& file);

/// With these, `readLibrary` passes over the instruments that are as it has last read them.
void addContentHashes(const JSONNode& file);

/// Whether this process has found the position elsewhere than the file says.
bool hasFoundPath(const QvLibraryMicPositionModel& position);

} // namespace Sampler
