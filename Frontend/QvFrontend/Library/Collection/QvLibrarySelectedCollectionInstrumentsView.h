// The installed instruments of one collection, in their folders.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{
class MicPositionDeletion;
class QvLibraryCollectionModel;
class QvSamplerModel;
} // namespace Sampler

/// It makes itself as high as its rows, so that the page scrolls and not the tree.
class QvLibrarySelectedCollectionInstrumentsView : public juce::Component, private juce::ComponentListener
{
public:
    QvLibrarySelectedCollectionInstrumentsView();
    ~QvLibrarySelectedCollectionInstrumentsView() override;

    /// Builds the rows, and has its new height on return. The instruments titled `titleToReveal` are opened. Then
    /// `openness`, or without it the state of the rows before, decides what is open.
    void setModel(const Sampler::QvLibraryCollectionModel& collection, Sampler::QvSamplerModel& samplerModel,
                  const juce::String& titleToReveal, const juce::XmlElement* openness);
    /// May be null.
    std::unique_ptr<juce::XmlElement> getOpennessState() const { return tree.getOpennessState(false); }

    void paint(juce::Graphics& g) override;
    void resized() override;

private:
    void showRows(std::unique_ptr<juce::TreeViewItem> newRoot, const juce::XmlElement* openness);
    juce::Component& getTreeContent() const { return *tree.getViewport()->getViewedComponent(); }
    void componentMovedOrResized(juce::Component&, bool, bool) override { fitToRows(); }
    void fitToRows();

    juce::String title, subtitle;
    juce::Image thumbnail;
    std::unique_ptr<Sampler::MicPositionDeletion> micPositionDeletion;
    /// Outlives the tree, whose row components refer to it.
    std::unique_ptr<juce::TreeViewItem> root;
    juce::TreeView tree{"Instrument Tree View"};
};
