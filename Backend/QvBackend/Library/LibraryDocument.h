// Reads and writes "Library.json", the JSON document that contains the library.

#pragma once

namespace Sampler
{

class JSONNode;
class QvLibraryMicPositionModel;
class QvLibraryModel;

/// Updates the existing objects of the library instead of replacing them, so pointers to them stay valid. Throws an
/// exception at the first error, and keeps the values that it has read before.
void readLibrary(const JSONNode& file, QvLibraryModel& library);
void writeLibrary(QvLibraryModel& library, JSONNode& file);

/// Adds a hash to each instrument of a loaded document. readLibrary() then skips the instruments that haven't changed
/// since it last read them.
void addContentHashes(const JSONNode& file);

/// Returns true if the file of the position was moved and this process has found it again, but "Library.json" still
/// contains the old path.
bool wasFileMoved(const QvLibraryMicPositionModel& position);

} // namespace Sampler
