// Imports all microphone positions in a folder, while a window shows the progress.

#pragma once

#include "QvBackend/Files/MicPosition/MicPositionSearch.h"
#include "QvFrontend/Toolkit/Dialogs/Asking.h"

namespace Sampler
{

class QvLibraryModel;

/// A timer imports one file after the other on the message thread. At the end, the library is saved. If some files
/// couldn't be imported, a message lists them. If content was replaced because new content has the same IDs, another
/// message lists the replaced content.
///
/// If the user clicks "Cancel" or this object is destroyed, the import ends before the next file.
class QvLibraryViewThreadWithProgressWindow : private juce::Timer
{
public:
    /// The library must outlive this object. At the end, `onImported` is called with the ID of the first imported
    /// instrument. It isn't called if nothing could be imported, or if this object is destroyed earlier.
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
    /// The index of the file that will be imported next. Its name is already visible in the window. Not set while the
    /// folder is still being searched for files.
    std::optional<std::size_t> shown;
    std::string firstInstrumentId, errorText, replacementText;
    std::function<void(const std::string&)> showInstrument;
    Progress progress;
};

} // namespace Sampler
