// The content of the dialog for suggested downloads. It shows a collection, the instruments that are suggested, and the
// place where they will be installed.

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

    // After you have changed one of these members, call repaint().
    juce::Image collectionThumbnail;
    juce::String collectionTitle;
    juce::String instrumentNames;
    juce::String collectionSubtitle;
    juce::String studioAndCity;
    /// The folders in which an update will be installed. They are shown if the user can't choose a disk volume.
    juce::String installedDirectories;

    DialogButton startButton{"startDownloadingButton", "Start Download"};
    DialogButton cancelButton{"cancelButton", "Cancel"};

    /// Unused. This button and its plus sign are for choosing a folder, but the user can only choose a disk volume.
    juce::TextButton newDirectoryButton;
    juce::Path plusSign;

private:
    void drawDestination(juce::Graphics& graphics) const;

    QvComboBoxLF volumeBoxLook;

public:
    QvComboBox volumeBox{"Directories"};
};

} // namespace Sampler
