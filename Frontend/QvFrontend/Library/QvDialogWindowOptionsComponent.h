// The content of the dialog that opens when the user clicks "Settings" on a collection. It shows where the collection
// is stored. One button removes the collection only from the library, and another one also deletes its files.

#pragma once

#include "QvFrontend/Toolkit/Viewport/QvViewport.h"
#include "QvFrontend/Toolkit/Widgets/DialogButton.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

/// Shows each path in a line of its own. The component is as large as its text.
class QvDialogWindowOptionsComponentAllPathLabels : public juce::Component
{
public:
    void setPaths(const juce::StringArray& newPaths);
    const juce::StringArray& getPaths() const { return paths; }

    void paint(juce::Graphics& g) override;

private:
    juce::StringArray paths;
};

/// This component only handles the buttons "Delete From Disk" and "Abort". CollectionOptionsController handles the
/// other buttons.
class QvDialogWindowOptionsComponent : public juce::Component
{
public:
    /// The dialog's window cuts off this many pixels at the bottom of the component, so don't place anything there.
    static constexpr int emptyHeight = 50;

    QvDialogWindowOptionsComponent();

    void setLocations(const juce::String& mainFolder, const juce::StringArray& allFolders);
    /// Sets the texts for the confirmation of a deletion. If `samplesWillStay` is true, the dialog also says that the
    /// samples won't be deleted.
    void setCollection(const juce::String& title, bool samplesWillStay);
    /// Shows the locations of the collection: either all of them, or only the main one. Adapts the size of the dialog.
    /// If the dialog was asking the user to confirm a deletion, this question disappears.
    void reset(bool showAllLocations);
    bool isUnfolded() const { return unfolded; }

    void paint(juce::Graphics& g) override;
    void resized() override;

    DialogButton removeButton{"Remove From Library"}, confirmButton{"Yes, Delete"}, closeButton{"Close"};
    juce::TextButton unfoldButton{"Unfold"};

private:
    void askForConfirmation(bool shouldAsk);

    DialogButton deleteButton{"Delete From Disk"}, abortButton{"Abort"};
    QvDialogWindowOptionsComponentAllPathLabels pathList;
    QvViewport viewport;
    QvLabel locationLabel{"Location", "Location"};
    QvLabel confirmLabel{"Confirm", "Are you sure, to delete the entire collection from disk?"};
    QvLabel samplesLabel{"Samples Stay", "Its samples aren't in archives, so they are kept."};
    juce::String collectionTitle;
    bool samplesStay = false;
    bool unfolded = false;
};

} // namespace Sampler
