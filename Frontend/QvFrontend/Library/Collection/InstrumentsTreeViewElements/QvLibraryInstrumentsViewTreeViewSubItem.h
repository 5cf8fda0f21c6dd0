// The buttons below an open instrument in the list on the library page. There is one for each articulation, legato
// variant and preset.

#pragma once

#include "QvFrontend/Library/Shared/ArticulationButtons.h"

namespace Sampler
{

class QvLibraryInstrumentsViewTreeViewSubItemComponent : public ArticulationButtons
{
public:
    class Listener
    {
    public:
        virtual void entryWasDoubleClicked(const EntryIds& ids) = 0;
        virtual void articulationWasSelected(const std::string& title) = 0;
        virtual void polyMapPresetWasSelected(const std::string& title) = 0;

    protected:
        ~Listener() = default;
    };

    QvLibraryInstrumentsViewTreeViewSubItemComponent(QvLibraryInstrumentModel& shown, Listener& owner);
    ~QvLibraryInstrumentsViewTreeViewSubItemComponent() override;

    void resized() override;

private:
    struct Looks;

    /// `index` is the index of the articulation or preset in the instrument's list. `place` is the index of the new
    /// button in `buttons`. If `place` is -1, the button is added at the end.
    void makeButton(const juce::String& title, Kind kind, int index, int place = -1);
    void titleWasPressed(const std::string& title, Kind kind) override;
    void entryWasDoubleClicked(const EntryIds& ids) override { listener.entryWasDoubleClicked(ids); }

    Listener& listener;
    /// Shared by the buttons of all instruments.
    const juce::SharedResourcePointer<Looks> looks;
    /// All buttons in the order in which they are shown. The button of a preset can be between those of articulations.
    juce::OwnedArray<juce::TextButton> buttons;
};

class QvLibraryInstrumentsViewTreeViewSubItem : public juce::TreeViewItem
{
public:
    using Listener = QvLibraryInstrumentsViewTreeViewSubItemComponent::Listener;

    QvLibraryInstrumentsViewTreeViewSubItem(QvLibraryInstrumentModel& shown, Listener& owner);

    bool mightContainSubItems() override { return false; }
    juce::String getUniqueName() const override { return "Articulations"; }
    int getItemHeight() const override { return height; }
    std::unique_ptr<juce::Component> createItemComponent() override;

private:
    const std::weak_ptr<QvLibraryInstrumentModel> instrument;
    Listener& listener;
    const int height;
};

} // namespace Sampler
