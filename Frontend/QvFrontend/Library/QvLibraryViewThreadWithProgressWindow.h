// Imports every microphone position below a folder, behind a progress window.

#pragma once

#include "QvFrontend/Toolkit/Dialogs/Asking.h"

namespace Sampler
{

class QvLibraryModel;

/// It works on the message thread, a file at each tick of a timer. At the end the library is saved and indexed, and one
/// message names the files that were left out, and one those that replace what is still there. "Cancel" and the
/// destructor bring that end before the next file.
class QvLibraryViewThreadWithProgressWindow : private juce::Timer
{
public:
    /// The library outlives the import.
    QvLibraryViewThreadWithProgressWindow(QvLibraryModel& libraryModel, const juce::File& folder,
                                          juce::Component* centreAround);
    ~QvLibraryViewThreadWithProgressWindow() override;

private:
    void timerCallback() override;
    bool isWalking() const { return walk != juce::RangedDirectoryIterator(); }
    void walkOn();
    void importFile(const juce::File& file);
    void finish();

    QvLibraryModel& library;
    const juce::File root;
    juce::RangedDirectoryIterator walk;
    std::vector<juce::File> files;
    std::size_t doneCount = 0;
    std::string errorText, replacementText;
    Progress progress;
};

} // namespace Sampler
