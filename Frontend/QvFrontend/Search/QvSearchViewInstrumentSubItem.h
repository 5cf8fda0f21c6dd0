// A card on the search page that shows an instrument.

#pragma once

#include "QvFrontend/Toolkit/Tree/QvTreeViewItem.h"

namespace Sampler
{

class JSONNode;
class QvLibraryInstrumentModel;

/// The card of an instrument. A click opens or closes the card. If the user drags the card to the articulation map, the
/// whole instrument is loaded. If the instrument has been removed from the library, the card does nothing.
class QvSearchViewInstrumentSubItem : public QvTreeViewItem
{
public:
    class Listener
    {
    public:
        virtual void itemComponentWasDoubleClicked(QvLibraryInstrumentModel& instrument) = 0;

    protected:
        ~Listener() = default;
    };

    /// `document` is the JSON text that the search has returned for this instrument. Throws an exception if a value is
    /// missing.
    QvSearchViewInstrumentSubItem(const JSONNode& document, const juce::String& titleOfCollection,
                                  std::weak_ptr<QvLibraryInstrumentModel> found, const juce::String& uniqueName,
                                  Listener& owner);

    juce::String getUniqueName() const override { return name; }
    int getItemHeight() const override { return 55; }
    bool mightContainSubItems() override { return true; }
    void paintItem(juce::Graphics& g, int width, int height) override;
    void paintOpenCloseButton(juce::Graphics&, const juce::Rectangle<float>&, juce::Colour, bool) override {}
    void itemClicked(const juce::MouseEvent&) override;
    void itemDoubleClicked(const juce::MouseEvent&) override;
    juce::var getDragSourceDescription() override;

    const juce::String title, collectionTitle, city, studio, micPositionCount;

private:
    const juce::Colour colour;
    const juce::String name;
    const std::weak_ptr<QvLibraryInstrumentModel> instrument;
    Listener& listener;
};

} // namespace Sampler
