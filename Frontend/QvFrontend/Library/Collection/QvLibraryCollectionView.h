// The tile of a collection: its picture, its titles, "Settings" and "Browse".

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvLibraryCollectionView : public juce::Component
{
public:
    QvLibraryCollectionView();

    void paint(juce::Graphics& g) override;
    void paintOverChildren(juce::Graphics& g) override;
    void resized() override;

    juce::TextButton optionsButton{"optionsButton"};
    /// A toggle.
    juce::TextButton browseButton{"browseButton"};

    // Whoever changes these repaints.
    juce::String title, subtitle;
    juce::Image thumbnail;
    std::string collectionId;
};

} // namespace Sampler
