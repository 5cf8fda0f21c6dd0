// What a tile's "Settings" shows: where the collection lies, and two ways to be rid of it.

#pragma once

#include "QvFrontend/Toolkit/Viewport/QvViewport.h"
#include "QvFrontend/Toolkit/Widgets/DialogButton.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

/// A line for each path, and as large as they need.
class QvDialogWindowOptionsComponentAllPathLabels : public juce::Component
{
public:
    void setPaths(const juce::StringArray& newPaths);
    const juce::StringArray& getPaths() const { return paths; }

    void paint(juce::Graphics& g) override;

private:
    juce::StringArray paths;
};

/// "Delete From Disk" and "Abort" are its own business. The other buttons are its controller's.
class QvDialogWindowOptionsComponent : public juce::Component
{
public:
    /// At the bottom. Its window doesn't show it.
    static constexpr int emptyHeight = 50;

    QvDialogWindowOptionsComponent();

    void setLocations(const juce::String& mainFolder, const juce::StringArray& allFolders);
    /// For the question whether to delete.
    void setCollection(const juce::String& title, bool samplesWillStay);
    /// Takes the size for one location or for all, and withdraws the question whether to delete.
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
    QvLabel samplesLabel{"Samples Stay", "Its samples stay: they aren't packed in archives."};
    juce::String collectionTitle;
    bool samplesStay = false;
    bool unfolded = false;
};

} // namespace Sampler
