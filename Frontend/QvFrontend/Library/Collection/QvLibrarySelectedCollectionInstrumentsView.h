// The list of the installed instruments of one collection, with their folders.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{
class MicPositionDeletion;
class QvLibraryCollectionModel;
class QvSamplerModel;
} // namespace Sampler

/// The component is always high enough for all rows. So the user scrolls the whole library page, and not the list
/// inside it.
class QvLibrarySelectedCollectionInstrumentsView : public juce::Component, private juce::ComponentListener
{
public:
    QvLibrarySelectedCollectionInstrumentsView();
    ~QvLibrarySelectedCollectionInstrumentsView() override;

    /// Shows the instruments of this collection. When the function returns, the component already has its new height.
    ///
    /// `openness` is a result of getOpennessState(), and determines which rows are open. If it is null, rows that were
    /// open before stay open.
    ///
    /// If this is the first call and `openness` is null, opens the instruments with the title `titleToReveal`.
    /// Otherwise, this title is ignored.
    void setModel(const Sampler::QvLibraryCollectionModel& collection, Sampler::QvSamplerModel& samplerModel,
                  const juce::String& titleToReveal, const juce::XmlElement* openness);
    /// Describes which rows are open. Returns null before the first call of setModel().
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
    /// The root of the tree's items. Must outlive `tree`, because the components in the tree refer to the items.
    std::unique_ptr<juce::TreeViewItem> root;
    juce::TreeView tree{"Instrument Tree View"};
};
