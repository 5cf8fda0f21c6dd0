// What an open card of the search page shows below it: the instrument's articulations, in two columns.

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
        /// No ids mean everything.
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

    /// Throws the JSON layer's errors for a hit's document that lacks a key.
    QvSearchViewArticulationSubItem(const juce::String& uniqueName, std::weak_ptr<QvLibraryInstrumentModel> found,
                                    const JSONNode& document, Listener& owner);

    juce::String getUniqueName() const override { return name; }
    int getItemHeight() const override { return titles.size() / 2 * 20 + 50; }
    bool mightContainSubItems() override { return false; }
    std::unique_ptr<juce::Component> createItemComponent() override;

    /// Beside the component.
    void itemDoubleClicked(const juce::MouseEvent&) override;

private:
    const juce::String name;
    const std::weak_ptr<QvLibraryInstrumentModel> instrument;
    Listener& listener;
    juce::StringArray titles;
};

} // namespace Sampler
