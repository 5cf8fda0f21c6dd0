// Lists the missing microphone positions, and searches for them in a folder that the user chooses.

#pragma once

#include "QvFrontend/MissingFiles/QvMissingFilesDialogueListBox.h"
#include "QvFrontend/MissingFiles/QvMissingFilesProcess.h"
#include "QvFrontend/Toolkit/Dialogs/Asking.h"
#include "QvFrontend/Toolkit/Widgets/DialogButton.h"

namespace Sampler
{

/// This component is the content of a modal window. It closes this window with one of the two results below. When a
/// search ends, even if the user has cancelled it, the paths that were found are stored in the library.
class QvMissingFilesDialogue : public juce::Component, private juce::Timer
{
public:
    static constexpr int skipped = 0, allFound = 1;

    /// The model must outlive this object.
    QvMissingFilesDialogue(std::vector<MissingPosition> missingPositions, const QvSamplerModel& samplerModel,
                           const juce::String& skipText);

    void searchFiles(const juce::File& folder);
    bool isSearching() const { return isTimerRunning(); }
    /// Does nothing if no search is running.
    void endSearch();
    /// Call this if files may have reappeared, for example because a network drive responds again. Removes them from
    /// the list, and closes the dialog if the list is empty. During a search, endSearch() does this later.
    void updateList();

    /// Returns the keys of all positions that were found in this dialog, see QvSamplerModel::makeMissingPositionKey().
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
    /// Returns true if any missing files have reappeared.
    bool findReappearedFiles();
    void applyFoundPaths();
    void close(int result);
    void paintExclamationMark(juce::Graphics& graphics) const;
    void paintProgress(juce::Graphics& graphics) const;

    const QvSamplerModel& model;
    std::vector<MissingPosition> positions;
    juce::StringArray foundKeys;

    juce::String message{"One or more files are missing:"}, status;
    /// The progress of the search, from 0 to 1. At 0, the progress bar is hidden.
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
