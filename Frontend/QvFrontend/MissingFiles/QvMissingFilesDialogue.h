// Lists the missing microphone positions, and searches a folder of the user's choice for them.

#pragma once

#include "QvFrontend/MissingFiles/QvMissingFilesDialogueListBox.h"
#include "QvFrontend/MissingFiles/QvMissingFilesProcess.h"
#include "QvFrontend/Toolkit/Dialogs/Asking.h"
#include "QvFrontend/Toolkit/Widgets/DialogButton.h"

namespace Sampler
{

/// The content of a modal dialog window, whose modal state it ends with one of the two results. The paths that a
/// search has found are entered in the library when it ends, also when it was cancelled.
class QvMissingFilesDialogue : public juce::Component, private juce::Timer
{
public:
    static constexpr int skipped = 0, allFound = 1;

    /// The model outlives it.
    QvMissingFilesDialogue(std::vector<MissingPosition> missingPositions, const QvSamplerModel& samplerModel,
                           const juce::String& skipText);

    void searchFiles(const juce::File& folder);
    bool isSearching() const { return isTimerRunning(); }
    /// Does nothing without a search.
    void endSearch();

    /// The keys of all positions that its searches have found.
    const juce::StringArray& getFoundKeys() const { return foundKeys; }
    const juce::String& getMessage() const { return message; }

    void paint(juce::Graphics& graphics) override;
    void resized() override;

private:
    void onRelocate();
    void onSkip();
    void onSearchEntireLibrary();
    void timerCallback() override;
    void showPositions(std::vector<MissingPosition> newPositions);
    void close(int result);
    void paintExclamationMark(juce::Graphics& graphics) const;
    void paintProgress(juce::Graphics& graphics) const;

    const QvSamplerModel& model;
    std::vector<MissingPosition> positions;
    juce::StringArray foundKeys;

    juce::String message{"One or more files are missing:"}, status;
    /// No bar is shown at 0.
    double progress = 0;
    int dotCounter = 0;

    QvMissingFilesDialogueListBox listBox;
    DialogButton relocateButton{"relocateButton", "Relocate..."};
    DialogButton skipButton;
    DialogButton searchEntireLibraryButton{"searchEntireLibraryButton", "Search Entire Library..."};
    juce::Viewport viewport{"new viewport"};

    Asking folderChooser;
    std::unique_ptr<QvMissingFilesProcess> search;
};

} // namespace Sampler
