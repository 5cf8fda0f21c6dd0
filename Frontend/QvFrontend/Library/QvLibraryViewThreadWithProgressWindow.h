// Imports every microphone position below a folder, behind a progress window.

#pragma once

#include "QvBackend/Files/MicPosition/MicPositionSearch.h"
#include "QvFrontend/Toolkit/Dialogs/Asking.h"

namespace Sampler
{

class QvLibraryModel;

/// What the search has found is imported on the message thread, a file at each tick of a timer. At the end the library
/// is saved and indexed, and one message names the files that were left out, and one those that replace what is still
/// there. "Cancel" and the destructor bring that end before the next file.
class QvLibraryViewThreadWithProgressWindow : private juce::Timer
{
public:
    /// The library outlives the import. At its end, unless that is the destructor's, `onImported` gets the id of the
    /// first instrument that it has brought.
    QvLibraryViewThreadWithProgressWindow(QvLibraryModel& libraryModel, const juce::File& folder,
                                          juce::Component* centreAround,
                                          std::function<void(const std::string& instrumentId)> onImported);
    ~QvLibraryViewThreadWithProgressWindow() override;

private:
    void timerCallback() override;
    void importFile(const std::string& path);
    void finish();

    QvLibraryModel& library;
    const std::string root;
    const MicPositionSearch search;
    /// The file whose name is shown, and which comes next.
    std::optional<std::size_t> shown;
    std::string firstInstrumentId, errorText, replacementText;
    std::function<void(const std::string&)> showInstrument;
    Progress progress;
};

} // namespace Sampler
