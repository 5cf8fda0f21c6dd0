// What the suggested-downloads dialog shows: a collection, its suggested instruments, and where they are to go.

#pragma once

#include "QvFrontend/Toolkit/Widgets/DialogButton.h"
#include "QvFrontend/Toolkit/Widgets/QvComboBox.h"

namespace Sampler
{

class QvSuggestedDownloadDialogView : public juce::Component
{
public:
    QvSuggestedDownloadDialogView();

    void resized() override;
    void paint(juce::Graphics& graphics) override;

    // Whoever changes these repaints.
    juce::Image collectionThumbnail;
    juce::String collectionTitle;
    juce::String instrumentNames;
    juce::String collectionSubtitle;
    juce::String studioAndCity;
    /// Stands in the volume box's place while that is hidden.
    juce::String installedDirectories;

    DialogButton startButton{"startDownloadingButton", "Start Download"};
    DialogButton cancelButton{"cancelButton", "Cancel"};

    /// These two are for adding a folder, and have no place in the dialog.
    juce::TextButton newDirectoryButton;
    juce::Path plusSign;

private:
    void drawDestination(juce::Graphics& graphics) const;

    QvComboBoxLF volumeBoxLook;

public:
    QvComboBox volumeBox{"Directories"};
};

} // namespace Sampler
