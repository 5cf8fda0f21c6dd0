#include "QvFrontend/Options/Directories/AddLibraryComponent.h"

namespace Sampler
{

AddLibraryComponent::AddLibraryComponent()
    : DirectoryDialog("Add Directory", {"Add a dedicated directory to store collection-related", "Content"})
{
    browseButton.onClick = [this] { browse(); };
    browseButton.setBounds(314, 94, 40, 15);
    addAndMakeVisible(browseButton);

    pathLabel.setEditable(true, true);
    pathLabel.setColour(juce::Label::backgroundColourId, juce::Colour(0xffc6c6c6));
    pathLabel.setColour(juce::Label::textColourId, juce::Colours::black);
    pathLabel.setBounds(20, 94, 276, 15);
    addAndMakeVisible(pathLabel);
}

void AddLibraryComponent::answer(bool confirmed)
{
    listeners.callChecked(BailOutChecker(this), [&, path = pathLabel.getText(true)](Listener& listener)
                          { listener.addLibrary(this, confirmed, path); });
}

void AddLibraryComponent::browse()
{
    folderChooser =
        chooseFile({.kind = FileRequest::Kind::folder, .title = "Add Directory"}, [this](const juce::File& folder)
                   { pathLabel.setText(folder.getFullPathName(), juce::dontSendNotification); });
}

} // namespace Sampler
