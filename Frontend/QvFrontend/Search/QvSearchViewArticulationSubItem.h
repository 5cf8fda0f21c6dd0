// A row of the search page that lists the articulations of an instrument in two columns. It appears when the user opens
// the instrument's card.

#pragma once

#include "QvFrontend/Library/Shared/ArticulationButtons.h"
#include "QvFrontend/Toolkit/Tree/QvTreeViewItem.h"
#include "QvFrontend/Toolkit/Widgets/QvSingleLineButton.h"

namespace Sampler
{

class JSONNode;

class QvSearchViewArticulationSubItemComponent : public ArticulationButtons
{
public:
    class Listener
    {
    public:
        /// Called when the user wants to load articulations. If `ids` is empty, the user wants to load the whole
        /// instrument.
        virtual void entryWasDoubleClicked(const EntryIds& ids, QvLibraryInstrumentModel& instrument) = 0;
        virtual void articulationWasSelected(const std::string& title, QvLibraryInstrumentModel& instrument) = 0;

    protected:
        ~Listener() = default;
    };

    QvSearchViewArticulationSubItemComponent(const juce::StringArray& titles,
                                             std::weak_ptr<QvLibraryInstrumentModel> found, Listener& owner);

    void resized() override;

private:
    void titleWasPressed(const std::string& title, Kind) override;
    void entryWasDoubleClicked(const EntryIds& ids) override;

    Listener& listener;
    juce::OwnedArray<QvSingleLineButton> buttons;
};

class QvSearchViewArticulationSubItem : public QvTreeViewItem
{
public:
    using Listener = QvSearchViewArticulationSubItemComponent::Listener;

    /// `document` is the JSON text that the search has returned for this instrument. Throws an exception if a value is
    /// missing.
    QvSearchViewArticulationSubItem(const juce::String& uniqueName, std::weak_ptr<QvLibraryInstrumentModel> found,
                                    const JSONNode& document, Listener& owner);

    juce::String getUniqueName() const override { return name; }
    int getItemHeight() const override { return titles.size() / 2 * 20 + 50; }
    bool mightContainSubItems() override { return false; }
    std::unique_ptr<juce::Component> createItemComponent() override;

    /// Loads the whole instrument. Normally, this function isn't called, because the component with the articulation
    /// buttons covers the whole row and receives the clicks.
    void itemDoubleClicked(const juce::MouseEvent&) override;

private:
    const juce::String name;
    const std::weak_ptr<QvLibraryInstrumentModel> instrument;
    Listener& listener;
    juce::StringArray titles;
};

} // namespace Sampler
