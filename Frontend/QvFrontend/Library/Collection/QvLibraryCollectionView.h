// The tile that shows a collection on the library page. It contains a picture, two titles, and the buttons "Settings"
// and "Browse".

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
    /// This button is on while the instruments of the collection are listed below the tile.
    juce::TextButton browseButton{"browseButton"};

    // After you have changed one of these members, call repaint().
    juce::String title, subtitle;
    juce::Image thumbnail;
    std::string collectionId;
};

} // namespace Sampler
